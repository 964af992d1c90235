import { Image } from 'expo-image'
import { whenIdle } from '../../platform/whenIdle'
import { getChains } from '../catalogue'
import { logoUrl, tokenLogo } from '../logos'

const TOKENS = ['USDT', 'USDC', 'DAI', 'WBTC', 'WETH']

/**
 * Loads the most common logos into the image cache. One after another, because decoding all at once would
 * make scrolling stutter.
 */
export async function prefetchLogos(): Promise<void> {
  const chains = getChains().filter(({ group }) => group === '主流' || group === 'EVM L2')
  const addresses = [
    ...chains.flatMap(({ key, native, logo }) => [logoUrl(key), logoUrl(native), logo]),
    ...TOKENS.flatMap((token) => [logoUrl(token), tokenLogo(token)]),
  ]
  for (const address of new Set(addresses)) {
    if (!address) continue
    await whenIdle()
    // Missing logos show letters instead.
    await Image.prefetch(address, 'memory-disk').catch(() => {})
  }
}

// After the first screen.
setTimeout(prefetchLogos, 3000)
