/*
 * Combines the search field with a button that leads to the form for a new room. The component
 * keeps the typed text and passes a trimmed query to the parent on every change; submitting from
 * the keyboard is reported separately and carries no text, so the parent has to remember the last
 * query.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { requireLogin } from '../../account/requireLogin'
import { useT } from '../../i18n/i18n'
import { SearchField } from '../../ui/SearchField'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, ff, inRow } from '../../ui/theme'
import { useSingleTap } from '../../ui/useSingleTap'
import { LiveGlyph } from '../ui/LiveGlyph'

type Props = {
  /** Called whenever the text changes. */
  onSearch: (query: string) => void
  onSubmit: () => void
}

/** A search field, and the button to start a room. */
export function HallSearch({ onSearch, onSubmit }: Props) {
  const t = useT()
  const { navigate } = useNavigation()
  const [typed, setTyped] = useState('')
  // Navigates only if `requireLogin` returns a truthy value, so a user who isn't logged in doesn't
  // reach the form.
  const goLive = useSingleTap(() => {
    if (requireLogin()) navigate('CreateRoom')
  })
  const type = (text: string) => {
    // Keeps the raw text in the field. If the trimmed query were shown instead, a space typed at
    // the end would vanish at once and a name of two words couldn't be typed. Clearing the field
    // reports an empty query.
    setTyped(text)
    onSearch(text.trim())
  }
  return (
    <View style={styles.row}>
      <SearchField
        testID="hall-search"
        value={typed}
        onChangeText={type}
        onSubmitEditing={onSubmit}
        autoCapitalize="characters"
        placeholder={t('搜索房号或房名')}
        style={{ flex: 1 }}
      />
      <Touch onPress={goLive} style={styles.button}>
        <LiveGlyph name="mic" size={16} />
        <Text style={styles.label}>{t('开播')}</Text>
      </Touch>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 10, paddingHorizontal: 16, paddingVertical: 12 },
  button: {
    ...inRow,
    height: 44,
    gap: 5,
    paddingHorizontal: 14,
    borderRadius: 22,
    backgroundColor: color.primaryH,
  },
  label: { fontFamily: ff.bodySemi, fontSize: 14, color: '#fff' },
})
