import { callService } from '../service'

const COINS: Record<string, string> = {
  BTC: 'BTC',
  BTC_TR: 'BTC',
  SOL: 'SOL',
  TRX: 'TRX',
  SUI: 'SUI',
  ETH: 'ETH',
  BSC: 'BNB',
  BASE: 'ETH',
  ARBITRUM: 'ETH',
  OPTIMISM: 'ETH',
  POLYGON: 'POL',
  ZKSYNC: 'ETH',
  LINEA: 'ETH',
  SCROLL: 'ETH',
  BLAST: 'ETH',
  MANTLE: 'MNT',
  ZKEVM: 'ETH',
  MANTA: 'ETH',
  MODE: 'ETH',
  OPBNB: 'BNB',
  AVALANCHE: 'AVAX',
  FANTOM: 'FTM',
  CELO: 'CELO',
  GNOSIS: 'XDAI',
  AURORA: 'ETH',
  CONFLUX: 'CFX',
  BOTCHAIN: 'BOT',
}

/** The coin that pays a chain's fees. */
export const feeCoin = (chain: string) => COINS[chain] ?? chain

/** Whether a symbol means the chain's own coin. The service may know chains and names we do not. */
export async function isNativeCoin(chain: string, symbol: string): Promise<boolean> {
  const wanted = symbol.toUpperCase() === 'MATIC' ? 'POL' : symbol.toUpperCase()
  if (COINS[chain] === wanted) return true
  const { chains } = await callService<{ chains: { key: string; native: string }[] }>('/chains')
  return chains.some(
    ({ key, native }) => key.toUpperCase() === chain && native.toUpperCase() === wanted,
  )
}
