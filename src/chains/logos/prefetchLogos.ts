import { Image } from 'expo-image'
import { CHAINS } from '../catalogue'
import { logoUrl, tokenLogo } from '../logos'

const COINS = [
  'BTC',
  'ETH',
  'BNB',
  'SOL',
  'TRX',
  'MATIC',
  'AVAX',
  'USDT',
  'USDC',
  'DAI',
  'WBTC',
  'WETH',
]

/** Warms the picture cache for the logos that nearly every wallet shows. Runs once, on loading. */
export function prefetchLogos(): void {
  const chains = CHAINS.filter(({ group }) => group === '主流' || group === 'EVM L2')
  const addresses = [
    ...chains.flatMap(({ key, logo }) => [logoUrl(key), logo]),
    ...COINS.flatMap((coin) => [logoUrl(coin), tokenLogo(coin)]),
  ].filter((address) => !!address) as string[]
  // A logo that cannot be had shows its letters.
  Promise.resolve()
    .then(() => Image.prefetch([...new Set(addresses)], 'memory-disk'))
    .catch(() => {})
}

// The first screen comes first.
setTimeout(prefetchLogos, 3000)
