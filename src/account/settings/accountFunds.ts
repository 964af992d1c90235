import type { ListedWallet } from '../../api/account'

/** An account that holds this much (US dollars) or more has to be emptied before it can go. */
export const DELETABLE_BELOW_USD = 1

type Held = Pick<ListedWallet, 'totalUsd' | 'addresses' | 'usdByAddress'>

const addressesOf = ({ addresses = {} }: Held) => Object.values(addresses)

/** Whether another wallet has all its addresses: the same money counts once. */
function isInAnother(wallet: Held, index: number, wallets: Held[]): boolean {
  const own = addressesOf(wallet)
  return wallets.some((other, position) => {
    const held = new Set(addressesOf(other))
    const isSame = held.size === new Set(own).size
    return (
      position !== index &&
      own.length > 0 &&
      own.every((one) => held.has(one)) &&
      (!isSame || position < index)
    )
  })
}

/** What the wallets hold together; null when that of one is not known. */
export function accountFunds(wallets: Held[]): number | null {
  const counted = wallets.filter((wallet, index) => !isInAnother(wallet, index, wallets))
  const seen = new Set<string>()
  // Cents add up exactly.
  const cents = counted.map(({ totalUsd, usdByAddress = {} }) => {
    const held = Object.entries(usdByAddress)
    const twice = held.reduce((usd, [address, own]) => usd + (seen.has(address) ? own : 0), 0)
    for (const [address] of held) seen.add(address)
    return Math.round((Number(totalUsd ?? Number.NaN) - twice) * 100)
  })
  const sum = cents.reduce((all, one) => all + one, 0)
  return Number.isFinite(sum) ? sum / 100 : null
}
