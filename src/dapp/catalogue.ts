import { Dapps, type ListedDapp } from '../api/account'
import { normHost } from '../links/siteNames'
import { webHost } from '../platform/settings'
import { DEFAULT_CLIENT_CONFIG } from '../wallet/config/defaults'

export type DappEntry = {
  id: string
  name: string
  url: string
  /** One line in Chinese, translated where it is shown. */
  slogan: string
  /** The service's own English line. */
  sloganEn: string
  category: string
  /** Chain keys; the browser starts on the first. */
  chains: string[]
  logo?: string
  /** Any value marks the entry as featured. */
  featured?: unknown
}

type BuiltIn = Omit<DappEntry, 'sloganEn' | 'logo'>

const builtIn: BuiltIn[] = [
  {
    id: 'polymarket',
    name: 'Polymarket',
    url: 'https://polymarket.com',
    category: '预测市场',
    chains: ['POLYGON'],
    slogan: '万事皆可预测',
    featured: true,
  },
  {
    id: 'hyperliquid',
    name: 'Hyperliquid',
    url: 'https://app.hyperliquid.xyz',
    category: '永续合约',
    chains: ['ARBITRUM'],
    slogan: '高速链上永续',
    featured: true,
  },
  {
    id: 'gmx',
    name: 'GMX',
    url: 'https://app.gmx.io',
    category: '永续合约',
    chains: ['ARBITRUM', 'AVALANCHE'],
    slogan: '去中心化永续',
  },
  {
    id: 'dydx',
    name: 'dYdX',
    url: 'https://dydx.trade',
    category: '永续合约',
    chains: ['ETH'],
    slogan: '订单簿永续 DEX',
  },
  {
    id: 'uniswap',
    name: 'Uniswap',
    url: 'https://app.uniswap.org',
    category: 'DEX',
    chains: ['ETH', 'BASE', 'ARBITRUM', 'POLYGON'],
    slogan: '最大去中心化交易所',
  },
  {
    id: 'pancakeswap',
    name: 'PancakeSwap',
    url: 'https://pancakeswap.finance',
    category: 'DEX',
    chains: ['BSC', 'ETH'],
    slogan: 'BNB 链头部 DEX',
  },
  {
    id: 'jupiter',
    name: 'Jupiter',
    url: 'https://jup.ag',
    category: 'DEX',
    chains: ['SOL'],
    slogan: 'Solana 聚合交易',
  },
  {
    id: 'aave',
    name: 'Aave',
    url: 'https://app.aave.com',
    category: 'DeFi',
    chains: ['ETH', 'BASE', 'ARBITRUM', 'POLYGON'],
    slogan: '借贷协议龙头',
  },
  {
    id: 'lido',
    name: 'Lido',
    url: 'https://stake.lido.fi',
    category: 'DeFi',
    chains: ['ETH'],
    slogan: 'ETH 流动性质押',
  },
  {
    id: 'curve',
    name: 'Curve',
    url: 'https://www.curve.finance',
    category: 'DeFi',
    chains: ['ETH', 'ARBITRUM', 'POLYGON'],
    slogan: '稳定币兑换',
  },
  {
    id: 'pendle',
    name: 'Pendle',
    url: 'https://app.pendle.finance',
    category: 'DeFi',
    chains: ['ETH', 'ARBITRUM'],
    slogan: '收益率交易',
  },
  {
    id: 'ethena',
    name: 'Ethena',
    url: 'https://app.ethena.fi',
    category: 'DeFi',
    chains: ['ETH'],
    slogan: '合成美元 USDe',
  },
  {
    id: 'ondo',
    name: 'Ondo Finance',
    url: 'https://ondo.finance',
    category: 'RWA',
    chains: ['ETH'],
    slogan: '链上美债 / RWA',
  },
  {
    id: 'opensea',
    name: 'OpenSea',
    url: 'https://opensea.io',
    category: 'NFT',
    chains: ['ETH', 'BASE', 'POLYGON'],
    slogan: '最大 NFT 市场',
  },
  {
    id: 'blur',
    name: 'Blur',
    url: 'https://blur.io',
    category: 'NFT',
    chains: ['ETH'],
    slogan: '专业 NFT 交易',
  },
  {
    id: 'virtuals',
    name: 'Virtuals',
    url: 'https://app.virtuals.io',
    category: 'AI',
    chains: ['BASE'],
    slogan: 'AI Agent 平台',
  },
]

