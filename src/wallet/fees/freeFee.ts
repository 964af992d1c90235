import { useSession } from '../../account/session'
import { Gas, type GasRequest } from '../../api/wallet'
import { compareAmounts, decimalText } from '../../format/amounts'
import { holdingOf } from '../balances/holdingOf'

const COIN = { address: '', isNative: true }

/**
 * What to ask the service for where the active wallet lacks the coin for a network fee and the service
 * pays it for free; nothing where the wallet pays. `fee` is in the chain's coin.
 */
export async function freeFee(chain: string, fee: number): Promise<GasRequest | undefined> {
  const { balances } = useSession.getState()
  const estGasNative = decimalText(fee) ?? '0'
  const canPay = compareAmounts(holdingOf(COIN, chain, balances), estGasNative) >= 0
  if (canPay || balances.length === 0) return undefined // nothing to pay with, or nothing known
  const quote = await Gas.quote({ chain, estGasNative, biz: 'transfer' }).catch(() => null)
  return quote?.ok && quote.mode === 'free' ? { chain, estGasNative } : undefined
}
