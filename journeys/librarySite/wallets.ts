import { getWallets } from '@mysten/wallet-standard'

// Every feature has a shape of its own, and no list holds those of all chains.
// biome-ignore lint/suspicious/noExplicitAny: see above
type Features = Record<string, any>

/** Finds the wallet that can do something, and asks to see its account. */
export async function connectWallet(feature: string) {
  const wallet = getWallets()
    .get()
    .find(({ features }) => feature in features)
  if (!wallet) throw new Error(`no wallet for ${feature}`)
  const features: Features = wallet.features
  const { accounts } = await features['standard:connect'].connect()
  return { wallet, features, account: accounts[0] }
}
