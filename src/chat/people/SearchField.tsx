/*
 * Draws a padded search input whose text is held by the caller. The translated placeholder doubles
 * as the accessible name. Capitalization and correction are off, so the keyboard leaves the typed
 * text as it is.
 */
import { View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { TextInput } from '../../ui/TextInput'
import { S } from '../../ui/theme'

type Props = {
  text: string
  onChange: (text: string) => void
  /** Source text. */
  placeholder: string
}

export function SearchField({ text, onChange, placeholder }: Props) {
  const t = useT()
  return (
    <View style={{ paddingHorizontal: 16, paddingVertical: 8 }}>
      <TextInput
        value={text}
        onChangeText={onChange}
        placeholder={t(placeholder)}
        aria-label={t(placeholder)}
        autoCapitalize="none"
        autoCorrect={false}
        returnKeyType="search"
        style={S.input}
      />
    </View>
  )
}
