import { useSession } from '../../account/session'
import { Tx } from '../../api/wallet'
import { markShownAsFailed } from './localPayments'

/** What the service says of a transaction, for its user to read. */
export async function askTxStatus(chain: string, hash: string) {
  const answer = await Tx.status(chain, hash)
  const { user } = useSession.getState()
  if (user && answer.status === 'failed') await markShownAsFailed(user.id, [hash])
  return answer
}
