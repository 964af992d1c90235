/*
 * Holds the state of the photo editor and carries out its changes. The picture is measured in
 * pixels, while strokes, labels and the crop box use canvas units, the size at which the picture
 * is shown. Rotating, cropping and finishing go through edit, which admits one at a time, and
 * start with bake, which captures the canvas view as a new picture. The canvas has no size until
 * both the picture and the stage are known.
 */
import { useEffect, useRef, useState } from 'react'
import type { View } from 'react-native'
import { captureView } from '../../../platform/captureView'
import { wait } from '../../../platform/durations'
import { changePicture, measurePicture, type Picture } from '../pictures'
import type { Label } from './DraggableText'
import type { Stroke } from './DrawingLayer'
import { type Box, cropPixels, firstBox, fitCanvas, type Size } from './geometry'

export const COLORS = ['#FF3B30', '#FFCC00', '#34C759', '#0A84FF', '#FFFFFF', '#000000'] as const

/** Time until the picture has rendered without its handles. */
const RENDER_MS = 60

/**
 * The edited picture, with strokes, labels and a crop box. They fit only this version of the picture, so
 * every change of the picture first merges them into it.
 */
export function useEditing(uri: string) {
  const canvasView = useRef<View>(null)
  const [picture, setPicture] = useState<Picture | null>(null)
  const [stage, setStage] = useState<Size | null>(null)
  const [drawing, setDrawing] = useState(false)
  /** The crop box, during a crop. */
  const [box, setBox] = useState<Box | null>(null)
  const [color, setColor] = useState<string>(COLORS[0])
  const [strokes, setStrokes] = useState<Stroke[]>([])
  const [labels, setLabels] = useState<Label[]>([])
  const [busy, setBusy] = useState(false)
  const [baking, setBaking] = useState(false)
  // Needed besides busy, because state changes only with the next render, and a second tap could
  // come before it.
  const isRunning = useRef(false)

  // The flag drops a measurement that finishes after the uri has changed or the editor has closed.
  // An unreadable picture gets the size 1 by 1, so that the canvas still has a ratio.
  useEffect(() => {
    let open = true
    measurePicture(uri)
      .catch(() => ({ uri, width: 1, height: 1 }))
      .then((measured) => {
        if (open) setPicture(measured)
      })
    return () => {
      open = false
    }
  }, [uri])

  const canvas: Size = picture && stage ? fitCanvas(picture, stage) : { width: 0, height: 0 }

  /** Merges strokes and labels into the picture, as shown on screen. */
  async function bake(current: Picture): Promise<Picture> {
    // Without overlays the picture is returned as it is, which avoids another lossy JPEG step.
    if (strokes.length === 0 && labels.length === 0) return current
    setBaking(true)
    try {
      await wait(RENDER_MS)
      // Captures at about the picture's own resolution: 4000 pixels on a canvas 390 wide give a
      // scale of about 10.3. Smaller pictures are captured at 1.
      const scale = Math.max(1, current.width / canvas.width)
      const file = await captureView(canvasView, { format: 'jpg', quality: 0.92, scale })
      const baked = await measurePicture(file).catch(() => ({ uri: file, ...canvas }))
      // Strokes and labels are removed only after a successful capture, so a failure loses
      // nothing.
      setPicture(baked)
      setStrokes([])
      setLabels([])
      return baked
    } finally {
      setBaking(false)
    }
  }

  /** Runs one change at a time. Returns false if it failed, and keeps the picture. */
  async function edit(change: (current: Picture) => Promise<void>): Promise<boolean> {
    // An ignored call returns true, because nothing has failed that the user should hear about.
    if (!picture || isRunning.current) return true
    isRunning.current = true
    setBusy(true)
    try {
      await change(picture)
      return true
    } catch {
      return false
    } finally {
      isRunning.current = false
      setBusy(false)
    }
  }

  return {
    canvasView,
    canvas,
    picture,
    setStage,
    busy,
    baking,
    color,
    setColor,
    drawing,
    setDrawing,
    strokes,
    addStroke: (stroke: Stroke) => setStrokes((current) => [...current, stroke]),
    undoStroke: () => setStrokes((current) => current.slice(0, -1)),
    labels,
    // Places the label near the centre: on a canvas of 390 by 195 its corner is at 155, 85.5.
    addLabel(text: string) {
      const position = { x: canvas.width / 2 - 40, y: canvas.height / 2 - 12 }
      const label = { id: String(Date.now()), ...position, text, color, size: 24 }
      setLabels((current) => [...current, label])
    },
    changeLabel: (id: string, change: Partial<Label>) =>
      setLabels((current) =>
        current.map((label) => (label.id === id ? { ...label, ...change } : label)),
      ),
    removeLabel: (id: string) => setLabels((current) => current.filter((label) => label.id !== id)),

    rotate: () =>
      edit(async (current) => {
        const { uri: source } = await bake(current)
        setPicture(await changePicture(source, (context) => context.rotate(90)))
      }),

    box,
    setBox,
    startCrop() {
      setDrawing(false)
      setBox(firstBox(canvas))
    },
    async applyCrop() {
      // Without the second check, edit would skip the crop during another change, but the box
      // would still be closed.
      if (!box || isRunning.current) return
      await edit(async (current) => {
        const source = await bake(current)
        // Baking can change the picture's size, so the pixels come from the baked picture. The
        // canvas is still the one on which the box was drawn.
        const area = cropPixels(box, source, canvas)
        setPicture(await changePicture(source.uri, (context) => context.crop(area)))
      })
      setBox(null)
    },

    // An error thrown by onDone also makes the result false.
    finish: (onDone: (picture: Picture) => void) =>
      edit(async (current) => onDone(await bake(current))),
  }
}

export type Editing = ReturnType<typeof useEditing>
