/*
 * Hands this device's wallet keys to another device. A code arrives from the camera or through the
 * `scanned` prop, and both ways lead to `compare`, which asks the key page for the verification
 * code and so opens the dialog. Only the button in that dialog calls `send`, which gives the key
 * page the session, the receiver's public key and the trusted addresses. The `handling` flag lets
 * one code through and is released when the user chooses to scan another.
 */
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { type DeviceCode, isDeviceCode, readDeviceCode } from '../../links/deviceCode'
import { QrCamera } from '../../links/QrCamera'
import { Alert } from '../../platform/alert'
import { DialogCard } from '../../ui/DialogCard'
import { showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { trustedAddresses } from '../../wallet/contacts/trustedAddresses'
import { mpc2 } from '../keys/bridge'
import { cardText, Working } from '../sheetKit'

type Props = {
  userId: number
  /** The QR code that the app's scanner has already read. */
  scanned?: string
  onBack: () => void
  onDone: () => void
}

/**
 * The screen on the old device: scans the QR code and sends the keys after the user has compared the
 * verification codes. Accepts codes from the camera only, because a text or picture could come from a thief.
 */
export function SendKeys({ userId, scanned: first, onBack, onDone }: Props) {
  const t = useT()
  const [sending, setSending] = useState(false)
  const [scanned, setScanned] = useState<{ code: DeviceCode; sas: string }>()
  // The camera reports the same code many times a second.
  const handling = useRef(false)

  // Leaves the screen once the message is closed. That is why `handling` can stay set after an
  // error: no further code is read behind the message.
  const fail = (title: string, err: unknown) =>
    void showMessage(title, humanError(err), '确定').then(onBack)

  async function compare(text: string) {
    // This must be a ref and not state, because the camera can report the code again before the
    // next render.
    if (handling.current) return
    handling.current = true
    try {
      const code = readDeviceCode(text)
      const { receiverPub, sasSalt } = code
      const { sas } = await mpc2.call('deviceLinkComputeSas', { receiverPub, sasSalt })
      setScanned({ code, sas })
    } catch (err) {
      fail(t('无效的二维码'), err)
    }
  }

  useEffect(() => {
    if (first) void compare(first)
  }, [first])

  async function send({ sessionId, receiverPub }: DeviceCode) {
    // Removes the dialog for good. Otherwise it would open again with the old code when the camera
    // view returns after sending.
    setScanned(undefined)
    setSending(true)
    try {
      const link = { userId, sessionId, receiverPub, trusted: await trustedAddresses(userId) }
      // An answer without a count is reported to the user as 0 wallets.
      const { sent = 0 } = await mpc2.call('deviceLinkSend', link)
      const report = t(
        '已把 N 个钱包安全发送到新设备。如果新设备还在等待(出示了新的二维码),请继续扫描;否则点完成。',
      )
      Alert.alert(t('已发送一批'), report.replace('N', `${sent}`), [
        {
          text: t('继续扫描'),
          onPress: () => {
            // From here on the camera may start `compare` again. Until then it is already mounted
            // behind the alert, and the code it may still see is ignored.
            handling.current = false
          },
        },
        { text: t('完成'), onPress: onDone },
      ])
    } catch (err) {
      fail(t('发送失败'), err)
    }
    // Also runs after a failure, because the catch block doesn't throw again.
    setSending(false)
  }

  if (sending) {
    return (
      <View style={{ flex: 1, justifyContent: 'center' }}>
        <Working text={t('正在安全发送密钥…')} />
      </View>
    )
  }

  return (
    <>
      <View style={styles.camera}>
        <QrCamera
          onCode={(text) => {
            // Ignores unrelated QR codes.
            if (isDeviceCode(text)) void compare(text)
          }}
        />
      </View>
      <View style={styles.foot}>
        <Text style={[S.emptyText, { fontSize: 15 }]}>{t('对准新设备屏幕上的二维码')}</Text>
      </View>
      {scanned && (
        <DialogCard keepOpen onClose={onBack}>
          <Text style={cardText.title}>{t('核对验证码')}</Text>
          <Text style={cardText.hint}>
            {t('请确认另一台设备屏幕显示的验证码与下方一致,再继续:')}
          </Text>
          <Text style={cardText.linkCode} testID="link-sas">
            {scanned.sas}
          </Text>
          <Text style={[cardText.wrong, { marginBottom: 14 }]}>
            {t(
              '拿到密钥的设备能转走你的全部资产。只发送到你自己手里的设备,网页上或别人发来的二维码都是骗局。',
            )}
          </Text>
          <GradientButton
            label={t('一致,发送')}
            onPress={() => send(scanned.code)}
            testID="link-send-keys"
          />
          <LinkButton label={t('取消')} onPress={onBack} />
        </DialogCard>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  camera: {
    flex: 1,
    margin: 16,
    borderRadius: theme.radius.xl,
    overflow: 'hidden',
    backgroundColor: '#000',
  },
  foot: { alignItems: 'center', paddingHorizontal: 24, paddingBottom: 16 },
})
