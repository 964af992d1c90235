import { type CoinPrices, Market } from '../../api/wallet'
import { coinId, dispSym } from '../../chains/catalogue'
import { fromBaseUnits } from '../../format/amounts'
import { evmRpcCall } from '../../wallet/evmRpc'
import { findNetwork } from '../../wallet/pickers/customNetworks'
import type { EvmTransaction } from './evmTransaction'

const TIMEOUT_MS = 9000

/** The maximum fee of a transaction. Null if it is unknown. */
export type TxFee = { text: string; coins: string; gas: bigint } | null

/** Returns the displayed fee as a number. */
export const coinsOf = (fee: TxFee) => (fee ? Number(fee.coins) : undefined)

/** Estimates the network fee. */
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
        // With the site's own gas limit, the transaction can be sent without an estimate.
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
      text: feeText(Number(coins), native, await priceOf(chain, native)),
    }
  } catch {
    return null
  }
}

/** Prices only accompany an amount, so don't wait long for them. */
const PRICE_TIMEOUT_MS = 3000

/** Tokens with prices. Other symbols may stand for a different coin: TON is also an older token. */
const TOKENS = ['USDT', 'USDC', 'DAI', 'WBTC', 'WETH']

/** Returns the dollar price of a native coin or a known token. Undefined if it is unavailable. */
export async function priceOf(chain: string, symbol: string): Promise<number | undefined> {
  const hasKnownPrice = [findNetwork(chain)?.native ?? chain, ...TOKENS].includes(symbol)
  const id = hasKnownPrice && coinId(symbol)
  if (!id) return undefined
  const prices: CoinPrices = await Market.prices([id], PRICE_TIMEOUT_MS).catch(() => ({}))
  return prices[id]?.usd
}

function feeText(fee: number, symbol: string, usdPrice?: number): string {
  const coins = fee < 1 ? fee.toFixed(8).replace(/\.?0+$/, '') : fee.toFixed(6)
  const usd = fee * (usdPrice ?? 0)
  const value = usdPrice ? ` ($${usd.toFixed(usd < 0.01 ? 5 : 2)})` : ''
  return `${coins} ${dispSym(symbol)}${value}`
}
