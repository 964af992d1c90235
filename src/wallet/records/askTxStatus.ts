import { useSession } from '../../account/session'
import { Tx } from '../../api/wallet'
import { calledFailed } from './ownPayments'

/** What the service says of a transaction, for its user to read. */
export async function askTxStatus(chain: string, hash: string) {
  const answer = await Tx.status(chain, hash)
  const { user } = useSession.getState()
  if (user && answer.status === 'failed') await calledFailed(user.id, [hash])
  return answer
}
