import { logoRepository, webHost } from '../platform/settings'
import { type ChainFamily, chainRecord, chainTable, FAMILIES } from './chainTable'
import { tokenNetOf } from './tokenKeys'

export type ChainInfo = {
  /** Upper case and unique, such as "ETH" or "BTC_TR". */
  key: string
  name: string
  /** The letter that is shown instead of a missing logo. */
  short: string
  color: string
  /** Symbol of the native coin. */
  native: string
  logo: string
  family: ChainFamily
  /** Chinese label of the group in the network picker. */
  group: string
  cgId?: string
  defaultTokens?: string[]
  chainId?: number
  rpcUrl?: string
  /** Set for networks that the user added. They are not in this catalogue. */
  custom?: boolean
  explorerUrl?: string
}

export function repositoryLogo(folder: string, contract?: string): string {
  const path = contract ? `assets/${contract}` : 'info'
  return `${logoRepository}/blockchains/${folder}/${path}/logo.png`
}

const BUILT_IN: readonly ChainInfo[] = chainTable.map((record) => ({
  ...record,
  short: record.short ?? record.name.charAt(0).toUpperCase(),
  logo: record.logo.startsWith('/') ? webHost + record.logo : repositoryLogo(record.logo),
}))

/** Maps symbols and chain keys to the coin's ID in market data, which is also the name of its logo. */
export const CG_ID: Readonly<Record<string, string>> = {
  BTC: 'bitcoin',
  ETH: 'ethereum',
  BNB: 'binancecoin',
  SOL: 'solana',
  TRX: 'tron',
  MATIC: 'polygon-ecosystem-token',
  POL: 'polygon-ecosystem-token',
  AVAX: 'avalanche-2',
  FTM: 'fantom',
  CELO: 'celo',
  XDAI: 'xdai',
  ATOM: 'cosmos',
  OSMO: 'osmosis',
  TIA: 'celestia',
  DYDX: 'dydx-chain',
  INJ: 'injective-protocol',
  XRP: 'ripple',
  LTC: 'litecoin',
  DOGE: 'dogecoin',
  TON: 'the-open-network',
  SUI: 'sui',
  APT: 'aptos',
  NEAR: 'near',
  MNT: 'mantle',
  CFX: 'conflux-token',
  BOT: 'botchain',
  DOT: 'polkadot',
  KSM: 'kusama',
  XLM: 'stellar',
  ALGO: 'algorand',
  EGLD: 'elrond-erd-2',
  CSPR: 'casper-network',
  USDT: 'tether',
  USDC: 'usd-coin',
  DAI: 'dai',
  WBTC: 'wrapped-bitcoin',
  WETH: 'weth',
  CONFLUX: 'conflux-token',
  BOTCHAIN: 'botchain',
  BSC: 'binancecoin',
  BASE: 'base',
  ARBITRUM: 'arbitrum',
  OPTIMISM: 'optimism',
  POLYGON: 'polygon-ecosystem-token',
  ZKSYNC: 'zksync',
  LINEA: 'linea',
  SCROLL: 'scroll',
  BLAST: 'blast',
  AVALANCHE: 'avalanche-2',
  FANTOM: 'fantom',
  GNOSIS: 'xdai',
  COSMOS: 'cosmos',
  CELESTIA: 'celestia',
  AURORA: 'aurora',
}

let current: readonly ChainInfo[] = BUILT_IN
let byKey = new Map<string, ChainInfo>()

const officialCoinIds = new Map<string, string>()
const officialTokens = new Map<string, string[]>()

const listeners = new Set<() => void>()

