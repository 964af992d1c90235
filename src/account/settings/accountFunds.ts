import type { ListedWallet } from '../../api/account'

/** An account that holds this much (US dollars) or more has to be emptied before it can go. */
export const DELETABLE_BELOW_USD = 1

type Held = Pick<ListedWallet, 'totalUsd' | 'addresses'>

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
  // Cents add up exactly.
  const cents = counted.map(({ totalUsd }) => Math.round(Number(totalUsd ?? Number.NaN) * 100))
  const sum = cents.reduce((all, one) => all + one, 0)
  return Number.isFinite(sum) ? sum / 100 : null
}
