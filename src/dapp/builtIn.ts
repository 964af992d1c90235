export type DappEntry = {
  id: string
  name: string
  url: string
  /** A short description in Chinese, translated when displayed. */
  slogan: string
  /** The English description of the service. */
  sloganEn: string
  category: string
  /** Chain keys. The browser opens with the first one. */
  chains: string[]
  logo?: string
  /** Any value marks the entry as featured. */
  featured?: unknown
}

/** Name, host, category, chains and description. The first two are featured. */
const BUILT_IN = [
  ['Polymarket', 'polymarket.com', '预测市场', 'POLYGON', '万事皆可预测'],
  ['Hyperliquid', 'app.hyperliquid.xyz', '永续合约', 'ARBITRUM', '高速链上永续'],
  ['GMX', 'app.gmx.io', '永续合约', 'ARBITRUM AVALANCHE', '去中心化永续'],
  ['dYdX', 'dydx.trade', '永续合约', 'ETH', '订单簿永续 DEX'],
  ['Uniswap', 'app.uniswap.org', 'DEX', 'ETH BASE ARBITRUM POLYGON', '最大去中心化交易所'],
  ['PancakeSwap', 'pancakeswap.finance', 'DEX', 'BSC ETH', 'BNB 链头部 DEX'],
  ['Jupiter', 'jup.ag', 'DEX', 'SOL', 'Solana 聚合交易'],
  ['Aave', 'app.aave.com', 'DeFi', 'ETH BASE ARBITRUM POLYGON', '借贷协议龙头'],
  ['Lido', 'stake.lido.fi', 'DeFi', 'ETH', 'ETH 流动性质押'],
  ['Curve', 'www.curve.finance', 'DeFi', 'ETH ARBITRUM POLYGON', '稳定币兑换'],
  ['Pendle', 'app.pendle.finance', 'DeFi', 'ETH ARBITRUM', '收益率交易'],
  ['Ethena', 'app.ethena.fi', 'DeFi', 'ETH', '合成美元 USDe'],
  ['Ondo Finance', 'ondo.finance', 'RWA', 'ETH', '链上美债 / RWA'],
  ['OpenSea', 'opensea.io', 'NFT', 'ETH BASE POLYGON', '最大 NFT 市场'],
  ['Blur', 'blur.io', 'NFT', 'ETH', '专业 NFT 交易'],
  ['Virtuals', 'app.virtuals.io', 'AI', 'BASE', 'AI Agent 平台'],
] as const

/** Shown until the service's list has loaded. */
export const DAPPS: readonly DappEntry[] = BUILT_IN.map(
  ([name, site, category, chains, slogan], index) => ({
    id: name.replace(/ .*/, '').toLowerCase(),
    name,
    url: `https://${site}`,
    slogan,
    sloganEn: '',
    category,
    chains: chains.split(' '),
    featured: index < 2,
  }),
)
