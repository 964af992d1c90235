import { mpc2 } from '../keys/bridge'
import { useSession } from '../session'

export type FirstCode = {
  code: string
  /** Wallets that the code now restores. */
  covered: number
  /** Wallets whose keys are on another device only. */
  skipped: number
  /** Why the first wallet that failed did so. */
  failure?: string
}

/** Makes the account's first recovery code and backs up every wallet that this device can. */
export async function createRecoveryCode(): Promise<FirstCode> {
  const { id: userId } = await useSession.getState().ensurePasskeySession()
  const { wallets } = useSession.getState()
  const { code } = await mpc2.call('setupRecovery')
  if (!wallets.some(({ scheme }) => scheme === 'dkls23_2of3')) {
    return { code, covered: 0, skipped: 0 }
  }

  const backUp = () => mpc2.call('addRecoveryToAllWallets', { userId, code })
  const { covered, skippedNoShare, failed } = await backUp()
  // An answer that got lost reads as a failure although the code is in force by then. Asked again,
  // the page finds such a wallet done.
  const again = failed.length > 0 ? await backUp() : { covered: [], skipped: [], failed: [] }
  const isDone = ({ walletId, reason }: { walletId: number; reason?: string }) =>
    reason === 'already-v3-recovery' && failed.some((wallet) => wallet.walletId === walletId)

  return {
    code,
    covered: covered.length + again.covered.length + again.skipped.filter(isDone).length,
    skipped: skippedNoShare.length,
    failure: again.failed[0]?.message,
  }
}
