import { getWallets } from '@mysten/wallet-standard'

// Each feature has its own type, and no package exports those of all chains.
// biome-ignore lint/suspicious/noExplicitAny: see above
type Features = Record<string, any>

/** Finds a wallet with this feature, and connects to it. */
export async function connectWallet(feature: string) {
  const wallet = getWallets()
    .get()
    .find(({ features }) => feature in features)
  if (!wallet) throw new Error(`No wallet supports ${feature}`)
  const features: Features = wallet.features
  const { accounts } = await features['standard:connect'].connect()
  return { wallet, features, account: accounts[0] }
}
