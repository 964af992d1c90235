/*
 * Shows whether the account has a recovery code and lets the user create, replace or complete it.
 * The flow says whether a code is set and starts the email check, while the wallet list from the
 * session decides which warnings and explanations appear. With a code set, CodeState reports the
 * wallets that it misses, and replacing it needs a confirmation first.
 */
import { StyleSheet, View } from 'react-native'
import { fmtT, joinList, useT } from '../../i18n/i18n'
import { askToConfirm } from '../../ui/dialogs'
import { Text } from '../../ui/Text'
import { color, S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { labelIn } from '../notices/noticeCopy'
import { useWalletActions } from '../notices/useWalletActions'
import { useSession } from '../session'
import { cardText } from '../sheetKit'
import { keysElsewhere, oldCodeNote } from './oldCodeNote'
import type { RecoveryBackupFlow } from './useRecoveryBackup'

export function IntroStep({ flow }: { flow: RecoveryBackupFlow }) {
  const t = useT()
  const { busy, recoverySet, startRotate } = flow
  const wallets = useSession((session) => session.wallets)
  // Without a note this is null or undefined, and the usual texts apply. A note replaces the
  // warning in the dialog and the one below the button, shortens the text in CodeState and hides
  // the bullet about restoring all wallets.
  const oldCodeText = oldCodeNote(keysElsewhere(wallets), t)

  // Only replacing asks for confirmation. Creating a first code starts at once, because no earlier
  // code can be lost.
  async function resetCode() {
    const warning = t(
      '更换后,你之前备份的恢复码将立即失效,只有新生成的恢复码能找回钱包。需要先验证你的邮箱。确定继续吗?',
    )
    const isConfirmed = await askToConfirm(t('更换恢复码'), oldCodeText ?? warning, t('继续'), {
      style: 'destructive',
    })
    if (isConfirmed) void startRotate('rotate')
  }

  return (
    <>
      {recoverySet ? (
        <>
          <CodeState isReplaceable={!oldCodeText} />
          <GradientButton
            label={t('更换恢复码')}
            tone="quiet"
            loading={busy}
            onPress={resetCode}
            testID="recovery-rotate"
          />
          <Text style={[cardText.small, { marginBottom: 18 }]}>
            {oldCodeText ?? t('更换需邮箱验证;更换后旧恢复码立即失效,只有新码能找回钱包。')}
          </Text>
        </>
      ) : (
        <View style={S.card}>
          <Text style={cardText.title}>{t('你还没有恢复码')}</Text>
          <Text style={[styles.text, { marginBottom: 14 }]}>
            {t(
              '密钥不会自动同步到别的手机。请立即备份恢复码;否则一旦更换或丢失手机,将无法找回钱包资产。',
            )}
          </Text>
          <GradientButton
            label={t('生成恢复码')}
            loading={busy}
            onPress={() => void startRotate('first')}
            testID="recovery-generate"
          />
        </View>
      )}
      <View style={[S.card, { gap: 10 }]}>
        <Text style={cardText.title}>{t('什么是恢复码')}</Text>
        <Bullet text={t('恢复码加上你的邮箱就能接管这个钱包,务必离线保管。')} />
        {!oldCodeText && wallets.every(({ backedUp }) => backedUp !== false) && (
          <Bullet
            text={t('它用于在新设备上找回你名下的全部 MPC 钱包;私钥钱包只能用助记词或私钥找回。')}
          />
        )}
        <Bullet text={t('采用非对称加密,服务端只持有公钥,无法自行恢复你的分片。')} />
      </View>
    </>
  )
}

/** Shows whether the recovery code restores all wallets, and offers to add missing ones. */
function CodeState({ isReplaceable }: { isReplaceable: boolean }) {
  const t = useT()
  // This busy names the running wallet action, unlike the flow's busy above, so the button spins
  // only during a backup.
  const { backup, busy } = useWalletActions()
  const listed = useSession((session) => session.wallets)
  // Only an explicit false counts as missing. Of three wallets with true, undefined and false,
  // just the last is listed.
  const withoutBackup = listed.filter(({ backedUp }) => backedUp === false)
  // Also true for an empty wallet list. The longer text says that a new code ends the old one, so
  // it appears only when there is no note about the old code.
  if (withoutBackup.length === 0) {
    return (
      <View style={[S.card, styles.tinted]}>
        <Text style={[styles.text, { color: color.text }]}>
          {t(
            isReplaceable
              ? '你已设置过恢复码。恢复码只显示这一次,无法再次查看;之后只能在这里重新生成新的恢复码,旧码随即失效。如果你已妥善离线保存,无需再操作。'
              : '你已设置过恢复码。恢复码只显示一次,无法再次查看。',
          )}
        </Text>
      </View>
    )
  }
  const wallets = joinList(withoutBackup.map(({ id }) => labelIn(listed)(id)))
  // One missing wallet whose share is not explicitly absent is enough to offer the button. With
  // false and undefined it appears; with false for both, the text points to the other phone
  // instead.
  const canBackUpHere = withoutBackup.some(({ hasLocalShare }) => hasLocalShare !== false)
  return (
    <View style={S.card} testID="recovery-left">
      {canBackUpHere && <Text style={[cardText.title, S.red]}>{t('有钱包还没有备份')}</Text>}
      <Text style={[styles.text, { color: color.text }]}>
        {fmtT(t('你现在的恢复码找不回:{wallets}'), { wallets })}
      </Text>
      {canBackUpHere ? (
        <GradientButton
          label={t('加入现在的恢复码')}
          loading={busy === 'backup'}
          onPress={() => void backup()}
          style={{ marginTop: 14 }}
          testID="recovery-add"
        />
      ) : (
        <Text style={[styles.text, { marginTop: 8 }]}>
          {t('这个钱包的密钥不在这台手机上。请在能用它转账的那台手机上打开 App,点「去备份」。')}
        </Text>
      )}
    </View>
  )
}

function Bullet({ text }: { text: string }) {
  return (
    <View style={styles.bullet}>
      <View style={styles.dot} />
      <Text style={[styles.text, { flex: 1 }]}>{text}</Text>
    </View>
  )
}

/**
 * The dot's top margin centres it on the first line of text: (21 - 6) / 2 is 7.5, rounded to 8.
 * Adjust it when the line height changes.
 */
const styles = StyleSheet.create({
  text: { fontSize: 14, lineHeight: 21, color: color.muted },
  tinted: { backgroundColor: color.primaryTint },
  bullet: { flexDirection: 'row', gap: 10 },
  dot: { width: 6, height: 6, marginTop: 8, borderRadius: 3, backgroundColor: color.primaryH },
})
