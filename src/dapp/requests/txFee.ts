import { Market } from '../../api/wallet'
import { coinId, dispSym } from '../../chains/catalogue'
import { fromBaseUnits } from '../../format/amounts'
import { evmRpcCall } from '../../wallet/evmRpc'
import type { EvmCall } from '../../wallet/simulateBalanceChanges'
import { type EvmTxView, nativeSymbolOf } from './evmTransaction'

const TIMEOUT_MS = 9000

/** The transaction as nodes expect it. */
export const callOf = ({ from, tx: { to, data, value } }: EvmTxView): EvmCall => ({
  from,
  to: to || undefined,
  data,
  value: `0x${value.toString(16)}`,
})

/**
 * The most that a transaction can cost. "fails" when the chain would refuse it, null when nobody can
 * tell.
 */
export type TxFee =
  { text: string; coins: string; gas: bigint; willFail?: boolean } | 'fails' | null

/** The fee as a number, if one was shown. */
export const coinsOf = (fee: TxFee | undefined) =>
  fee && fee !== 'fails' ? Number(fee.coins) : undefined

/** What the network will ask for a transaction. */
export async function estimateTxFee(view: EvmTxView): Promise<TxFee> {
  const ask = (method: string, params: unknown[]) =>
    evmRpcCall<string>(view.chain, method, params, TIMEOUT_MS).then(BigInt)
  const named = view.tx.gas ?? 0n
  try {
    const [estimate, price] = await Promise.all([
      ask('eth_estimateGas', [callOf(view)]).catch((error) => {
        if (/revert|opcode|out of gas/i.test(String(error))) return 'fails' as const
        throw error
      }),
      ask('eth_gasPrice', []),
    ])
    const willFail = estimate === 'fails'
    // With a limit that the page names it goes out all the same, and is paid for.
    if (willFail && !named) return 'fails'
    const gas = willFail || estimate < named ? named : estimate
    const native = nativeSymbolOf(view.chain)
    const coins = fromBaseUnits(gas * price, 18)
    return { coins, gas, willFail, text: feeText(Number(coins), native, await coinPrice(native)) }
  } catch {
    return null
  }
}

async function coinPrice(symbol: string): Promise<number | undefined> {
  const id = coinId(symbol)
  if (!id) return undefined
  try {
    return (await Market.prices([id]))[id]?.usd
  } catch {
    return undefined // the fee in the coin says enough
  }
}

function feeText(fee: number, symbol: string, usdPrice?: number): string {
  const coins = fee < 1 ? fee.toFixed(8).replace(/\.?0+$/, '') : fee.toFixed(6)
  const usd = fee * (usdPrice ?? 0)
  const value = usdPrice ? ` ($${usd.toFixed(usd < 0.01 ? 5 : 2)})` : ''
  return `${coins} ${dispSym(symbol)}${value}`
}
