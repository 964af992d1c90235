import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { deviceCodeText } from '../../links/deviceCode'
import { localizeMsg } from '../../ui/humanError'
import { QrCode } from '../../ui/QrCode'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { cardText } from '../sheetKit'
import { linkCodeText } from './linkCodeText'
import { useReceiveKeys } from './useReceiveKeys'

/** The new device's side: shows the code to scan and waits for the keys. */
export function ReceiveKeys({ userId, onDone }: { userId: number; onDone: () => void }) {
  const t = useT()
  const { session, transfer, regenerate } = useReceiveKeys(userId)

  if (transfer.status === 'done') {
    return (
      <View style={S.card}>
        <Text style={[cardText.title, S.green]}>{t('迁移完成')}</Text>
        <Text style={cardText.hint}>
          {t('已接收 N 个钱包的密钥,现在可以在本设备正常转账了。').replace(
            'N',
            `${transfer.walletCount}`,
          )}
        </Text>
        <GradientButton label={t('完成')} onPress={onDone} testID="link-received" />
      </View>
    )
  }

  if (transfer.status === 'failed') {
    const { reason, detail } = transfer
    return (
      <View style={S.card}>
        <Text style={[cardText.title, S.red]}>{t('出错了')}</Text>
        <Text style={cardText.hint}>
          {localizeMsg(reason) + (detail ? `(${localizeMsg(detail)})` : '')}
        </Text>
        <GradientButton label={t('重新生成')} onPress={regenerate} />
      </View>
    )
  }

  if (!session) {
    return <ActivityIndicator size="large" color={theme.color.primary} style={{ margin: 48 }} />
  }

  return (
    <View style={[S.card, { alignItems: 'center' }]}>
      <Text style={[cardText.hint, { textAlign: 'center' }]}>
        {t('在旧手机上打开 App,点首页的扫码按钮扫描此二维码,并核对两屏验证码一致。')}
      </Text>
      <View style={styles.code}>
        <QrCode value={deviceCodeText(session)} size={220} level="L" />
      </View>
      <Text style={[S.label, { marginTop: 14, marginBottom: 0 }]}>{t('验证码')}</Text>
      <Text style={linkCodeText} testID="link-sas">
        {session.sas}
      </Text>
      <View style={styles.progress}>
        <ActivityIndicator size={16} color={theme.color.primary} />
        <Text style={S.emptyText}>{t('等待旧设备发送密钥…')}</Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  code: {
    padding: 14,
    borderRadius: theme.radius.lg,
    borderWidth: 1,
    borderColor: theme.color.border,
    backgroundColor: '#fff',
  },
  progress: { flexDirection: 'row', alignItems: 'center', gap: 8, marginTop: 16 },
})
