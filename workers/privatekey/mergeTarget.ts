import type { ListedWallet } from '../listWallets'
import type { AddressKey } from './derive'

type Address = { family: string; address: string }

/** An address to import. `used` is also true if the check failed. */
export type Chosen = Address & { used?: boolean }

type MergeTarget = {
  wallet: ListedWallet
  joining: AddressKey[]
  /** Whether the phrase or key restores every address of the wallet. */
  isWhole: boolean
}

/** Only EVM addresses ignore the case. */
const isSame = (a: Address, b: Address) =>
  a.family === b.family &&
  (a.address === b.address ||
    (a.family === 'EVM' && a.address.toLowerCase() === b.address.toLowerCase()))

const isIn = (list: Address[]) => (address: Address) => list.some((other) => isSame(address, other))

/**
 * Decides to which wallet an import belongs, without losing any selected address. A wallet from the same
 * phrase or key gets all of them. Another wallet gets a private key for the addresses that it already has,
 * unless other addresses of the key are in use. A phrase with more addresses becomes a new wallet.
 */
export function mergeTarget(
  wallets: ListedWallet[],
  { all, chosen, isPhrase }: { all: AddressKey[]; chosen: Chosen[]; isPhrase: boolean },
): MergeTarget | undefined {
  const targetIn = (wallet: ListedWallet): MergeTarget | undefined => {
    const walletAddresses = wallet.addressList
    if (walletAddresses.every(isIn(all))) {
      return { wallet, joining: all.filter(isIn([...walletAddresses, ...chosen])), isWhole: true }
    }
    const others = chosen.filter((address) => !isIn(walletAddresses)(address))
    return others.some(({ used }) => used || isPhrase)
      ? undefined
      : { wallet, joining: all.filter(isIn(walletAddresses)), isWhole: false }
  }
  const sharedBy = ({ addressList }: ListedWallet) => addressList.filter(isIn(all)).length
  return wallets
    .filter(
      (candidate) =>
        candidate.scheme === 'privatekey' &&
        candidate.status !== 'frozen' &&
        sharedBy(candidate) > 0,
    )
    .sort((a, b) => sharedBy(b) - sharedBy(a))
    .map(targetIn)
    .find((target) => target)
}
