import AsyncStorage from '@react-native-async-storage/async-storage'
import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Social } from '../api/social'
import { fmtT, useT } from '../i18n/i18n'
import { CloseButton } from '../ui/CloseButton'
import { humanError } from '../ui/humanError'
import { Text } from '../ui/Text'
import { TextInput } from '../ui/TextInput'
import { color, inRow, S } from '../ui/theme'
import { toast } from '../ui/toast'
import { useBusy } from '../ui/useBusy'
import { GradientButton } from '../ui/walletKit'
import { useSession } from './session'
import { cacheKey } from './sessionCache'

type Props = { style?: StyleProp<ViewStyle>; onNamed?: () => void }

/** The user who last saw the card. The next screen then shows it from the start. */
const unnamed = new Set<number>()

/** Asks the user for a name on social screens until they choose one or close the card. */
export function NameCard(props: Props) {
  const userId = useSession(({ user }) => user?.id)
  return userId ? <Question key={userId} userId={userId} {...props} /> : null
}

function Question({ userId, style, onNamed }: Props & { userId: number }) {
  const t = useT()
  const answered = cacheKey.nameAsked(userId)
  const [isOpen, setIsOpen] = useState(() => unnamed.has(userId))
  const [handle, setHandle] = useState('…')
  const [name, setName] = useState('')
  const { busy, run } = useBusy()

  const checkName = useCallback(() => {
    async function check() {
      // The user may have chosen a name on another screen.
      const isAnswered = await AsyncStorage.getItem(answered)
      // Shown immediately, because a card that appears later would move what the user is about to tap.
      setIsOpen(!isAnswered)
      if (isAnswered) return void unnamed.delete(userId)
      unnamed.add(userId)
      const { profile } = await Social.profile()
      if (profile?.handle) setHandle(profile.handle)
      if (profile?.displayName) close()
    }
    check().catch(() => {}) // the card then shows "@…"
  }, [answered, userId])
  useFocusEffect(checkName)

  function close() {
    setIsOpen(false)
    unnamed.delete(userId)
    AsyncStorage.setItem(answered, '1').catch(() => {}) // asked again at the next start
  }

  const save = () =>
    run(async () => {
      if (!name.trim()) return
      try {
        await Social.updateProfile({ displayName: name.trim() })
        close()
        onNamed?.()
      } catch (error) {
        toast(humanError(error))
      }
    })

  if (!isOpen) return null
  return (
    <View style={[styles.card, style]} testID="name-card">
      <View style={styles.row}>
        <Text style={styles.title}>{t('怎么称呼你?')}</Text>
        <CloseButton onPress={close} />
      </View>
      <Text style={S.hint}>{fmtT(t('现在别人看到的是 @{handle}'), { handle })}</Text>
      <View style={styles.row}>
        <TextInput
          style={[S.input, styles.field]}
          value={name}
          onChangeText={setName}
          onSubmitEditing={save}
          maxLength={40}
          editable={!busy}
          placeholder={t('你的名字')}
          aria-label={t('你的名字')}
        />
        <GradientButton
          label={t('保存')}
          height={44} // same height as the field
          disabled={!name.trim()}
          loading={busy}
          onPress={save}
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { margin: 16, padding: 14, gap: 8, borderRadius: 14, backgroundColor: color.surface },
  row: { ...inRow, gap: 10 },
  title: { flex: 1, fontSize: 16, fontWeight: '700', color: color.text },
  field: { flex: 1, minWidth: 0 },
})
