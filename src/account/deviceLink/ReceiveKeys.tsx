/*
 * Starts a pairing session, shows it as a QR code with a check code, and waits until the other
 * device has sent the keys. The hook owns the session and the state of the transfer, and the
 * component derives its view from the two. When the keys arrive, trusted addresses and wallets are
 * updated before the result reaches the screen. A retry drops the session and starts a new one.
 */
import { useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { type DeviceCode, deviceCodeText } from '../../links/deviceCode'
import { writeCache } from '../../platform/cache'
import { localizeMsg } from '../../ui/humanError'
import { QrCode } from '../../ui/QrCode'
import { Text } from '../../ui/Text'
import { color, inRow, S, theme } from '../../ui/theme'
import { trustAddresses, trustContacts } from '../../wallet/contacts/trustedAddresses'
import { mpc2 } from '../keys/bridge'
import { useSession } from '../session'
import { cacheKey } from '../sessionCache'
import { cardText, ResultCard } from '../sheetKit'
import { followTransfer, type ReceiveAnswer, type Transfer } from './followTransfer'

/**
 * The sas is shown as text below the QR code, so that the user can compare it on both screens.
 */
type ReceiveSession = DeviceCode & { sas: string }

/** Also runs after the user has left the screen, so that the wallets become usable. */
async function receive(userId: number, sessionId: string): Promise<ReceiveAnswer> {
  const response = await mpc2.call('deviceLinkReceive', { userId, sessionId })
  if (response.state === 'done') {
    // These steps are awaited before the answer is returned, so the screen reports success only
    // after the wallets have been reloaded. Any state other than 'done' skips them and is passed
    // on as it is.
    await trustAddresses(userId, response.trusted ?? [])
    await trustContacts(userId)
    await useSession.getState().loadWallet()
    // The user may never have written the recovery code down.
    await writeCache(cacheKey.codeUnproved(userId), Date.now())
  }
  return response
}

/** Waits for the keys. Each attempt uses a new session with the old device. */
function useReceiveKeys(userId: number) {
  // The number itself has no meaning. Raising it runs the effect again, which is how regenerate
  // gets a new session.
  const [attempt, setAttempt] = useState(1)
  const [session, setSession] = useState<ReceiveSession>()
  const [transfer, setTransfer] = useState<Transfer>({ status: 'waiting' })

  useEffect(() => {
    // Both variables belong to this run of the effect only. If the session starts after the
    // cleanup, current is false and the answer is ignored. Until there is a transfer to follow,
    // stop does nothing, so the cleanup can call it at any time.
    let current = true
    let stop = () => {}
    // Removes the previous QR code and any earlier failure, so the spinner shows until the new
    // session is there.
    setSession(undefined)
    setTransfer({ status: 'waiting' })
    mpc2.call('deviceLinkStartReceive').then(
      (started) => {
        if (!current) return
        setSession(started)
        stop = followTransfer(() => receive(userId, started.sessionId), setTransfer)
      },
      (err: Error) => {
        // The reason is stored untranslated and localized when the failure is rendered. An empty
        // message gets a fixed text instead.
        if (current) setTransfer({ status: 'failed', reason: err.message || '创建会话失败' })
      },
    )
    return () => {
      current = false
      stop()
    }
  }, [userId, attempt])

  return { session, transfer, regenerate: () => setAttempt((last) => last + 1) }
}

/** The screen on the new device: shows the QR code and waits for the keys. */
export function ReceiveKeys({ userId, onDone }: { userId: number; onDone: () => void }) {
  const t = useT()
  const { session, transfer, regenerate } = useReceiveKeys(userId)

  // The outcome has to be checked before the session. If starting fails, there is no session, and
  // the spinner below would hide the error. After a finished transfer the session is still set,
  // and the old QR code would stay on the screen.
  if (transfer.status === 'done') {
    const text = t('已接收 N 个钱包的密钥,现在可以在本设备正常转账了。')
    return (
      <ResultCard
        title={t('迁移完成')}
        tone={S.green}
        text={text.replace('N', `${transfer.walletCount}`)}
        action={t('完成')}
        onPress={onDone}
        testID="link-received"
      />
    )
  }

  if (transfer.status === 'failed') {
    const { reason, detail } = transfer
    return (
      <ResultCard
        title={t('出错了')}
        tone={S.red}
        text={localizeMsg(reason) + (detail ? `(${localizeMsg(detail)})` : '')}
        action={t('重新生成')}
        onPress={regenerate}
      />
    )
  }

  if (!session) {
    return <ActivityIndicator size="large" color={color.primary} style={{ margin: 48 }} />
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
      <Text style={cardText.linkCode} testID="link-sas">
        {session.sas}
      </Text>
      <View style={styles.progress}>
        <ActivityIndicator size={16} color={color.primary} />
        <Text style={S.emptyText}>{t('等待旧设备发送密钥…')}</Text>
      </View>
    </View>
  )
}

/**
 * QR readers need a light margin around the symbol, hence the padding and the fixed white
 * background.
 */
const styles = StyleSheet.create({
  code: {
    padding: 14,
    borderRadius: theme.radius.lg,
    borderWidth: 1,
    borderColor: color.border,
    backgroundColor: '#fff',
  },
  progress: { ...inRow, gap: 8, marginTop: 16 },
})
