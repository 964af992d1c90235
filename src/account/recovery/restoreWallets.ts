import { keptElsewhere } from '../backup/oldCodeNote'
import { mpc2 } from '../keys/bridge'
import { labelIn } from '../notices/noticeCopy'
import { markLocalPasskey } from '../onboarding/markLocalPasskey'
import { useSession } from '../session'

type Proofs = { email: string; tempToken: string; code: string }

/**
 * Signs in with the e-mail proof and restores every threshold wallet that the recovery code opens. Answers
 * the names of those that need another code.
 */
export async function restoreWallets({ email, tempToken, code }: Proofs) {
  const before = useSession.getState().user?.id
  const { token, userId } = await mpc2.call('register', { tempToken })
  if (before !== undefined && userId !== before) {
    throw new Error('恢复邮箱与当前登录账户不一致,请先退出登录再找回其他账户。')
  }
  const { setSession, loadWallet, ensureShareChecked } = useSession.getState()
  await setSession(token, userId, email)

  await mpc2.call('restoreAllV2', { userId, code })
  await markLocalPasskey(email)
  await loadWallet()
  const { wallets } = useSession.getState()
  await Promise.all(wallets.map(({ id }) => ensureShareChecked(id)))
  return keptElsewhere(useSession.getState().wallets).map(labelIn(wallets))
}
