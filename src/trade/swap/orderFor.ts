import type { useSession } from '../../account/session'
import type { SwapRoute } from '../../api/wallet'
import type { QuoteRequest, SwapOrder } from './engine'
import { shownFee } from './fees'

type Session = ReturnType<typeof useSession.getState>

/** The order for exactly what was quoted; nothing while there is no wallet to pay. */
export function orderFor(
  request: QuoteRequest,
  route: SwapRoute,
  { user, wallet, balances }: Pick<Session, 'user' | 'wallet' | 'balances'>,
  sponsor?: SwapOrder['sponsor'],
): SwapOrder | null {
  if (!user || !wallet) return null
  const fee = shownFee(route, request.fromChain, balances)
  return { ...request, route, fee, wallet, user, solAddr: wallet.addresses?.SOL ?? '', sponsor }
}
