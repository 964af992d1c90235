/*
 * Shows a translated label, a segmented control and an optional hint. The owner holds the value
 * and receives the new mode through `onChange`.
 */
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Segmented } from '../../ui/segments'
import { Text } from '../../ui/Text'
import { color, S } from '../../ui/theme'

/**
 * `Mode` ties the value, the options and the callback to the same set of strings. Texts are
 * translated in here, so callers must not translate them first.
 */
type Props<Mode extends string> = {
  /** A source text. */
  label: string
  /** The labels are source texts. */
  modes: readonly { mode: Mode; label: string }[]
  value: Mode
  onChange: (mode: Mode) => void
  /** A source text. */
  hint?: string | false
}

/** A choice of two or three modes. */
export function ModeChoice<Mode extends string>(props: Props<Mode>) {
  const { label, modes, value, onChange, hint } = props
  const t = useT()
  return (
    <View>
      <Text style={S.label}>{t(label)}</Text>
      <Segmented
        label={t(label)}
        options={modes.map(({ mode, label: name }) => ({ key: mode, label: t(name) }))}
        value={value}
        onChange={onChange}
      />
      {!!hint && <Text style={fieldText.hint}>{t(hint)}</Text>}
    </View>
  )
}

/**
 * Exported so that hints under other fields look the same.
 */
export const fieldText = StyleSheet.create({
  hint: { marginTop: 6, fontSize: 12, lineHeight: 17, color: color.muted },
})
