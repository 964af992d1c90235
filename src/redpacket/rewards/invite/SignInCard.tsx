/*
 * Explains what an invitation brings and offers a single button, which starts onboarding with
 * 'create'. It takes no props and doesn't check for a session, so the parent must decide when to
 * show it.
 */
import { View } from 'react-native'
import { useSession } from '../../../account/session'
import { useT } from '../../../i18n/i18n'
import { Text } from '../../../ui/Text'
import { S, theme } from '../../../ui/theme'
import { GradientButton } from '../../../ui/walletKit'

/** Stands where the invitation would be. */
export function SignInCard() {
  const t = useT()
  // Selects just the function, because nothing else from the session is displayed here.
  const openOnboarding = useSession((session) => session.openOnboarding)
  return (
    <View style={[S.card, { alignItems: 'center', gap: 14, paddingVertical: 24 }]}>
      <Text
        role="heading"
        style={{
          fontFamily: theme.ff.bold,
          fontSize: 20,
          textAlign: 'center',
          color: theme.color.text,
        }}
      >
        {t('邀请好友一起用 Vexley')}
      </Text>
      <Text style={S.emptyText}>
        {t('登录或创建钱包后,即可生成你的专属邀请码,邀请好友交易得返佣。')}
      </Text>
      <GradientButton label={t('创建 / 登录钱包')} onPress={() => openOnboarding('create')} />
    </View>
  )
}
