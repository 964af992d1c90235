import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { Touch } from '../../ui/Touch'
import { centred, color, ff } from '../../ui/theme'
import { useSingleTap } from '../../ui/useSingleTap'

type Props = {
  /** Translated, for screen readers. */
  label: string
  onPress: () => void
  active?: boolean
  disabled?: boolean
  children: ReactNode
}

/** A round button of the room's bottom bar, which grows with a text. */
export function BarButton({ label, onPress, active = false, disabled = false, children }: Props) {
  const press = useSingleTap(onPress)
  return (
    <Touch
      aria-label={label}
      aria-pressed={active}
      disabled={disabled}
      onPress={press}
      style={[styles.button, active && styles.active, disabled && { opacity: 0.6 }]}
    >
      {children}
    </Touch>
  )
}

const styles = StyleSheet.create({
  button: {
    ...centred,
    minWidth: 40,
    height: 40,
    borderRadius: 20,
    backgroundColor: 'rgba(0,0,0,0.34)',
  },
  active: { backgroundColor: color.primaryH },
})

/** The text in a button. Long ones take two lines to leave space for the input field. */
export const barText = {
  maxWidth: 100,
  paddingHorizontal: 12,
  fontFamily: ff.bodySemi,
  fontSize: 12,
  lineHeight: 14,
  textAlign: 'center',
  color: '#fff',
} as const
