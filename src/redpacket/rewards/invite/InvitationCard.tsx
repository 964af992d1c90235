/*
 * Renders one of two cards, depending on whether an invitation link was passed in. Without a link
 * it explains what the user would get and leads to onboarding. With a link it shows the same
 * address as a QR code, as text, and through a share and a copy button. It loads nothing itself,
 * so the parent must handle loading and errors before rendering it.
 */
import { StyleSheet, View } from 'react-native'
import { useSession } from '../../../account/session'
import { useT } from '../../../i18n/i18n'
import { shareText } from '../../../platform/links'
import { copyText } from '../../../ui/copyText'
import { QrCode } from '../../../ui/QrCode'
import { Heading, Text } from '../../../ui/Text'
import { color, ff, S, theme } from '../../../ui/theme'
import { GradientButton } from '../../../ui/walletKit'

/** Offers to sign in if there is no link. */
export function InvitationCard({ code, shareUrl }: { code: string; shareUrl?: string }) {
  const t = useT()
  const openOnboarding = useSession((session) => session.openOnboarding)
  // Built once because both cards begin with it.
  const title = <Heading style={styles.title}>{t('邀请好友一起用 Vexley')}</Heading>
  // An empty string counts as no link too, so the QR code below always has something to encode.
  if (!shareUrl) {
    return (
      <View style={[S.card, styles.card]}>
        {title}
        <Text style={S.emptyText}>
          {t('登录或创建钱包后,即可生成你的专属邀请码,邀请好友交易得返佣。')}
        </Text>
        <GradientButton label={t('创建 / 登录钱包')} onPress={() => openOnboarding('create')} />
      </View>
    )
  }

  // the user can copy the link instead
  const share = () => shareText(t('用我的邀请链接注册 Vexley:') + shareUrl).catch(() => {})
  return (
    <View style={[S.card, styles.card]}>
      {title}
      <Text style={S.emptyText}>{t('把你的专属邀请链接分享给朋友')}</Text>
      <View style={styles.qr}>
        <QrCode value={shareUrl} size={180} />
      </View>
      <Text selectable style={styles.code} testID="invite-code">
        {code}
      </Text>
      <Text selectable style={styles.link} testID="invite-link">
        {shareUrl}
      </Text>
      <GradientButton label={t('分享邀请链接')} onPress={() => void share()} />
      <GradientButton tone="quiet" label={t('复制链接')} onPress={() => void copyText(shareUrl)} />
    </View>
  )
}

/**
 * The QR code gets a fixed white, padded background instead of a theme colour, because scanners
 * need a light margin around the pattern.
 */
const styles = StyleSheet.create({
  card: { alignItems: 'center', gap: 12, paddingVertical: 24 },
  title: { fontFamily: ff.bold, fontSize: 20, textAlign: 'center' },
  qr: { padding: 12, borderRadius: theme.radius.lg, backgroundColor: '#fff' },
  code: { fontFamily: ff.bold, fontSize: 26, letterSpacing: 4 },
  link: { fontFamily: ff.mono, fontSize: 12, textAlign: 'center', color: color.muted },
})
