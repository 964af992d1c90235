import { addressOn } from '../chains/addressOn'
import type { WalletRecord } from './sessionState'

type Checked = Partial<
  Pick<WalletRecord, 'hasLocalShare' | 'keyAddresses' | 'addresses' | 'addressList'>
>

/**
 * Returns the addresses to offer for receiving. A manipulated service could list foreign addresses, so if the
 * wallet's keys are on this device, only their addresses count.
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

/**
 * Whether only the service confirms that the address belongs to the wallet, because its key isn't on this
 * device.
 */
export const isUnchecked = ({ hasLocalShare, keyAddresses = [] }: Checked, address: string) =>
  !hasLocalShare || !keyAddresses.includes(address)

/**
 * Addresses for the receive screen, which warns about `isUnchecked`. The other keys of a private-key wallet
 * can be on another phone. A threshold wallet has a single key for all addresses.
 */
export const shownAddresses = (wallet: Checked & Pick<WalletRecord, 'scheme'>) =>
  wallet.scheme === 'privatekey' ? wallet : checkedAddresses(wallet)

/**
 * The address for incoming money of the wallet, such as from a swap or a withdrawal. Empty if none is safe,
 * or if the keys haven't been checked yet.
 */
export const receivingAddress = (wallet: Checked | null | undefined, chain: string): string =>
  wallet?.hasLocalShare === undefined ? '' : addressOn(checkedAddresses(wallet), chain)

/**
 * Stricter variant for places without a signature or a warning. A thief with a stolen session can add a
 * wallet, which may be the first one that the phone shows.
 */
export const ownAddress = (wallet: Checked | null | undefined, chain: string): string =>
  wallet?.hasLocalShare ? receivingAddress(wallet, chain) : ''