/** Calls the listener when the list changes. Returns a function that unsubscribes. */
export function onChains(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** The list changes when the official one arrives, so components use `useChains`. */
export const getChains = (): readonly ChainInfo[] => current

function updateCatalogue(chains: readonly ChainInfo[]) {
  current = chains
  byKey = new Map(chains.map((chain) => [chain.key, chain]))
  for (const listener of [...listeners]) listener()
}
updateCatalogue(BUILT_IN)

/** Case-insensitive. */
export function getChain(key?: string | null): ChainInfo | undefined {
  return key ? byKey.get(key.toUpperCase()) : undefined
}

const keys = new Map(chainTable.map(({ key }) => [tokenNetOf(key), key]))

/** Finds a chain by any of the names that external services use. */
export const chainOfNetwork = (network = ''): ChainInfo | undefined =>
  getChain(keys.get(tokenNetOf(network)) ?? network)

export const networkName = (network?: string): string | undefined =>
  chainOfNetwork(network)?.name ?? network?.toUpperCase()

export function isEvmChain(key?: string | null): boolean {
  return getChain(key)?.family === 'EVM'
}

type OfficialChain = Partial<ChainInfo> & Pick<ChainInfo, 'key' | 'name' | 'native' | 'family'>

const isText = (value: unknown): value is string => typeof value === 'string' && value !== ''

function isOfficialChain(entry: unknown): entry is OfficialChain {
  if (!entry || typeof entry !== 'object') return false
  const { key, name, native, family } = entry as Record<string, unknown>
  return isText(key) && isText(name) && isText(native) && FAMILIES.some((known) => known === family)
}

/**
 * Merges the service's chain list into the built-in one. Each merge starts with the built-in list, so chains
 * that the service removed disappear.
 */
export function applyOfficialChains(entries: unknown): void {
  if (!Array.isArray(entries) || entries.length === 0) return
  const merged = new Map(BUILT_IN.map((chain) => [chain.key, chain]))
  for (const entry of entries) {
    if (!isOfficialChain(entry)) continue
    const key = entry.key.toUpperCase()
    const defaults = { short: entry.name.charAt(0).toUpperCase(), color: '#666666', logo: '' }
    const builtIn = chainRecord(key)
    // A changed name could make users give away a valuable coin as a cheap one.
    const { name, native, family } = builtIn ?? entry
    const isTaken = chainTable.some(({ chainId }) => chainId && chainId === entry.chainId)
    // Signatures are valid for a chain ID, so a new chain can't take the ID of a built-in one.
    const newId = isTaken ? undefined : (entry.chainId ?? merged.get(key)?.chainId)
    const chainId = builtIn ? builtIn.chainId : newId
    const identity = { key, name, native, family, chainId }
    merged.set(key, { ...defaults, group: '', ...merged.get(key), ...entry, ...identity })
    if (isText(entry.cgId)) {
      officialCoinIds.set(key, entry.cgId)
      officialCoinIds.set(entry.native.toUpperCase(), entry.cgId)
    }
    if (Array.isArray(entry.defaultTokens) && entry.defaultTokens.length > 0) {
      officialTokens.set(key, entry.defaultTokens)
    }
  }
  updateCatalogue([...merged.values()])
}

/** Returns the coin's ID in market data. Built-in IDs take precedence over official ones. */
export function coinId(symbolOrKey?: string | null): string | undefined {
  const name = symbolOrKey?.toUpperCase() ?? ''
  return (Object.hasOwn(CG_ID, name) ? CG_ID[name] : undefined) ?? officialCoinIds.get(name)
}

/** Returns the symbols that are offered on a chain even if the wallet has none of them. */
export function defaultTokens(key: string): string[] {
  const chain = getChain(key)
  if (!chain) return []
  const official = officialTokens.get(chain.key)
  if (official) return official
  if (key === 'CONFLUX') return ['CFX']
  if (key === 'BOTCHAIN') return ['BOT', 'USDT']
  if (chain.family === 'EVM') return [chain.native, 'USDT', 'USDC']
  if (key === 'TRX') return ['TRX', 'USDT']
  if (key === 'SOL') return ['SOL', 'USDT', 'USDC']
  return [chain.native]
}

/** Invisible characters. Some change the text direction and make "CDSU" look like "USDC". */
const UNSEEN = /[\p{Cf}\u115f\u1160\u2800\u3164\uffa0]/gu
const MAX_SYMBOL_LENGTH = 24

/**
 * Returns the symbol to display. Polygon's coin was renamed, but data still contains the old symbol. Symbols
 * are shortened because anybody can create a token with a long one, which would hide other content.
 */
export function dispSym(symbol?: string | null): string {
  const visible = (symbol ?? '').replace(UNSEEN, '').replace(/\s+/g, ' ').trim()
  const letters = Array.from(visible)
  if (letters.length > MAX_SYMBOL_LENGTH) return `${letters.slice(0, MAX_SYMBOL_LENGTH).join('')}…`
  return visible.toUpperCase() === 'MATIC' ? 'POL' : visible
}

const COLORS = [
  '#f7931a',
  '#627eea',
  '#f3ba2f',
  '#9945ff',
  '#ee2c25',
  '#26a17b',
  '#2775ca',
  '#8247e5',
  '#e84142',
] as const

/** Returns the same color for the same text. */
export function pickColor(text?: string | null): string {
  let hash = 0
  for (const character of text || '?') {
    hash = (Math.imul(hash, 31) + character.charCodeAt(0)) >>> 0
  }
  return COLORS[hash % COLORS.length] ?? COLORS[0]
}
