import { cc } from '../../wallet/config/clientConfig'

/** Where the exchange writes a chain's name in another way. */
const CHAIN_WORDS = new Map([
  ['ETH', 'mainnet'],
  ['BSC', 'bnb'],
])

/** Where a token can be bought when the app finds no route. */
export function recommendedDex(chain: string, token: string): { url: string; name: string } {
  const { jupiterSwap, sunswap, uniswapSwap } = cc().urls
  if (chain === 'SOL') return { url: `${jupiterSwap}USDC-${token}`, name: 'Jupiter' }
  if (chain === 'TRX') return { url: sunswap, name: 'SunSwap' }
  const word = CHAIN_WORDS.get(chain) ?? chain.toLowerCase()
  return { url: `${uniswapSwap}?outputCurrency=${token}&chain=${word}`, name: 'Uniswap' }
}
