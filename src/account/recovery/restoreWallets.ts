import { mpc2 } from '../keys/bridge'
import { markLocalPasskey } from '../onboarding/markLocalPasskey'
import { useSession } from '../session'

type Proofs = { email: string; tempToken: string; code: string }

/** Signs in with the e-mail proof and restores every threshold wallet that the recovery code opens. */
export async function restoreWallets({ email, tempToken, code }: Proofs) {
  const before = useSession.getState().user?.id
  const { token, userId } = await mpc2.call('register', {
    tempToken,
  })
  if (before !== undefined && userId !== before) {
    throw new Error('恢复邮箱与当前登录账户不一致,请先退出登录再找回其他账户。')
  }
  const { setSession, loadWallet, markSharesRestored } = useSession.getState()
  await setSession(token, userId, email)

  const { wallets } = useSession.getState()
  if (wallets.length === 0) throw new Error('未找到可恢复的钱包')

  let restored: number[] = []
  let failure: unknown
  if (wallets.some((wallet) => wallet.scheme === 'dkls23_2of3')) {
    try {
      await mpc2.call('ensurePasskey', { deviceName: 'Zelvian Wallet' })
      const answer = await mpc2.call('restoreAllV2', { userId, code })
      restored = answer?.restored ?? []
    } catch (err) {
      failure = err
    }
  }
  if (restored.length === 0) throw failure ?? new Error('请检查恢复码是否正确,或重试。')

  await markLocalPasskey(email)
  await loadWallet()
  markSharesRestored(restored)
  // Old passkeys only take room; a failure leaves them there.
  await mpc2.call('purgeOldCredsThisAccount').catch(() => {})
}
