import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { requireLogin } from '../../account/requireLogin'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { theme } from '../../ui/theme'
import { useSingleTap } from '../../ui/useSingleTap'
import { LiveGlyph } from '../ui/LiveGlyph'

type Props = {
  /** Whenever the text to search for changes. */
  onSearch: (query: string) => void
  onSubmit: () => void
}

/** Finds a room, or opens one. */
export function HallSearch({ onSearch, onSubmit }: Props) {
  const t = useT()
  const { navigate } = useNavigation()
  const [typed, setTyped] = useState('')
  const goLive = useSingleTap(() => {
    if (requireLogin()) navigate('CreateRoom')
  })
  const type = (text: string) => {
    setTyped(text)
    onSearch(text.trim())
  }
  return (
    <View style={styles.row}>
      <TextInput
        testID="hall-search"
        value={typed}
        onChangeText={type}
        onSubmitEditing={onSubmit}
        returnKeyType="search"
        autoCapitalize="characters"
        autoCorrect={false}
        placeholder={t('搜索房号或房名')}
        style={styles.field}
      />
      <Pressable role="button" onPress={goLive} style={styles.button}>
        <LiveGlyph name="mic" size={16} />
        <Text style={styles.label}>{t('开播')}</Text>
      </Pressable>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 10, paddingHorizontal: 16, paddingVertical: 12 },
  field: {
    flex: 1,
    minWidth: 0,
    height: 40,
    paddingHorizontal: 16,
    borderRadius: 20,
    fontSize: 14,
    color: theme.color.text,
    backgroundColor: theme.color.surface2,
  },
  button: {
    height: 40,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: 14,
    borderRadius: 20,
    backgroundColor: theme.color.primary,
  },
  label: { fontFamily: theme.ff.bodySemi, fontSize: 14, color: '#fff' },
})
