import { Market } from '../../api/wallet'
import { coinId, dispSym } from '../../chains/catalogue'
import { evmRpcCall } from '../../wallet/evmRpc'
import { type EvmTxView, nativeSymbolOf } from './evmTransaction'

const TIMEOUT_MS = 9000

/** The transaction as nodes expect it. */
export const callOf = ({ from, tx: { to, data, value } }: EvmTxView) => ({
  from,
  to,
  data,
  value: `0x${value.toString(16)}`,
})

/** What the network will ask for a transaction, ready to be shown; null when it cannot be told. */
export async function estimateTxFee(view: EvmTxView): Promise<string | null> {
  const ask = (method: string, params: unknown[]) =>
    evmRpcCall<string>(view.chain, method, params, TIMEOUT_MS).then(BigInt)
  try {
    const [gas, price] = await Promise.all([
      ask('eth_estimateGas', [callOf(view)]),
      ask('eth_gasPrice', []),
    ])
    const native = nativeSymbolOf(view.chain)
    return feeText(Number(gas * price) / 1e18, native, await coinPrice(native))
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

export function feeText(fee: number, symbol: string, usdPrice?: number): string {
  const coins = fee < 1 ? fee.toFixed(8).replace(/\.?0+$/, '') : fee.toFixed(6)
  const usd = fee * (usdPrice ?? 0)
  const value = usdPrice ? ` ($${usd.toFixed(usd < 0.01 ? 5 : 2)})` : ''
  return `${coins} ${dispSym(symbol)}${value}`
}
