import type { ListedWallet } from '../../api/account'

/** Accounts with this much money (in US dollars) or more can't be deleted. */
export const DELETABLE_BELOW_USD = 1

type WalletFunds = Pick<ListedWallet, 'totalUsd' | 'addresses' | 'usdByAddress'>

const addressesOf = ({ addresses = {} }: WalletFunds) => Object.values(addresses)

/** Returns whether another wallet contains all addresses of this one, so that money isn't counted twice. */
function isInAnother(wallet: WalletFunds, index: number, wallets: WalletFunds[]): boolean {
  const addresses = addressesOf(wallet)
  return wallets.some((other, position) => {
    const otherAddresses = new Set(addressesOf(other))
    const isSame = otherAddresses.size === new Set(addresses).size
    return (
      position !== index &&
      addresses.length > 0 &&
      addresses.every((address) => otherAddresses.has(address)) &&
      (!isSame || position < index)
    )
  })
}

/** Returns the total of all wallets, or null if one is unknown. */
export function accountFunds(wallets: WalletFunds[]): number | null {
  const counted = wallets.filter((wallet, index) => !isInAnother(wallet, index, wallets))
  const seen = new Set<string>()
  // Adds cents to avoid rounding errors.
  const cents = counted.map(({ totalUsd, usdByAddress = {} }) => {
    const otherAddresses = Object.entries(usdByAddress)
    const twice = otherAddresses.reduce(
      (usd, [address, addresses]) => usd + (seen.has(address) ? addresses : 0),
      0,
    )
    for (const [address] of otherAddresses) seen.add(address)
    return Math.round((Number(totalUsd ?? Number.NaN) - twice) * 100)
  })
  const sum = cents.reduce((all, address) => all + address, 0)
  return Number.isFinite(sum) ? sum / 100 : null
}
