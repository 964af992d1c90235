/*
 * Records drags as SVG paths and draws them over the picture. The growing path is kept in a ref
 * and copied to state, so that it is visible during the drag; at the end it goes to the owner
 * through onStroke. Finished strokes return as props and are drawn below the current one.
 */
import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Path, Svg } from '../../../platform/svg'
import { useDrag } from './useDrag'

/** A path in canvas units. */
export type Stroke = { d: string; color: string }

type Props = {
  strokes: readonly Stroke[]
  color: string
  /** True while touches draw. Otherwise they reach the layers below. */
  drawing: boolean
  onStroke: (stroke: Stroke) => void
}

export function DrawingLayer({ strokes, color, drawing, onStroke }: Props) {
  const [current, setCurrent] = useState('')
  // Holds the path so far and its starting point. A ref is up to date at once, even if several
  // moves arrive before the next render.
  const path = useRef({ d: '', x: 0, y: 0 })

  const handlers = useDrag(null, {
    start(x, y) {
      path.current = { d: `M ${x.toFixed(1)} ${y.toFixed(1)}`, x, y }
    },
    move(dx, dy) {
      // Distances count from the first touch, so each point is the start plus the distance: from
      // 10, 20 a distance of 5, 0 adds "L 15.0 20.0".
      const { x, y } = path.current
      path.current.d += ` L ${(x + dx).toFixed(1)} ${(y + dy).toFixed(1)}`
      setCurrent(path.current.d)
    },
    end() {
      // Ignores taps.
      if (path.current.d.includes('L')) onStroke({ d: path.current.d, color })
      setCurrent('')
    },
  })

  const drawn = current ? [...strokes, { d: current, color }] : strokes
  return (
    <>
      <View style={styles.strokes}>
        <Svg width="100%" height="100%">
          {drawn.map((stroke, index) => (
            <Path
              key={index}
              d={stroke.d}
              stroke={stroke.color}
              strokeWidth={4}
              strokeLinecap="round"
              strokeLinejoin="round"
              fill="none"
            />
          ))}
        </Svg>
      </View>
      {drawing && <View testID="editor-canvas" style={styles.touches} {...handlers} />}
    </>
  )
}

const styles = StyleSheet.create({
  strokes: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  touches: { ...StyleSheet.absoluteFill, zIndex: 1 },
})
