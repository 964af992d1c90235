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
  const { balances, balancesStatus } = useSession.getState()
  const estGasNative = decimalText(fee) ?? '0'
  const canPay = compareAmounts(holdingOf(COIN, chain, balances), estGasNative) >= 0
  if (canPay || balancesStatus !== 'loaded') return undefined
  const quote = await Gas.quote({ chain, estGasNative, biz: 'transfer' }).catch(() => null)
  return quote?.ok && quote.mode === 'free' ? { chain, estGasNative } : undefined
}
