import { Image } from 'expo-image'
import { whenIdle } from '../../platform/whenIdle'
import { getChains } from '../catalogue'
import { logoUrl } from '../logos'

const TOKENS = ['USDT', 'USDC', 'DAI', 'WBTC', 'WETH']

/**
 * Loads the most common logos into the image cache. One after another, because decoding all at once would
 * make scrolling stutter.
 */
export async function prefetchLogos(): Promise<void> {
  const chains = getChains().filter(({ group }) => group === '主流' || group === 'EVM L2')
  // Only the first choice of each logo: the others show only if it is missing.
  const addresses = [
    ...chains.map(({ key, native }) => logoUrl(key) ?? logoUrl(native)),
    ...TOKENS.map(logoUrl),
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
