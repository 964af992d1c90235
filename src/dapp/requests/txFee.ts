import { type CoinPrices, Market } from '../../api/wallet'
import { coinId, dispSym } from '../../chains/catalogue'
import { fromBaseUnits } from '../../format/amounts'
import { evmRpcCall } from '../../wallet/evmRpc'
import { findNetwork } from '../../wallet/pickers/customNetworks'
import type { EvmTransaction } from './evmTransaction'

const TIMEOUT_MS = 9000

/** The most that a transaction can cost; null when nobody can tell. */
export type TxFee = { text: string; coins: string; gas: bigint } | null

/** The fee as a number, if one was shown. */
export const coinsOf = (fee: TxFee) => (fee ? Number(fee.coins) : undefined)

/** What the network will ask for a transaction. */
export async function estimateTxFee(
  chain: string,
  from: string,
  { to, data, value, gas: named = 0n }: EvmTransaction,
): Promise<TxFee> {
  const ask = (method: string, params: unknown[]) =>
    evmRpcCall<string>(chain, method, params, TIMEOUT_MS).then(BigInt)
  const call = { from, to: to || undefined, data, value: `0x${value.toString(16)}` }
  try {
    const [estimate, price] = await Promise.all([
      ask('eth_estimateGas', [call]).catch((error) => {
        // With a limit that the page names it goes out all the same, and is paid for.
        if (named && /revert|opcode|out of gas/i.test(String(error))) return named
        throw error
      }),
      ask('eth_gasPrice', []),
    ])
    const gas = estimate < named ? named : estimate
    const native = findNetwork(chain)?.native ?? 'ETH'
    const coins = fromBaseUnits(gas * price, 18)
    return {
      coins,
      gas,
      text: feeText(Number(coins), native, (await coinPrices([native]))[native]),
    }
  } catch {
    return null
  }
}

/** Nobody waits long for what is only told beside an amount. */
const PRICE_TIMEOUT_MS = 3000

/** In dollars, by symbol. Without an answer there are none: the amounts say enough. */
export async function coinPrices(symbols: string[]): Promise<Record<string, number | undefined>> {
  const ids = symbols.map((symbol) => coinId(symbol))
  const wanted = [...new Set(ids)].filter((id) => id !== undefined)
  const none: CoinPrices = {}
  const prices = wanted.length
    ? await Market.prices(wanted, PRICE_TIMEOUT_MS).catch(() => none)
    : none
  return Object.fromEntries(symbols.map((symbol, at) => [symbol, prices[ids[at] ?? '']?.usd]))
}

function feeText(fee: number, symbol: string, usdPrice?: number): string {
  const coins = fee < 1 ? fee.toFixed(8).replace(/\.?0+$/, '') : fee.toFixed(6)
  const usd = fee * (usdPrice ?? 0)
  const value = usdPrice ? ` ($${usd.toFixed(usd < 0.01 ? 5 : 2)})` : ''
  return `${coins} ${dispSym(symbol)}${value}`
}
