import { parseUnits } from 'viem'
import { chainRecord, chainTable } from '../../src/chains/chainTable'
import { stablecoins, type Token } from '../../src/chains/stablecoins'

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
  if (id) evmChains[key] = { id, name, coin, baseFee, tokens: stablecoins[key] ?? [] }
}

type Money = { coin: string; decimals: number; tokens: Token[] }

const DECIMALS: Record<string, number> = { BTC: 8, BTC_TR: 8, SOL: 9, TRX: 6, SUI: 9 }

/** Coin and known tokens of every local chain, in the order wallets list them. */
export const chainMoney = named<Money>({})
for (const key of ['BTC', ...Object.keys(evmChains), 'BTC_TR', 'SOL', 'TRX', 'SUI']) {
  chainMoney[key] = {
    coin: chainRecord(key)?.native ?? key,
    decimals: DECIMALS[key] ?? 18,
    tokens: stablecoins[key] ?? [],
  }
}

/** An amount of a known token, as payments name it. */
export function tokenUnits(chain: string, symbol: string, amount: string) {
  const token = chainMoney[chain]?.tokens.find((one) => one.symbol === symbol)
  if (!token) throw new Error(`No ${symbol} on ${chain}`)
  return { token: token.address, units: parseUnits(amount, token.decimals) }
}
