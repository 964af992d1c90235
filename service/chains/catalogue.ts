import { parseUnits } from 'viem'
import { chainRecord, chainTable } from '../../src/chains/chainTable'
import { stablecoins, type Token } from '../../src/chains/stablecoins'

export type { Token }

/**
 * Checks the decimals that a contract reports. Formatting an amount with millions of them would
 * crash the process.
 */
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

/**
 * Returns a copy without a prototype. Chain names come from requests, and `constructor` must not
 * match.
 */
const withoutPrototype = <Entry>(entries: Record<string, Entry>): Record<string, Entry> =>
  Object.assign(Object.create(null), entries)

export const evmChains = withoutPrototype<EvmChain>({})
for (const { key, name, chainId: id, native: coin, usualGwei = 1 } of chainTable) {
  const baseFee = BigInt(Math.round(usualGwei * 1e9))
  if (id) evmChains[key] = { id, name, coin, baseFee, tokens: stablecoins[key] ?? [] }
}

type Money = { coin: string; decimals: number; tokens: Token[] }

const DECIMALS: Record<string, number> = { BTC: 8, BTC_TR: 8, SOL: 9, TRX: 6, SUI: 9 }

/** Coin and known tokens of every local chain, in the order wallets list them. */
export const chainMoney = withoutPrototype<Money>({})
for (const key of ['BTC', ...Object.keys(evmChains), 'BTC_TR', 'SOL', 'TRX', 'SUI']) {
  chainMoney[key] = {
    coin: chainRecord(key)?.native ?? key,
    decimals: DECIMALS[key] ?? 18,
    tokens: stablecoins[key] ?? [],
  }
}

/** Returns the contract address of a known token, and an amount in its base units. */
export function tokenUnits(chain: string, symbol: string, amount: string) {
  const token = chainMoney[chain]?.tokens.find((candidate) => candidate.symbol === symbol)
  if (!token) throw new Error(`Unknown token ${symbol} on ${chain}`)
  return { token: token.address, units: parseUnits(amount, token.decimals) }
}
