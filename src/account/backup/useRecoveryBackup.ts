import { useEffect, useRef, useState } from 'react'
import { type CodeCheck, Recovery } from '../../api/account'
import { isChinese, useT } from '../../i18n/i18n'
import { readCache, writeCache } from '../../platform/cache'
import { showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { answerOf, useLoad } from '../../ui/useLoad'
import { mpc2 } from '../keys/bridge'
import { isMissingPasskey } from '../NoLocalPasskeyError'
import { promptNoPasskey } from '../notices/promptEnableHere'
import { useEmailProof } from '../proof/useEmailProof'
import { useSession } from '../session'
import { cacheKey } from '../sessionCache'
import { keysElsewhere } from './oldCodeNote'
import { rotateRecoveryCode } from './rotateRecoveryCode'

/** The purpose of the e-mail code: to create the first recovery code or to replace it. */
export type Mode = 'first' | 'rotate'

export type Coverage = {
  /** Number of wallets that the first code restores, and of those that need another device for their backup. */
  covered?: number
  skipped?: number
  /** Wallets that only an earlier code can restore. */
  missingIds?: number[]
}

export type Step =
  | { name: 'intro' }
  | { name: 'show'; code: string; coverage: Coverage }
  | { name: 'done'; coverage: Coverage }

const EMPTY_REPORT = { covered: [], skippedNoShare: [], failed: [] }

export type RecoveryBackupFlow = ReturnType<typeof useRecoveryBackup>

export function useRecoveryBackup() {
  const t = useT()
  const [step, setStep] = useState<Step>({ name: 'intro' })
  const [waiting, setWaiting] = useState(false)
  const open = useRef(true)
  const [mode, setMode] = useState<Mode>('first')
  const [missingIds, setMissingIds] = useState<number[]>([])
  const [recoverySet, markRecoverySet] = useRecoverySet()
  const email = useSession((session) => session.user?.email)
  const proof = useEmailProof({
    address: email ?? '',
    onProof: createOrReplaceCode,
    onFailure(err, step) {
      // The prompt also leads users without a recovery code to a new wallet.
      if (isMissingPasskey(err)) promptNoPasskey(t)
      else void showMessage(t(step === 'email' ? '发送失败' : '更换失败'), humanError(err))
    },
  })

  useEffect(() => {
    open.current = true
    return () => {
      open.current = false
      // Leaving the screen doesn't mean that the user has written the code down.
      void useSession.getState().recallRecoveryCode()
    }
  }, [])

  async function show(userId: number, code: string, coverage: Coverage) {
    await markRecoverySet(userId)
    if (open.current) setStep({ name: 'show', code, coverage })
    // The old code no longer works, so show the new one even if the user has left the screen.
    else if (useSession.getState().user?.id === userId) {
      useSession.getState().setPendingShowCode(code)
    }
  }

  function startRotate(next: Mode) {
    if (!email) {
      const title = t(next === 'first' ? '生成失败' : '更换失败')
      return showMessage(title, t('当前账号缺少邮箱信息,无法验证。'))
    }
    setMode(next)
    setMissingIds(keysElsewhere(useSession.getState().wallets))
    return proof.sendCode(next === 'first' ? 'recovery_setup' : 'recovery_reset')
  }

  async function createOrReplaceCode({ tempToken = '' }: CodeCheck) {
    const { user } = useSession.getState()
    if (!user) return
    if (mode === 'first') {
      proof.back()
      return generate(user.id)
    }
    try {
      const next = await rotateRecoveryCode(tempToken, missingIds, () => setWaiting(true))
      if (next) await show(user.id, next.code, { missingIds: next.missingIds })
      proof.back()
    } finally {
      setWaiting(false)
    }
  }

  async function generate(userId: number) {
    try {
      // If this request fails, the service still rejects a second first code.
      const currentKey = await Recovery.getPubkey().catch(() => null)
      if (currentKey?.pubkey) {
        await markRecoverySet(userId)
        const hint = t('这个账号已经有恢复码了。如需换一个新的,请点「更换恢复码」。')
        return void showMessage(t('你已设置过恢复码'), hint)
      }
      await useSession.getState().ensurePasskeySession()
      const { code } = await mpc2.call('setupRecovery')
      const hasWallet = useSession.getState().wallets.some(({ scheme }) => scheme !== 'privatekey')
      const report = hasWallet && (await mpc2.call('addRecoveryToAllWallets', { userId, code }))
      const { covered, skippedNoShare, failed } = report || EMPTY_REPORT
      if (covered.length > 0) {
        await show(userId, code, { covered: covered.length, skipped: skippedNoShare.length })
        void useSession.getState().loadWallet() // removes their reminders
        return
      }
      const reason = skippedNoShare.length
        ? '本设备只能查看这些钱包、未持有可签名的密钥分片。'
        : failed[0]?.message || '未知原因'
      void showMessage(
        t('无法备份'),
        [
          t('没有钱包被成功备份。'),
          // The next sentence already starts with a full stop, except in Chinese.
          t(reason).replace(/[.。]$/, ''),
          isChinese() ? '。' : '',
          t('请在能正常发起转账(签名)的那台设备上,重新进行备份。'),
        ].join(''),
      )
    } catch (err) {
      void showMessage(t('备份失败'), humanError(err))
    }
  }

  return {
    step,
    mode,
    /** Wallets that a new code can't restore. */
    missingIds,
    proof,
    busy: proof.busy,
    /** True while the service doesn't respond, so that nobody knows whether the new code is active. */
    waiting,
    recoverySet,
    startRotate,
    finish(coverage: Coverage) {
      setStep({ name: 'done', coverage })
      void useSession.getState().recoveryCodeSeen(true)
    },
  }
}

/** Returns whether the account has a recovery code, as far as this device knows. */
function useRecoverySet() {
  const userId = useSession((session) => session.user?.id)
  const pubkeySet = useSession((session) => session.recoveryPubkeySet)
  const flag = cacheKey.recoveryCodeSet(userId ?? 0)
  const { load } = useLoad(userId ? flag : null, () => readCache<number>(flag))

  async function markSet(user: number) {
    if (useSession.getState().user?.id === user) useSession.setState({ recoveryPubkeySet: true })
    await writeCache(cacheKey.recoveryCodeSet(user), 1)
  }

  return [pubkeySet === true || answerOf(load) === 1, markSet] as const
}
