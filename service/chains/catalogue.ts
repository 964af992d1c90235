import { parseUnits } from 'viem'
import { chainTable } from '../../src/chains/chainTable'
import { evmTokens, type Token } from '../../src/chains/evmTokens'

export type { Token }

/** Contracts answer what they like; an amount with millions of decimals ends the process. */
export const isDecimals = (places: number) =>
  Number.isInteger(places) && places >= 0 && places <= 36

export type EvmChain = {
  id: number
  name: string
  coin: string
  /** The fixed base fee, in wei. */
  baseFee: bigint
  tokens: Token[]
}

/** Requests name chains: a table that is asked for them has nothing but its own entries. */
const named = <Entry>(entries: Record<string, Entry>): Record<string, Entry> =>
  Object.assign(Object.create(null), entries)

export const evmChains = named<EvmChain>({})
for (const { key, name, chainId: id, native: coin, usualGwei = 1 } of chainTable) {
  const baseFee = BigInt(Math.round(usualGwei * 1e9))
  if (id) evmChains[key] = { id, name, coin, baseFee, tokens: evmTokens[key] ?? [] }
}

export const TRON_USDT = 'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t'
const SOLANA_USDT = 'Es9vMFrzaCERmJfrF4H2FYD4KCoNkY11McCe8BenwNYB'
export const SOLANA_USDC = 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v'
export const SUI_USDC =
  '0xdba34672e30cb065b1f93e3ab55318768fd6fef66c15942c9f7cb846e2f900e7::usdc::USDC'

type Money = { coin: string; decimals: number; tokens: Token[] }

const otherChains: Record<string, Money> = {
  BTC: { coin: 'BTC', decimals: 8, tokens: [] },
  BTC_TR: { coin: 'BTC', decimals: 8, tokens: [] },
  SOL: {
    coin: 'SOL',
    decimals: 9,
    tokens: [
      { symbol: 'USDT', address: SOLANA_USDT, decimals: 6 },
      { symbol: 'USDC', address: SOLANA_USDC, decimals: 6 },
    ],
  },
  TRX: {
    coin: 'TRX',
    decimals: 6,
    tokens: [{ symbol: 'USDT', address: TRON_USDT, decimals: 6 }],
  },
  SUI: {
    coin: 'SUI',
    decimals: 9,
    tokens: [{ symbol: 'USDC', address: SUI_USDC, decimals: 6 }],
  },
}

/** Coin and known tokens of every local chain, in the order wallets list them. */
export const chainMoney = named<Money>({
  BTC: otherChains.BTC as Money,
  ...Object.fromEntries(
    Object.entries(evmChains).map(([key, { coin, tokens }]) => [
      key,
      { coin, decimals: 18, tokens },
    ]),
  ),
  ...otherChains,
})

/** An amount of a known token, as payments name it. */
export function tokenUnits(chain: string, symbol: string, amount: string) {
  const token = chainMoney[chain]?.tokens.find((one) => one.symbol === symbol)
  if (!token) throw new Error(`No ${symbol} on ${chain}`)
  return { token: token.address, units: parseUnits(amount, token.decimals) }
}
