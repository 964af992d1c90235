import { type EncodedAccount, lamports } from '@solana/kit'
import { TOKEN_ACCOUNT_RENT, tokenAccount } from './accounts'

/** The minimum balance of a wallet that isn't empty. */
const WALLET_RENT = 890_880n

/**
 * Returns what a payer gets for the duration of a transaction: its fee credit, and the minimum
 * balance without which an empty wallet can't pay fees.
 */
export const withLent = (lent: bigint) => lent + WALLET_RENT

/**
 * Removes the fee credit that a payer got for the duration of a transaction: the unspent part, and
 * the rent of new token accounts, which would go to whoever closes them. Returns the accounts after
 * the transaction and the used credit, or null if the transaction transferred credit.
 */
export function withoutLent(
  lent: bigint,
  { payer, fee }: { payer: string; fee: bigint },
  after: EncodedAccount[],
  isNew: (account: EncodedAccount) => boolean,
): { accounts: EncodedAccount[]; used: bigint } | null {
  if (!lent) return { accounts: after, used: 0n }
  let left = lent > fee ? lent - fee : 0n
  const opened = after.map((account) => {
    const token = tokenAccount(account)
    const isLent = token && !token.isNative && account.lamports === TOKEN_ACCOUNT_RENT
    if (!isLent || left < TOKEN_ACCOUNT_RENT || !isNew(account)) return account
    left -= TOKEN_ACCOUNT_RENT
    return { ...account, lamports: lamports(1n) } // an account without any is deleted
  })
  const raised = after.find(({ address }) => address === payer)
  const own = (raised?.lamports ?? 0n) - withLent(left)
  if (own < 0n || (own > 0n && own < WALLET_RENT)) return null
  const accounts = opened.map((account) =>
    account.address === payer ? { ...account, lamports: lamports(own) } : account,
  )
  return { accounts, used: lent - left }
}
