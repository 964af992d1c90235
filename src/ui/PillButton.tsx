import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { Icon, type IconName } from './Icon'
import { OneLine } from './Text'
import { Touch } from './Touch'
import { color, inRow, S, theme } from './theme'
import { tc } from './tradePalette'
import { useSingleTap } from './useSingleTap'

type FaceProps = {
  /** Translated. */
  label: string
  icon?: IconName
  /** For completed or secondary actions. */
  quiet?: boolean
  /** For destructive actions. */
  destructive?: boolean
  /** For the main action of a screen. Don't use it in lists. */
  large?: boolean
  busy?: boolean
}

type Props = FaceProps & {
  onPress: () => void
  /** For toggle buttons. */
  on?: boolean
  disabled?: boolean
}

/** A small button, such as the one at the end of a row. */
export function PillButton({ onPress, on, busy, disabled, ...face }: Props) {
  const press = useSingleTap(onPress)
  return (
    <Touch
      aria-label={face.label}
      aria-pressed={on}
      aria-busy={busy}
      disabled={busy || disabled}
      onPress={press}
      style={[styles.area, disabled && S.btnDisabled]}
    >
      <PillFace {...face} busy={busy} />
    </Touch>
  )
}

function colorsOf({ destructive, quiet, large }: Partial<FaceProps>) {
  if (destructive) return [color.surface2, tc.sellOnTint]
  if (quiet) return [color.surface2, color.muted]
  return large ? [color.primaryH, '#fff'] : [color.primaryTint, color.blueInk]
}

/** Looks like a button. For cards that are buttons themselves. */
export function PillFace({ label, icon, quiet, destructive, large, busy }: FaceProps) {
  const [ground, ink] = colorsOf({ destructive, quiet, large })
  const shown = { color: busy ? 'transparent' : ink }
  return (
    <View style={[styles.pill, large && styles.large, { backgroundColor: ground }]}>
      {icon && <Icon name={icon} size={large ? 16 : 13} {...shown} />}
      <OneLine style={[styles.label, large && { fontSize: 14 }, shown]}>{label}</OneLine>
      {busy && <ActivityIndicator size="small" color={ink} style={StyleSheet.absoluteFill} />}
    </View>
  )
}

const styles = StyleSheet.create({
  // Enlarges the touch area without changing the layout.
  area: { paddingVertical: 5, marginVertical: -5 },
  pill: {
    ...inRow,
    minWidth: 60,
    maxWidth: 180,
    height: 34,
    justifyContent: 'center',
    gap: 4,
    paddingHorizontal: 13,
    borderRadius: theme.radius.pill,
  },
  large: { maxWidth: '100%', height: 40, gap: 6, paddingHorizontal: 22 },
  label: { flexShrink: 1, fontSize: 13, fontWeight: '700' },
})
