/*
 * Draws a pressable button around a glyph or a short word, and passes its label and pressed state
 * to screen readers.
 */
import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred } from '../../ui/theme'

type Props = {
  /** Translated, for screen readers. */
  label: string
  /**
   * Leave it out for a button that isn't a toggle: `aria-pressed` is then undefined instead of
   * false.
   */
  active?: boolean
  /**
   * The background becomes white, so a glyph inside needs its own colour; the default of PGlyph is
   * white too.
   */
  large?: boolean
  onPress: () => void
  /** A glyph, or a short word. */
  children: ReactNode
}

/** A round button of the media player. */
export function ControlButton({ label, active, large, onPress, children }: Props) {
  // Later styles win, so the white of `large` covers the tint of `active`.
  return (
    <Touch
      aria-label={label}
      aria-pressed={active}
      hitSlop={4}
      onPress={onPress}
      style={[styles.button, active && styles.active, large && styles.large]}
    >
      {typeof children === 'string' ? <Text style={styles.text}>{children}</Text> : children}
    </Touch>
  )
}

const styles = StyleSheet.create({
  button: {
    ...centred,
    minWidth: 36,
    height: 36,
    paddingHorizontal: 4,
    borderRadius: 18,
    backgroundColor: 'rgba(255,255,255,0.14)',
  },
  active: { backgroundColor: 'rgba(255,255,255,0.36)' },
  large: { width: 44, height: 44, borderRadius: 22, backgroundColor: '#fff' },
  text: { fontSize: 12, fontWeight: '700', color: '#fff' },
})
