/*
 * Offers the languages as a group of radio chips on a card. The chosen mode comes from the i18n
 * store and a tap writes it back through setMode, so the card holds no state of its own.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { LANG_LABELS, useI18n, useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'

export function LanguageCard() {
  const t = useT()
  // Holds the selected mode, which may be 'system' and is then not a language itself. Only that
  // chip's label is translated; the others keep their native names, so that speakers can find
  // their own language.
  const { mode: chosen, setMode } = useI18n()

  return (
    <View style={S.card}>
      <Text style={S.label}>{t('语言')}</Text>
      <View role="radiogroup" aria-label={t('语言')} style={styles.chips}>
        {LANG_LABELS.map(({ mode, native }) => (
          <Pressable
            key={mode}
            style={[styles.chip, mode === chosen && styles.chosen]}
            accessibilityRole="radio"
            aria-checked={mode === chosen}
            onPress={() => void setMode(mode)}
            testID={`language-${mode}`}
          >
            <Text style={[styles.name, mode === chosen && { color: '#fff' }]}>
              {mode === 'system' ? t(native) : native}
            </Text>
          </Pressable>
        ))}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 4 },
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
