/*
 * Builds the card that shows who is signed in, taking the user and wallet count from the session
 * and the picture from useMyAvatar. The same content block serves both states: a signed-in user
 * gets it in a plain view that does not react to taps, while a guest gets it inside a touchable
 * with a chevron that starts onboarding.
 */
import { useNavigation } from '@react-navigation/native'
import { StyleSheet, View } from 'react-native'
import { fmtT, useT } from '../../i18n/i18n'
import { ProfileAvatar } from '../../ui/Avatar'
import { Icon } from '../../ui/Icon'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, ff, inRow, S } from '../../ui/theme'
import { useSession } from '../session'
import { useMyAvatar } from '../useMyAvatar'

/** Shows the signed-in user, or a link to sign in. */
export function AccountCard() {
  const t = useT()
  const { goBack } = useNavigation()
  const user = useSession((session) => session.user)
  const me = useMyAvatar()
  const walletCount = useSession((session) => session.wallets.length)

  const account = fmtT(t('账户 #{id}'), { id: user?.id ?? '' })
  const count = walletCount === 1 ? t('1 个钱包') : fmtT(t('{n} 个钱包'), { n: walletCount })
  // An account without an e-mail shows its number in both lines: id 7 with one wallet gives "账户
  // #7" above "账户 #7 · 1 个钱包".
  const texts = user
    ? { name: user.email || account, about: `${account} · ${count}` }
    : { name: t('登录'), about: t('邮箱登录,创建或找回钱包') }
  const content = (
    <>
      {user ? <PersonAvatar person={me} size={44} /> : <ProfileAvatar seed="guest" size={44} />}
      <View style={styles.texts}>
        <OneLine ellipsizeMode="middle" style={styles.name}>
          {texts.name}
        </OneLine>
        <Text style={S.hint}>{texts.about}</Text>
      </View>
    </>
  )
  if (user) return <View style={[S.card, styles.card]}>{content}</View>
  return (
    <Touch
      style={[S.card, styles.card]}
      testID="settings-sign-in"
      onPress={() => {
        // Leaves the current screen before onboarding opens, so that the user doesn't come back to
        // it afterwards.
        goBack()
        useSession.getState().openOnboarding('create')
      }}
    >
      {content}
      <Icon name="chevron-right" size={18} color={color.muted} />
    </Touch>
  )
}

const styles = StyleSheet.create({
  card: { ...inRow, gap: 12 },
  texts: { flex: 1, gap: 2 },
  name: { fontFamily: ff.bold, fontSize: 16, color: color.text },
})
