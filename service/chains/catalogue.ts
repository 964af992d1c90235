import { parseUnits } from 'viem'
import { chainTable } from '../../src/chains/chainTable'

/** Coins and tokens of the local chains, at the addresses they have on the real ones. */
export type Token = { symbol: string; address: string; decimals: number }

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

/** Most tokens count in millionths of a dollar. */
function tokens(usdt?: string, usdc?: string, decimals = 6): Token[] {
  const found: Token[] = []
  if (usdt) found.push({ symbol: 'USDT', address: usdt, decimals })
  if (usdc) found.push({ symbol: 'USDC', address: usdc, decimals })
  return found
}

const USDT_ETH = '0xdAC17F958D2ee523a2206206994597C13D831ec7'
const USDC_ETH = '0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48'
const USDT_BSC = '0x55d398326f99059fF775485246999027B3197955'
const USDC_BSC = '0x8AC76a51cc950d9822D68b83fE1Ad97B32Cd580d'
const USDT_BASE = '0xfde4C96c8593536E31F229EA8f37b2ADa2699bb2'
const USDC_BASE = '0x833589fCD6eDb6E08f4c7C32D4f71b54bdA02913'
const USDT_ARBITRUM = '0xFd086bC7CD5C481DCC9C85ebE478A1C0b69FCbb9'
const USDC_ARBITRUM = '0xaf88d065e77c8cC2239327C5EDb3A432268e5831'
const USDT_OPTIMISM = '0x94b008aA00579c1307B0EF2c499aD98a8ce58e58'
const USDC_OPTIMISM = '0x0b2C639c533813f4Aa9D7837CAf62653d097Ff85'
const USDT_POLYGON = '0xc2132D05D31c914a87C6611C10748AEb04B58e8F'
const USDC_POLYGON = '0x3c499c542cEF5E3811e1192ce70d8cC03d5c3359'
const USDT_ZKSYNC = '0x493257fD37EDB34451f62EDf8D2a0C418852bA4C'
const USDC_ZKSYNC = '0x1d17CBcF0D6D143135aE902365D2E5e2A16538D4'
const USDT_LINEA = '0xA219439258ca9da29E9Cc4cE5596924745e12B93'
const USDC_LINEA = '0x176211869cA2b568f2A7D4EE941E073a821EE1ff'
const USDT_SCROLL = '0xf55BEC9cafDbE8730f096Aa55dad6D22d44099Df'
const USDC_SCROLL = '0x06eFdBFf2a14a7c8E15944D1F4A48F9F95F663A4'
const USDT_MANTLE = '0x201EBa5CC46D216Ce6DC03F6a759e8E766e956aE'
const USDC_MANTLE = '0x09Bc4E0D864854c6aFB6eB9A9cdF58aC190D0dF9'
const USDT_OPBNB = '0x9e5AAC1Ba1a2e6aEd6b32689DFcF62A509Ca96f3'
const USDT_AVALANCHE = '0x9702230A8Ea53601f5cD2dc00fDBc13d4dF4A8c7'
const USDC_AVALANCHE = '0xB97EF9Ef8734C71904D8002F8b6Bc66Dd9c48a6E'
const USDT_FANTOM = '0x049d68029688eAbF473097a2fC38ef61633A3C7A'
const USDC_FANTOM = '0x04068DA6C83AFCFA0e13ba15A6696662335D5B75'
const USDT_CELO = '0x48065fbBE25f71C9282ddf5e1cD6D6A887483D5e'
const USDC_CELO = '0xcebA9300f2b948710d2653dD7B07f33A8B32118C'
const USDT_GNOSIS = '0x4ECaBa5870353805a9F068101A40E0f32ed605C6'
const USDC_GNOSIS = '0xDDAfbb505ad214D7b80b1f830fcCc89B60fb7A83'
const USDT_AURORA = '0x4988a896b1227218e4A686fdE5EabdcAbd91571f'
const USDC_AURORA = '0xB12BFcA5A55806AaF64E99521918A4bf0fC40802'

const evmTokens: Record<string, Token[]> = {
  ETH: tokens(USDT_ETH, USDC_ETH),
  BSC: tokens(USDT_BSC, USDC_BSC, 18),
  BASE: tokens(USDT_BASE, USDC_BASE),
  ARBITRUM: tokens(USDT_ARBITRUM, USDC_ARBITRUM),
  OPTIMISM: tokens(USDT_OPTIMISM, USDC_OPTIMISM),
  POLYGON: tokens(USDT_POLYGON, USDC_POLYGON),
  ZKSYNC: tokens(USDT_ZKSYNC, USDC_ZKSYNC),
  LINEA: tokens(USDT_LINEA, USDC_LINEA),
  SCROLL: tokens(USDT_SCROLL, USDC_SCROLL),
  MANTLE: tokens(USDT_MANTLE, USDC_MANTLE),
  OPBNB: tokens(USDT_OPBNB, undefined, 18),
  AVALANCHE: tokens(USDT_AVALANCHE, USDC_AVALANCHE),
  FANTOM: tokens(USDT_FANTOM, USDC_FANTOM),
  CELO: tokens(USDT_CELO, USDC_CELO),
  GNOSIS: tokens(USDT_GNOSIS, USDC_GNOSIS),
  AURORA: tokens(USDT_AURORA, USDC_AURORA),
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
