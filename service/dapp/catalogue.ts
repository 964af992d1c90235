import { DAPPS } from '../../src/dapp/builtIn'

const SUGGESTED = ['uniswap', 'jupiter', 'hyperliquid', 'polymarket', 'aave', 'opensea']

/** The DApps in Discover. `site` hosts the Playground, which also works with a wallet in a browser. */
export const catalogue = (site: string) => [
  {
    id: 'playground',
    name: 'Playground',
    url: `${site}/dapps/sample`,
    category: '工具',
    chains: ['ETH', 'BSC', 'BASE'],
    slogan: '试试网站能向钱包提出的每种请求',
    sloganEn: 'Try every request a site can make',
    featured: true,
  },
  ...DAPPS.filter(({ id }) => SUGGESTED.includes(id)).map((dapp) => ({ ...dapp, featured: false })),
]
