import { cc } from '../../wallet/config/clientConfig'

const CHAIN_WORDS = new Map([
  ['BASE', 'base'],
  ['ARBITRUM', 'arbitrum'],
  ['OPTIMISM', 'optimism'],
  ['POLYGON', 'polygon'],
  ['BSC', 'bnb'],
  ['AVALANCHE', 'avalanche'],
])

/** Where a token can be bought when the app finds no route. */
export function recommendedDex(chain: string, token: string): { url: string; name: string } {
  const { jupiterSwap, sunswap, uniswapSwap } = cc().urls
  if (chain === 'SOL') return { url: `${jupiterSwap}USDC-${token}`, name: 'Jupiter' }
  if (chain === 'TRX') return { url: sunswap, name: 'SunSwap' }
  const word = CHAIN_WORDS.get(chain) ?? 'mainnet'
  return { url: `${uniswapSwap}?outputCurrency=${token}&chain=${word}`, name: 'Uniswap' }
}
