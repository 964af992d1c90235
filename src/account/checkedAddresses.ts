import { addressOn } from '../chains/addressOn'
import type { WalletRecord } from './sessionState'

type Checked = Partial<
  Pick<WalletRecord, 'hasLocalShare' | 'keyAddresses' | 'addresses' | 'addressList'>
>

/**
 * The addresses that may be offered for receiving. The service lists them, and could list somebody
 * else's: when keys of the wallet are here, only what these open counts.
 */
export function checkedAddresses(wallet: Checked): Pick<Checked, 'addresses' | 'addressList'> {
  const { hasLocalShare, keyAddresses = [], addresses = {}, addressList } = wallet
  if (!hasLocalShare) return { addresses, addressList }
  const opened = Object.entries(addresses).filter(([, address]) => keyAddresses.includes(address))
  return {
    addresses: Object.fromEntries(opened),
    addressList: addressList?.filter(({ address }) => keyAddresses.includes(address)),
  }
}

/** No key here opens it, so only the service says that it belongs to the wallet. */
export const isUnchecked = ({ hasLocalShare, keyAddresses = [] }: Checked, address: string) =>
  !hasLocalShare || !keyAddresses.includes(address)

/**
 * For reading off, with a note beside what `isUnchecked`: a wallet of single keys may have the others on
 * another phone. A threshold wallet has one key for all.
 */
export const shownAddresses = (wallet: Checked & Pick<WalletRecord, 'scheme'>) =>
  wallet.scheme === 'privatekey' ? wallet : checkedAddresses(wallet)

/**
 * Where money for the wallet may go, as from a swap or a withdrawal. Empty without a safe address, so
 * also while nobody has looked yet whether keys are here.
 */
export const receivingAddress = (wallet: Checked | null | undefined, chain: string): string =>
  wallet?.hasLocalShare === undefined ? '' : addressOn(checkedAddresses(wallet), chain)

/**
 * The same for where nothing is signed and no warning stands. Whoever stole a session can add a wallet of
 * their own, which may be the first that a phone shows.
 */
export const ownAddress = (wallet: Checked | null | undefined, chain: string): string =>
  wallet?.hasLocalShare ? receivingAddress(wallet, chain) : ''