/** What the app suggests until the service has answered. */
export const DAPPS: readonly DappEntry[] = builtIn.map((entry) => ({ ...entry, sloganEn: '' }))

/** The order of the sections unless the service names another. */
export const DAPP_CATEGORIES: readonly string[] = DEFAULT_CLIENT_CONFIG.dappCategories

/** The service's list, once it has given one. */
let listed: DappEntry[] | null = null
let fetchStarted = false

function entryOf(dapp: ListedDapp): DappEntry {
  const { id, name, url, slogan = '', sloganEn = '', category = '', chains, logo, featured } = dapp
  return {
    id: String(id),
    name,
    url,
    slogan,
    sloganEn,
    category: category === '交易' ? 'DEX' : category, // not shown
    chains: Array.isArray(chains) ? chains : [],
    ...(logo ? { logo } : {}),
    ...(featured ? { featured } : {}),
  }
}

/** The service's catalogue; null when it gives none, and then the app keeps what it has. */
export async function fetchDapps(): Promise<DappEntry[] | null> {
  try {
    const { list = [] } = await Dapps.list()
    const entries = list.filter(({ name, url }) => !!name && !!url).map(entryOf)
    if (!entries.length) return null
    listed = entries
    return entries
  } catch {
    return null
  }
}

/** The best catalogue at hand. The first call asks the service for its own. */
export function dappCatalog(): readonly DappEntry[] {
  if (!fetchStarted) {
    fetchStarted = true
    void fetchDapps()
  }
  return listed ?? DAPPS
}

/** Whether a page is one of a site that the app itself knows, whatever the service lists. */
export const isBuiltIn = (page: string) =>
  builtIn.some(({ url }) => parsed(url)?.origin === parsed(page)?.origin)

function parsed(url: string): URL | null {
  try {
    return new URL(url)
  } catch {
    return null
  }
}

/** The host by which people know a site, with its port; text that is no address stays as it is. */
export function dappHost(url: string): string {
  const host = parsed(url)?.host
  return host === undefined ? url : normHost(host)
}

/** What tells two pages of one site apart; empty for its first page. */
export function pathOf(url: string): string {
  const { pathname = '/', search = '', hash = '' } = parsed(url) ?? {}
  const path = pathname + search + hash
  return path === '/' ? '' : path
}

/** Where a site's icon may be found, best place first. */
export function faviconSources(url: string): string[] {
  const host = dappHost(url)
  const site = parsed(url)
  return [
    dappFavicon(url),
    // Public services that have the icon of any site.
    `https://icons.duckduckgo.com/ip3/${host}.ico`,
    `https://www.google.com/s2/favicons?domain=${host}&sz=128`,
    site && `${site.origin}/favicon.ico`,
  ].filter((source) => !!source) as string[]
}

/** A site's icon as the service knows it. */
export const dappFavicon = (url: string) =>
  `${webHost}/api/v1/logo/dapp?url=${encodeURIComponent(dappHost(url))}&img=1`

const SCHEME = /^https?:\/\//i

/** Whether typed text names a page rather than something to search for. */
export function isWebAddress(text: string): boolean {
  return SCHEME.test(text) || /^\S*\.[a-z]{2,}(\/|$)/i.test(text.trim())
}

/** The address to open for typed text that is a web address. */
export function asWebAddress(text: string): string {
  const address = text.trim()
  return SCHEME.test(address) ? address : `https://${address}`
}
