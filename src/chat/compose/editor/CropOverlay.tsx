/*
 * Draws the crop box over the picture and turns drags into new boxes. Dragging the box moves it,
 * and dragging its bottom right corner resizes it. No box is stored here: the owner receives each
 * new one through onChange and passes it back as a prop.
 */
import { StyleSheet, View } from 'react-native'
import { square } from '../../../ui/theme'
import { type Box, moveBox, resizeBox, type Size } from './geometry'
import { useDrag } from './useDrag'

type Props = { box: Box; canvas: Size; onChange: (box: Box) => void }

/** The crop box; the rest of the picture is dimmed. */
export function CropOverlay({ box, canvas, onChange }: Props) {
  // The distances count from the first touch, so they are applied to the box of that moment. With
  // x at 100, distances of 10 and then 25 give 110 and 125, not 135.
  const moving = useDrag(box, {
    move: (dx, dy, before) => onChange(moveBox(before, dx, dy, canvas)),
  })
  const resizing = useDrag(box, {
    move: (dx, dy, before) => onChange(resizeBox(before, dx, dy, canvas)),
  })
  const { x, y, w, h } = box
  // The side panels are only as high as the box, because overlapping panels would look darker. The
  // resize area measures 40 by 40, so subtracting 20 centres it on the corner. It comes after the
  // box to lie above it and get the touch.
  return (
    <>
      <View style={[styles.dim, { left: 0, right: 0, top: 0, height: y }]} />
      <View style={[styles.dim, { left: 0, right: 0, top: y + h, bottom: 0 }]} />
      <View style={[styles.dim, { left: 0, width: x, top: y, height: h }]} />
      <View style={[styles.dim, { left: x + w, right: 0, top: y, height: h }]} />
      <View
        testID="editor-crop"
        style={[styles.box, { left: x, top: y, width: w, height: h }]}
        {...moving}
      >
        <View style={styles.corner} />
      </View>
      <View
        testID="editor-crop-resize"
        style={[styles.resize, { left: x + w - 20, top: y + h - 20 }]}
        {...resizing}
      >
        <View style={styles.knob} />
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  dim: { position: 'absolute', backgroundColor: 'rgba(0,0,0,0.5)', pointerEvents: 'none' },
  box: { position: 'absolute', borderWidth: 1, borderColor: '#fff' },
  corner: {
    position: 'absolute',
    left: -2,
    top: -2,
    width: 18,
    height: 18,
    borderLeftWidth: 3,
    borderTopWidth: 3,
    borderColor: '#fff',
  },
  resize: { ...square(40), position: 'absolute' },
  knob: { width: 16, height: 16, borderRadius: 8, backgroundColor: '#fff' },
})
