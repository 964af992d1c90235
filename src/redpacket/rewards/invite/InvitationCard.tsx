import * as Clipboard from 'expo-clipboard'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../../i18n/i18n'
import { shareText } from '../../../platform/links'
import { QrCode } from '../../../ui/QrCode'
import { Text } from '../../../ui/Text'
import { S, theme } from '../../../ui/theme'
import { toast } from '../../../ui/toast'
import { GradientButton } from '../../../ui/walletKit'

export function InvitationCard({ code, shareUrl }: { code: string; shareUrl: string }) {
  const t = useT()

  const share = () => shareText(t('用我的邀请链接注册 Vexley:') + shareUrl).catch(() => {}) // the link can be copied

  const copy = () =>
    Clipboard.setStringAsync(shareUrl).then(
      () => toast(t('已复制')),
      () => {}, // the link can still be selected by hand
    )

  return (
    <View style={[S.card, styles.card]}>
      <Text role="heading" style={styles.title}>
        {t('邀请好友一起用 Vexley')}
      </Text>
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
      <GradientButton tone="quiet" label={t('复制链接')} onPress={() => void copy()} />
    </View>
  )
}

const styles = StyleSheet.create({
  card: { alignItems: 'center', gap: 12, paddingVertical: 24 },
  title: { fontFamily: theme.ff.bold, fontSize: 20, textAlign: 'center', color: theme.color.text },
  qr: { padding: 12, borderRadius: theme.radius.lg, backgroundColor: '#fff' },
  code: { fontFamily: theme.ff.bold, fontSize: 26, letterSpacing: 4, color: theme.color.text },
  link: { fontFamily: theme.ff.mono, fontSize: 12, textAlign: 'center', color: theme.color.muted },
})
