/*
 * Builds the wallet's built-in configuration, the base on which `mergeConfig` lays the service's
 * valid values. Reserves, gas prices and explorer links come from the chain table through
 * `byChain`, while limits, lists and links to other sites are written out here. The object is made
 * once, when the module loads. `mergeConfig` copies only its top level, so nested objects such as
 * `earn` or `urls` can be shared between this object and a merged result, and a change made in
 * place would reach both. The validators read `RISK_FLAGS` and the names in `urls` while they
 * load, so this module must not import them.
 */
import { byChain } from '../../chains/chainTable'
import { explorerOf, onramperKey, webHost } from '../../platform/settings'
import { EVM_PUBLIC_RPC } from '../evmRpc'
import { KNOWN_SPENDERS } from './knownSpenders'

/** Limits above which a signature needs a tick. */
export const RISK_FLAGS = [
  'unlimited',
  'coversSupply',
  'unknownSpender',
  'nftAll',
  'longExpiry',
  'chainMismatch',
  'noVerifyingContract',
  'multiToken',
] as const

/**
 * The union comes from the array, so a flag is added in one place. The same array feeds the rule
 * for `ackRequired` in the validators and its default, which is every flag but `unknownSpender`: 7
 * of the 8. A new flag therefore asks for a tick at once, and the service can't take that back,
 * because `mergeConfig` joins the built-in flags with those it receives.
 */
export type RiskFlag = (typeof RISK_FLAGS)[number]

/**
 * `min` is a decimal amount of `symbol`, as in 0.00001 BTC, not a count of the smallest unit. The
 * built-in rows use `dust` and `reserve`, but the service may send `activation` as well, so code
 * that branches on `reason` has to handle all three. The rule for `minSend` lists the reasons
 * separately, and a new one has to be added there too, or the service's whole table is refused.
 */
export type MinSend = { min: number; symbol: string; reason: 'dust' | 'activation' | 'reserve' }

/**
 * Splits at each single space, so 'USDC USDT' gives two entries. The lists must stay on one line
 * with one space between symbols: a double space would add an empty entry, and a line break would
 * stay inside a symbol.
 */
const words = (text: string) => text.split(' ')

