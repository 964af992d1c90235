import { useNavigation } from '@react-navigation/native'
import { Pressable, StyleSheet, View } from 'react-native'
import { fmtT, useT } from '../../i18n/i18n'
import { ProfileAvatar } from '../../ui/Avatar'
import { Icon } from '../../ui/Icon'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { useSession } from '../session'
import { useMyFace } from '../useMyFace'

/** Who is signed in, or the way to sign in. */
export function AccountCard() {
  const t = useT()
  const { goBack } = useNavigation()
  const user = useSession((session) => session.user)
  const me = useMyFace()
  const walletCount = useSession((session) => session.wallets.length)

  const account = fmtT(t('账户 #{id}'), { id: user?.id ?? '' })
  const count = walletCount === 1 ? t('1 个钱包') : fmtT(t('{n} 个钱包'), { n: walletCount })
  const texts = user
    ? { name: user.email || account, about: `${account} · ${count}` }
    : { name: t('登录'), about: t('邮箱登录,创建或找回钱包') }
  const content = (
    <>
      {user ? <PersonAvatar person={me} size={44} /> : <ProfileAvatar seed="guest" size={44} />}
      <View style={styles.texts}>
        <Text numberOfLines={1} ellipsizeMode="middle" style={styles.name}>
          {texts.name}
        </Text>
        <Text style={styles.about}>{texts.about}</Text>
      </View>
    </>
  )
  if (user) return <View style={[S.card, styles.card]}>{content}</View>
  return (
    <Pressable
      style={[S.card, styles.card]}
      accessibilityRole="button"
      testID="settings-sign-in"
      onPress={() => {
        goBack()
        useSession.getState().openOnboarding('create')
      }}
    >
      {content}
      <Icon name="chevron-right" size={18} color={theme.color.muted} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  texts: { flex: 1, gap: 2 },
  name: { fontFamily: theme.ff.bold, fontSize: 16, color: theme.color.text },
  about: { fontSize: 13, color: theme.color.muted },
})
