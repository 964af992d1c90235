/*
 * Folds the language choice into a settings row whose note names the current one. Picking a chip
 * stores the mode through setMode.
 */
import { LANG_LABELS, useI18n, useT } from '../../i18n/i18n'
import { ChoiceChips } from '../../ui/ChoiceChips'
import { CollapsedRow } from '../../ui/rows'

export function LanguageRow() {
  const t = useT()
  const { mode: chosen, setMode } = useI18n()

  // Only 'system' is translated. The title below uses a Set so that English shows "Language" once,
  // not twice.
  const languages = LANG_LABELS.map(({ mode, native }) => ({
    key: mode,
    label: mode === 'system' ? t(native) : native,
  }))
  // Stays recognisable in every language, for users who selected the wrong one.
  const title = [...new Set([t('语言'), 'Language'])].join(' · ')

  return (
    <CollapsedRow title={title} note={languages.find(({ key }) => key === chosen)?.label}>
      <ChoiceChips
        label={t('语言')}
        options={languages}
        chosen={chosen}
        onChoose={(mode) => void setMode(mode)}
      />
    </CollapsedRow>
  )
}