/** Settings that the service can tune without a new release. */
export const DEFAULT_CLIENT_CONFIG = {
  /** Display name by EVM address in lower case. */
  knownSpenders: KNOWN_SPENDERS,
  trustedHosts: [new URL(webHost).hostname],
  approvalRules: {
    unlimitedMinPow2: 128,
    longExpiryDays: 30,
    // Most contracts are unknown to the app.
    ackRequired: RISK_FLAGS.filter((flag) => flag !== 'unknownSpender') as RiskFlag[],
  },
  /** Function name by 4-byte selector. */
  selectorNames: {
    '0xa9059cbb': 'transfer',
    '0x095ea7b3': 'approve',
    '0xa0712d68': 'mint',
    '0x2e1a7d4d': 'withdraw',
    '0xd0e30db0': 'deposit',
    '0xac9650d8': 'multicall',
    '0x38ed1739': 'swapExactTokensForTokens',
    '0x7ff36ab5': 'swapExactETHForTokens',
    '0x18cbafe5': 'swapExactTokensForETH',
    '0x5c11d795': 'swapExactTokensForTokens',
    '0x791ac947': 'swapExactTokensForETH',
    '0xfb3bdb41': 'swapETHForExactTokens',
    '0x04e45aaf': 'exactInputSingle',
    '0xb858183f': 'exactInput',
    '0xc04b8d59': 'exactInput',
    '0x3593564c': 'execute',
    '0x12aa3caf': 'swap',
    '0xa22cb465': 'setApprovalForAll',
  } as Record<string, string>,
  /** Calls whose first argument is a token amount. */
  amountFirstSelectors: [
    '0xb6b55f25',
    '0xa694fc3a',
    '0xa0712d68',
    '0x2e1a7d4d',
    '0x6e553f65',
    '0x94bf804d',
    '0xb460af94',
    '0x852a12e3',
  ],
  dappCategories: [
    '全部',
    'DEX',
    'DAO',
    '预测市场',
    '永续合约',
    'DeFi',
    'RWA',
    'NFT',
    'AI',
    '工具',
  ],
  evmRpc: EVM_PUBLIC_RPC,
  earn: {
    aaveChains: ['ETH', 'BASE', 'BSC'],
    vaultsChains: ['ETH', 'BASE', 'BSC'],
    stables: words(
      'USDC USDT DAI USDE SUSDE USDS SUSDS SDAI PYUSD GHO LUSD FRAX CRVUSD TUSD USDBC FDUSD',
    ),
    protoDomain: {
      aave: 'aave.com',
      aerodrome: 'aerodrome.finance',
      balancer: 'balancer.fi',
      beefy: 'beefy.com',
      compound: 'compound.finance',
      convex: 'convexfinance.com',
      curve: 'curve.finance',
      ethena: 'ethena.fi',
      etherfi: 'ether.fi',
      euler: 'euler.finance',
      fluid: 'fluid.io',
      frax: 'frax.com',
      gearbox: 'gearbox.fi',
      harvest: 'harvest.finance',
      instadapp: 'instadapp.io',
      lido: 'lido.fi',
      lista: 'lista.org',
      maker: 'makerdao.com',
      maple: 'maple.finance',
      moonwell: 'moonwell.fi',
      morpho: 'morpho.org',
      notional: 'notional.finance',
      pancakeswap: 'pancakeswap.finance',
      pendle: 'pendle.finance',
      rocketpool: 'rocketpool.net',
      seamless: 'seamlessprotocol.com',
      sky: 'sky.money',
      spark: 'spark.fi',
      sushi: 'sushi.com',
      uniswap: 'uniswap.org',
      venus: 'venus.io',
      yearn: 'yearn.fi',
    } as Record<string, string>,
  },
  airdropJoint: { codes: ['joint1', 'joint2'], pool: 1000 as number | null },
  gasPack: {
    rechargeChains: ['BSC', 'ETH', 'BASE', 'SOL', 'TRX'],
    amountPresets: [10, 50, 100],
  },
  swap: {
    slippagesBps: [10, 50, 100, 300],
    defaultSlippageBps: 100,
    /** Native balance that has to remain for a swap's gas. */
    gasMin: { ...byChain('swapReserve'), HOOD: 0.0003 } as Record<string, number>, // HOOD is only official
    /** Held back when a cross-chain swap spends the native coin. */
    crossNativeReserve: byChain('bridgeReserve'),
  },
  hongbao: { maxAmount: 500, maxSlots: 200, ttlHours: [1, 6, 24, 72, 168] },
  socialRedpacket: { maxCountDm: 10, maxCountGroup: 200 },
  perp: { defaultLeverage: 5, maxLeverageFallback: 20 },
  /** Default gas price in gwei if no node answers. */
  feeGwei: byChain('usualGwei'),
  minSend: {
    BTC: { min: 0.00001, symbol: 'BTC', reason: 'dust', nativeOnly: false },
    BTC_TR: { min: 0.00001, symbol: 'BTC', reason: 'dust', nativeOnly: false },
    LTC: { min: 0.0001, symbol: 'LTC', reason: 'dust', nativeOnly: false },
    DOGE: { min: 1, symbol: 'DOGE', reason: 'dust', nativeOnly: false },
    XRP: { min: 1, symbol: 'XRP', reason: 'reserve', nativeOnly: true },
  } as Record<string, MinSend & { nativeOnly: boolean }>,
  urls: {
    onramperKey,
    onramperBase: 'https://buy.onramper.com/',
    aiSite: `${webHost}/ai/`,
    browserHome: 'https://app.uniswap.org/',
    hyperliquidTrade: 'https://app.hyperliquid.xyz/trade/',
    jupiterSwap: 'https://jup.ag/swap/',
    sunswap: 'https://sun.io/#/swap',
    uniswapSwap: 'https://app.uniswap.org/swap',
    intro: `${webHost}/intro/`,
    privacy: `${webHost}/privacy`,
    terms: `${webHost}/terms`,
  },
  /** Transaction page by chain key; the hash is appended. */
  explorers: Object.fromEntries(
    Object.entries(byChain('explorer')).map(([key, address]) => [key, explorerOf(key, address)]),
  ),
  stablecoins: words(
    'USDT USDC FDUSD DAI BUSD TUSD USDD USDE USDS PYUSD RLUSD USD1 USDT0 USDP GUSD LUSD FRAX CUSD USDBC',
  ),
}

/**
 * Taken from the object itself, so the casts above matter: without them `pool` would not accept
 * null, and tables such as `selectorNames` would accept only the keys written here. `VALID` is
 * mapped over this type, so a new top-level key doesn't compile until it has a rule. Nested fields
 * are not tied to their rules in this way, and theirs are added by hand.
 */
export type ClientConfig = typeof DEFAULT_CLIENT_CONFIG
