import type { WalletAddress } from '../../api/account'
import type { WalletRecord } from '../sessionState'

export type MergeTarget = {
  wallet: WalletRecord
  /** Chains whose address the import shares with the wallet. */
  coverFamilies: string[]
  /** Chains of the wallet that stay view-only on this device. */
  otherFamilies: string[]
}

/** Letter case is a matter of taste in EVM addresses alone. */
const pkNormAddr = (family: string, address: string) =>
  family === 'EVM' ? address.toLowerCase() : address

const identity = ({ family, address }: WalletAddress) => `${family}:${pkNormAddr(family, address)}`

/** The private-key wallet that already has one of the addresses to import. */
export function findPkMergeTarget(
  selection: WalletAddress[],
  wallets: WalletRecord[],
): MergeTarget | null {
  const imported = new Set(selection.map(identity))
  for (const wallet of wallets) {
    if (wallet.scheme !== 'privatekey' || wallet.status === 'frozen') continue
    const own = wallet.addressList?.length
      ? wallet.addressList
      : Object.entries(wallet.addresses ?? {}).map(([family, address]) => ({ family, address }))
    const covered = new Set(
      own.filter((address) => imported.has(identity(address))).map(({ family }) => family),
    )
    if (covered.size === 0) continue
    const signable = new Set(wallet.signableFamilies)
    const isSignable = (family: string) =>
      covered.has(family) || signable.has(family === 'BTC_TR' ? 'BTC' : family)
    const families = new Set(own.map(({ family }) => family))
    return {
      wallet,
      coverFamilies: [...covered],
      otherFamilies: [...families].filter((family) => !isSignable(family)),
    }
  }
  return null
}
