/*
 * Shows one text label on the canvas and reports how the user drags it. Dragging the text moves
 * it, and dragging the round handle changes its font size, both within the limits set in geometry.
 * The owner keeps the label and applies the changes. When not enabled, the label loses its frame
 * and controls and lets touches through.
 */
import { StyleSheet, View } from 'react-native'
import { useT } from '../../../i18n/i18n'
import { Text } from '../../../ui/Text'
import { Touch } from '../../../ui/Touch'
import { centred, ff } from '../../../ui/theme'
import { labelSize, moveLabel, type Size } from './geometry'
import { useDrag } from './useDrag'

/** `x` and `y` are the top left corner, in canvas units. */
export type Label = {
  id: string
  x: number
  y: number
  text: string
  color: string
  size: number
}

type Props = {
  label: Label
  /** True while the text can be moved. */
  enabled: boolean
  canvas: Size
  onMove: (x: number, y: number) => void
  onResize: (size: number) => void
  onRemove: () => void
}

export function DraggableText({ label, enabled, canvas, onMove, onResize, onRemove }: Props) {
  const t = useT()
  const moving = useDrag(label, {
    move(dx, dy, before) {
      // The limits apply to the new corner, not to the distance. On a canvas 300 wide, x ends at
      // 280, so a part of the label remains within reach.
      const { x, y } = moveLabel(before.x + dx, before.y + dy, canvas)
      onMove(x, y)
    },
  })
  // Only the horizontal distance counts. Dragging a label of size 24 by 40 to the right gives 24 +
  // 12 = 36; the result stays between 12 and 96.
  const resizing = useDrag(label, {
    move: (dx, _, before) => onResize(labelSize(before.size, dx)),
  })

  const { x, y, text, color, size } = label
  // The handle lies inside the movable view. React Native asks the innermost view first, so a
  // touch on the handle resizes the label and does not move it.
  return (
    <View
      style={[styles.label, { left: x, top: y, maxWidth: canvas.width }, !enabled && styles.fixed]}
      {...(enabled && moving)}
    >
      {enabled && <View style={styles.frame} />}
      <Text
        allowFontScaling={false}
        style={[styles.text, { color, fontSize: size, lineHeight: size * 1.3 }]}
      >
        {text}
      </Text>
      {enabled && (
        <>
          <Touch aria-label={t('删除')} hitSlop={8} onPress={onRemove} style={styles.remove}>
            <Text style={styles.cross}>×</Text>
          </Touch>
          <View style={styles.handle} {...resizing} />
        </>
      )}
    </View>
  )
}

/**
 * Without the const assertion, position would have the type string, which the style types reject.
 * The offsets of -10 below centre the knobs on the corners.
 */
const knob = { position: 'absolute', width: 20, height: 20, borderRadius: 10 } as const

const styles = StyleSheet.create({
  label: { position: 'absolute' },
  fixed: { pointerEvents: 'none' },
  frame: {
    ...StyleSheet.absoluteFill,
    margin: -4,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderColor: '#fff',
  },
  text: {
    fontFamily: ff.display,
    textShadowColor: 'rgba(0,0,0,0.45)',
    textShadowRadius: 4,
    textShadowOffset: { width: 0, height: 1 },
  },
  remove: { ...knob, left: -10, top: -10, ...centred, backgroundColor: 'rgba(0,0,0,0.7)' },
  cross: { color: '#fff', fontSize: 14, lineHeight: 18 },
  handle: {
    ...knob,
    right: -10,
    bottom: -10,
    backgroundColor: '#0A84FF',
    borderWidth: 2,
    borderColor: '#fff',
  },
})
