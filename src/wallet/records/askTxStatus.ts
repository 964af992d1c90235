import { useSession } from '../../account/session'
import { Tx } from '../../api/wallet'
import { reportOutcome } from './localPayments'

/** Returns the status of a transaction, and reports a final one as seen: the caller shows it. */
export async function askTxStatus(chain: string, hash: string) {
  const answer = await Tx.status(chain, hash)
  const { user } = useSession.getState()
  const { status } = answer
  if (user && (status === 'confirmed' || status === 'failed')) {
    await reportOutcome(user.id, [hash], status)
  }
  return answer
}
