import { useSession } from '../../account/session'
import { Gas, type GasQuote, type GasRequest } from '../../api/wallet'
import { decimalText } from '../../format/amounts'
import { lacksFeeCoin } from './lacksFeeCoin'

/** Who pays a network fee: the active wallet, the service according to its quote, or nobody. */
export type FeeHelp =
  | { payer: 'wallet' }
  | { payer: 'service'; request: GasRequest; quote: GasQuote }
  | { payer: 'nobody'; fee: number; hasGasBalance: boolean }

/** `fee` is in the chain's coin. */
export async function feeHelp(chain: string, fee: number): Promise<FeeHelp> {
  if (!lacksFeeCoin(useSession.getState().balances, chain, fee)) return { payer: 'wallet' }
  const request = { chain, estGasNative: decimalText(fee) ?? '0' }
  const quote = await Gas.quote({ ...request, biz: 'transfer' }).catch(() => null)
  if (quote?.ok) return { payer: 'service', request, quote }
  return { payer: 'nobody', fee, hasGasBalance: quote?.code === 'INSUFFICIENT_BALANCE' }
}

/** Returns the request that the service has agreed to sponsor. */
export const promisedRequest = (help?: FeeHelp) =>
  help?.payer === 'service' ? help.request : undefined
