import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'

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

/** Two or three ways, one of which holds. */
export function ModeChoice<Mode extends string>(props: Props<Mode>) {
  const { label, modes, value, onChange, hint } = props
  const t = useT()
  return (
    <View>
      <Text style={fieldText.label}>{t(label)}</Text>
      <View role="radiogroup" aria-label={t(label)} style={styles.row}>
        {modes.map(({ mode, label: name }) => {
          const isChosen = mode === value
          return (
            <Pressable
              key={mode}
              role="radio"
              aria-checked={isChosen}
              onPress={() => onChange(mode)}
              style={[styles.mode, isChosen && styles.chosen]}
            >
              <Text
                numberOfLines={1}
                adjustsFontSizeToFit
                minimumFontScale={0.75}
                style={[styles.name, isChosen && { color: theme.color.primary }]}
              >
                {t(name)}
              </Text>
            </Pressable>
          )
        })}
      </View>
      {!!hint && <Text style={fieldText.hint}>{t(hint)}</Text>}
    </View>
  )
}

export const fieldText = StyleSheet.create({
  label: { marginBottom: 8, fontFamily: theme.ff.bodySemi, fontSize: 14, color: theme.color.text },
  hint: { marginTop: 6, fontSize: 12, lineHeight: 17, color: theme.color.muted },
})

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    padding: 3,
    borderRadius: 12,
    backgroundColor: theme.color.surface2,
  },
  mode: {
    flex: 1,
    minHeight: 36,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 6,
    borderRadius: 10,
  },
  chosen: { backgroundColor: theme.color.surface },
  name: { fontFamily: theme.ff.bodySemi, fontSize: 13, color: theme.color.muted },
})
