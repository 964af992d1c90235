/*
 * Draws a checkbox line with an optional hint below it. It keeps no state: the tick follows
 * `isOn`, and a press merely calls `onPress`, so the parent must change `isOn` for the tick to
 * move.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { fieldText } from '../settings/ModeChoice'

type Props = {
  /** Source texts. */
  label: string
  hint?: string
  isOn: boolean
  disabled?: boolean
  onPress: () => void
}

/**
 * Translates `label` and `hint` itself, so callers pass source texts. An empty hint must become
 * `false` through `!!`, because React Native can't render a bare string inside a View. A disabled
 * row ignores presses but still shows its tick.
 */
export function CheckRow({ label, hint, isOn, disabled = false, onPress }: Props) {
  const t = useT()
  return (
    <View>
      <Pressable
        role="checkbox"
        aria-checked={isOn}
        disabled={disabled}
        onPress={onPress}
        style={[styles.row, disabled && { opacity: 0.5 }]}
      >
        <View style={[styles.box, isOn && styles.checked]}>
          {isOn && <Icon name="check" size={13} strokeWidth={3} color="#fff" />}
        </View>
        <Text style={styles.label}>{t(label)}</Text>
      </Pressable>
      {!!hint && <Text style={fieldText.hint}>{t(hint)}</Text>}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 32 },
  box: {
    width: 22,
    height: 22,
    borderRadius: 6,
    borderWidth: 1.5,
    borderColor: theme.color.muted,
    alignItems: 'center',
    justifyContent: 'center',
  },
  checked: { backgroundColor: theme.color.primary, borderColor: theme.color.primary },
  label: { flex: 1, fontFamily: theme.ff.bodySemi, fontSize: 14, color: theme.color.text },
})
