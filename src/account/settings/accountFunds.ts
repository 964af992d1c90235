import type { WalletRecord } from '../session'

/** An account that holds this much (US dollars) or more has to be emptied before it can go. */
export const DELETABLE_BELOW_USD = 1

type Held = Pick<WalletRecord, 'id' | 'totalUsd'>

/** What the account holds: the active wallet's fresh total and what the others were last worth. */
export function accountFunds(wallets: Held[], activeId: number | undefined, activeUsd: number) {
  return wallets
    .filter(({ id }) => id !== activeId)
    .reduce((sum, { totalUsd = 0 }) => sum + totalUsd, activeUsd)
}
