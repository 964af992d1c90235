import type { ListedWallet } from '../listWallets'
import type { AddressKey } from './derive'

type Address = { family: string; address: string }

/** An address to import. `used` also where nobody could find out. */
export type Chosen = Address & { used?: boolean }

type MergeTarget = {
  wallet: ListedWallet
  joining: AddressKey[]
  /** Every address of the wallet comes from the imported phrase or key. */
  isWhole: boolean
}

/** Letter case is a matter of taste in EVM addresses alone. */
const isSame = (a: Address, b: Address) =>
  a.family === b.family &&
  (a.address === b.address ||
    (a.family === 'EVM' && a.address.toLowerCase() === b.address.toLowerCase()))

const isIn = (list: Address[]) => (one: Address) => list.some((other) => isSame(one, other))

/**
 * The one rule for what may join which wallet: nothing that was chosen gets lost on the way. A wallet that
 * comes from the same phrase or key takes all of it. Another one takes a single key for the addresses that
 * it has, unless the key's others are in use; a phrase that has more becomes a wallet of its own.
 */
export function mergeTarget(
  wallets: ListedWallet[],
  { all, chosen, isPhrase }: { all: AddressKey[]; chosen: Chosen[]; isPhrase: boolean },
): MergeTarget | undefined {
  const targetIn = (wallet: ListedWallet): MergeTarget | undefined => {
    const own = wallet.addressList
    if (own.every(isIn(all))) {
      return { wallet, joining: all.filter(isIn([...own, ...chosen])), isWhole: true }
    }
    const others = chosen.filter((one) => !isIn(own)(one))
    return others.some(({ used }) => used || isPhrase)
      ? undefined
      : { wallet, joining: all.filter(isIn(own)), isWhole: false }
  }
  const sharedBy = ({ addressList }: ListedWallet) => addressList.filter(isIn(all)).length
  return wallets
    .filter((one) => one.scheme === 'privatekey' && one.status !== 'frozen' && sharedBy(one) > 0)
    .sort((a, b) => sharedBy(b) - sharedBy(a))
    .map(targetIn)
    .find((target) => target)
}
