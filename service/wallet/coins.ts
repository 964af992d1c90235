/** A coin of the local market. Entries without a price are chains that use another chain's coin. */
export type Coin = {
  id: string
  symbol: string
  name: string
  color: string
  /** Average price in US dollars. */
  usd?: number
  steady?: boolean
}

type Row = [id: string, symbol: string, name: string, color: string, usd?: number]

const rows: Row[] = [
  ['bitcoin', 'BTC', 'Bitcoin', '#f7931a', 95_000],
  ['ethereum', 'ETH', 'Ethereum', '#627eea', 3_300],
  ['binancecoin', 'BNB', 'BNB', '#f3ba2f', 680],
  ['solana', 'SOL', 'Solana', '#9945ff', 185],
  ['tron', 'TRX', 'TRON', '#ee2c25', 0.25],
  ['ripple', 'XRP', 'XRP', '#23292f', 2.3],
  ['dogecoin', 'DOGE', 'Dogecoin', '#c2a633', 0.32],
  ['litecoin', 'LTC', 'Litecoin', '#345d9d', 105],
  ['polygon-ecosystem-token', 'POL', 'Polygon', '#8247e5', 0.45],
  ['avalanche-2', 'AVAX', 'Avalanche', '#e84142', 36],
  ['sui', 'SUI', 'Sui', '#4ca3ff', 4.1],
  ['the-open-network', 'TON', 'Toncoin', '#0098ea', 5.2],
  ['aptos', 'APT', 'Aptos', '#17b0a8', 8.9],
  ['near', 'NEAR', 'NEAR', '#5f8afa', 5],
  ['polkadot', 'DOT', 'Polkadot', '#e6007a', 6.8],
  ['stellar', 'XLM', 'Stellar', '#08b5e5', 0.4],
  ['cosmos', 'ATOM', 'Cosmos Hub', '#2e3148', 6.2],
  ['injective-protocol', 'INJ', 'Injective', '#00a3d9', 21],
  ['fantom', 'FTM', 'Fantom', '#1969ff', 0.7],
  ['celo', 'CELO', 'Celo', '#35b06f', 0.62],
  ['mantle', 'MNT', 'Mantle', '#02a8b0', 1.1],
  ['conflux-token', 'CFX', 'Conflux', '#17b0a8', 0.15],
  ['botchain', 'BOT', 'BOT Chain', '#1fb892', 0.8],
  ['mec', 'MEC', 'MetaEarth', '#2bb673', 0.06],
  ['osmosis', 'OSMO', 'Osmosis', '#7b2bd6', 0.45],
  ['celestia', 'TIA', 'Celestia', '#7b2bf9', 4.8],
  ['dydx-chain', 'DYDX', 'dYdX', '#6966ff', 1.4],
  ['kusama', 'KSM', 'Kusama', '#1c1c1c', 30],
  ['algorand', 'ALGO', 'Algorand', '#1c1c1c', 0.35],
  ['elrond-erd-2', 'EGLD', 'MultiversX', '#1b46c2', 33],
  ['casper-network', 'CSPR', 'Casper', '#e6313b', 0.012],
  ['wrapped-bitcoin', 'WBTC', 'Wrapped Bitcoin', '#f09242', 94_950],
  ['weth', 'WETH', 'Wrapped Ether', '#5b6fd6', 3_300],
  ['chainlink', 'LINK', 'Chainlink', '#2a5ada', 22],
  ['uniswap', 'UNI', 'Uniswap', '#e0267d', 13],
  ['aave', 'AAVE', 'Aave', '#8f7ce0', 310],
  ['pancakeswap-token', 'CAKE', 'PancakeSwap', '#1fc7d4', 2.4],
  ['curve-dao-token', 'CRV', 'Curve', '#3466aa', 0.9],
  ['lido-dao', 'LDO', 'Lido', '#f0907a', 1.8],
  ['gmx', 'GMX', 'GMX', '#2d42fc', 27],
  ['shiba-inu', 'SHIB', 'Shiba Inu', '#e2741a', 0.000021],
  ['pepe', 'PEPE', 'Pepe', '#3d8130', 0.000018],
  ['aerodrome-finance', 'AERO', 'Aerodrome', '#0433ff', 1.3],
  ['arbitrum', 'ARB', 'Arbitrum', '#28a0f0', 0.75],
  ['optimism', 'OP', 'Optimism', '#ff0420', 1.8],
  ['zksync', 'ZK', 'zkSync', '#4e529a', 0.19],
  ['scroll', 'SCR', 'Scroll', '#d9a35c', 0.9],
  ['blast', 'BLAST', 'Blast', '#cfa000', 0.01],
  ['aurora', 'AURORA', 'Aurora', '#5cb83f', 0.14],
  ['manta', 'MANTA', 'Manta', '#2563eb', 0.9],
  ['mode', 'MODE', 'Mode', '#9db000', 0.02],
  ['base', 'BASE', 'Base', '#0052ff'],
  ['linea', 'LINEA', 'Linea', '#2fa6c9'],
  ['polygonzkevm', 'ZKEVM', 'Polygon zkEVM', '#8247e5'],
]

const stablecoinRows: Row[] = [
  ['tether', 'USDT', 'Tether USD', '#26a17b', 1],
  ['usd-coin', 'USDC', 'USD Coin', '#2775ca', 1],
  ['dai', 'DAI', 'Dai', '#f5ac37', 1],
  ['xdai', 'XDAI', 'xDai', '#3e6957', 1],
  ['binance-usd', 'BUSD', 'Binance USD', '#d9a400', 1],
  ['first-digital-usd', 'FDUSD', 'First Digital USD', '#1fa37a', 1],
]

const toCoin = ([id, symbol, name, color, usd]: Row): Coin => ({ id, symbol, name, color, usd })

export const coins: readonly Coin[] = [
  ...rows.map(toCoin),
  ...stablecoinRows.map((row) => ({ ...toCoin(row), steady: true })),
]

const byId = new Map(coins.map((coin) => [coin.id, coin]))
const bySymbol = new Map(coins.map((coin) => [coin.symbol, coin]))

export const coinById = (id: string) => byId.get(id)

/** The chain uses the former symbol of Polygon's coin. */
export function coinBySymbol(symbol: string) {
  const name = symbol.toUpperCase()
  return bySymbol.get(name === 'MATIC' ? 'POL' : name)
}
