import { Pressable, StyleSheet, View } from 'react-native'
import { LANG_LABELS, useI18n, useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { FoldedRow } from './Row'

export function LanguageRow() {
  const t = useT()
  const { mode: chosen, setMode } = useI18n()

  const languages = LANG_LABELS.map(({ mode, native }) => ({
    mode,
    name: mode === 'system' ? t(native) : native,
  }))
  // Who got the wrong language must find the way out of it.
  const title = [...new Set([t('语言'), 'Language'])].join(' · ')

  return (
    <FoldedRow title={title} note={languages.find(({ mode }) => mode === chosen)?.name}>
      <View role="radiogroup" aria-label={t('语言')} style={styles.chips}>
        {languages.map(({ mode, name }) => (
          <Pressable
            key={mode}
            style={[styles.chip, mode === chosen && styles.chosen]}
            accessibilityRole="radio"
            aria-checked={mode === chosen}
            onPress={() => void setMode(mode)}
            testID={`language-${mode}`}
          >
            <Text style={[styles.name, mode === chosen && { color: '#fff' }]}>{name}</Text>
          </Pressable>
        ))}
      </View>
    </FoldedRow>
  )
}

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  chip: {
    minHeight: 36,
    justifyContent: 'center',
    paddingHorizontal: 14,
    borderRadius: theme.radius.pill,
    backgroundColor: theme.color.surface2,
  },
  chosen: { backgroundColor: theme.color.primary },
  name: { fontFamily: theme.ff.bodyMed, fontSize: 14, color: theme.color.text },
})
