/*
 * Estimates network fees for Solana, Sui and the Bitcoin-like chains from live node readings. Each
 * estimator sends its requests through tryRead, so a failed or late answer arrives as undefined
 * and a built-in figure takes over instead of an error. Live figures are added up in the chain's
 * smallest unit and divided into whole coins at the end.
 */
import { nodes } from '../../platform/settings'
import { providerUrl } from '../evmRpc'
import { askSui, fetchJson, jsonRpc } from '../fetchJson'
import { type FeeEstimate, type FeeSubject, READ_TIMEOUT_MS, tryRead } from './readings'

const BASE_LAMPORTS = 5000
/** Compute units of a transfer; priority fees are in micro-lamports per unit. */
const COMPUTE_UNITS = 200_000
const TOKEN_ACCOUNT_RENT = 2_039_280

export async function estimateSolFee(
  isNative: boolean,
  { to, contract }: FeeSubject,
): Promise<FeeEstimate> {
  const node = providerUrl('solana-mainnet') ?? nodes.solana
  const ask = <T>(method: string, params: unknown[]) =>
    tryRead(jsonRpc<T>(node, method, params, READ_TIMEOUT_MS))

  const recent = await ask<{ prioritizationFee: number }[]>('getRecentPrioritizationFees', [[]])
  const paid = (Array.isArray(recent) ? recent : [])
    .map(({ prioritizationFee }) => prioritizationFee)
    .filter((fee) => fee > 0)
    .sort((low, high) => low - high)
  // The upper middle of the sorted non-zero fees. An empty list has no entry at index 0, which
  // leaves no priority fee. A median of 10,000 adds 10,000 * 200,000 / 1e6 = 2,000 lamports, so
  // 7,000 in all.
  const median = paid[Math.floor(paid.length / 2)] ?? 0
  const lamports = BASE_LAMPORTS + Math.ceil((median * COMPUTE_UNITS) / 1e6)

  if (!isNative && to && contract) {
    const accounts = await ask<{ value?: unknown[] } | null>('getTokenAccountsByOwner', [
      to,
      { mint: contract },
      { encoding: 'jsonParsed' },
    ])
    // A failed read leaves this undefined and adds no rent. Only a real answer without accounts
    // does.
    if (accounts && !accounts.value?.length) {
      return {
        amount: (lamports + TOKEN_ACCOUNT_RENT) / 1e9,
        symbol: 'SOL',
        note: '含为收款方创建代币账户的租金(约 0.00204 SOL,首次)',
      }
    }
  }
  return { amount: lamports / 1e9, symbol: 'SOL', note: '已含网络优先费(实时)' }
}

export async function estimateSuiFee(): Promise<FeeEstimate> {
  type Answer = { epoch?: { referenceGasPrice: string } | null }
  const query = 'query getReferenceGasPrice { epoch { referenceGasPrice } }'
  const answer = await tryRead(askSui<Answer>(query, {}, READ_TIMEOUT_MS))
  const price = Number(answer?.epoch?.referenceGasPrice)
  // Written as a negation to catch NaN too, which a failed read or a missing epoch produces.
  if (!(price > 0)) return { amount: 0.003, symbol: 'SUI' }
  // A price of 1,000 gives (2,000,000 + 1,976,000) / 1e9 = 0.003976 SUI.
  return {
    amount: (price * 2000 + 1_976_000) / 1e9,
    symbol: 'SUI',
    note: '按参考 gas 价实时估算(含可退存储押金)',
  }
}

/** Size of a typical transfer in virtual bytes, and the default fee rate. */
const BITCOINS = {
  BTC: { node: nodes.bitcoin, size: 160, symbol: 'BTC', usual: 0.00002 },
  BTC_TR: { node: nodes.bitcoin, size: 110, symbol: 'BTC', usual: 0.000015 },
  LTC: { node: nodes.litecoin, size: 160, symbol: 'LTC', usual: 0.0001 },
}

/** Virtual bytes that each spent coin adds, by the start of its address. */
const COIN_SIZES = { bc1p: 58, bc1q: 68, 3: 91, 1: 148 }
/** Virtual bytes of everything but the spent coins, for the longest kind of recipient. */
const FRAME_SIZE = 54

type FeeRates = { halfHourFee?: number; hourFee?: number; fastestFee?: number } | null

export async function estimateBtcFee(
  chain: keyof typeof BITCOINS,
  { from = '' }: FeeSubject,
): Promise<FeeEstimate> {
  const { node, size, symbol, usual } = BITCOINS[chain]
  const read = <T>(path: string) =>
    tryRead(fetchJson<T>(node + path, { timeoutMs: READ_TIMEOUT_MS }))
  // Undefined for an empty address or an unlisted start. The coins are then not requested, and the
  // whole balance costs the same as a usual transfer.
  const coinSize = Object.entries(COIN_SIZES).find(([start]) => from.startsWith(start))?.[1]
  const [rates, coins] = await Promise.all([
    read<FeeRates>('/v1/fees/recommended'),
    coinSize ? read<unknown[]>(`/address/${from}/utxo`) : [],
  ])
  // Uses || so that a rate of 0 also moves on to the next one.
  const rate = rates?.halfHourFee || rates?.hourFee || rates?.fastestFee || 0
  if (!(rate > 0)) return { amount: usual, symbol, note: '按中速费率估算' }
  const count = Array.isArray(coins) ? coins.length : 0
  // Five bc1q coins take 54 + 5 * 68 = 394 bytes instead of 160. One coin would take 122, so the
  // maximum keeps this fee from falling below the usual one.
  const wholeSize = Math.max(size, FRAME_SIZE + count * (coinSize ?? 0))
  return {
    amount: (rate * size) / 1e8,
    wholeBalance: (rate * wholeSize) / 1e8,
    symbol,
    note: '按中速费率实时估算',
  }
}
