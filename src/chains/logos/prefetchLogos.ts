import { Image } from 'expo-image'
import { whenIdle } from '../../platform/whenIdle'
import { CHAINS } from '../catalogue'
import { logoUrl, tokenLogo } from '../logos'

const TOKENS = ['USDT', 'USDC', 'DAI', 'WBTC', 'WETH']

/**
 * Warms the picture cache for the logos that nearly every wallet shows. Runs once, on loading. They
 * come one by one: drawn all at once, they would hold up whoever scrolls.
 */
export async function prefetchLogos(): Promise<void> {
  const chains = CHAINS.filter(({ group }) => group === '主流' || group === 'EVM L2')
  const addresses = [
    ...chains.flatMap(({ key, native, logo }) => [logoUrl(key), logoUrl(native), logo]),
    ...TOKENS.flatMap((token) => [logoUrl(token), tokenLogo(token)]),
  ]
  for (const address of new Set(addresses)) {
    if (!address) continue
    await whenIdle()
    // A logo that cannot be had shows its letters.
    await Image.prefetch(address, 'memory-disk').catch(() => {})
  }
}

// The first screen comes first.
setTimeout(prefetchLogos, 3000)
