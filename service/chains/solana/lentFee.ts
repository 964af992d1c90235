import { type EncodedAccount, lamports } from '@solana/kit'
import { TOKEN_ACCOUNT_RENT, tokenAccount } from './accounts'

/** No wallet on this chain holds less, unless it holds nothing. */
const WALLET_RENT = 890_880n

/** What lies with a payer while a transaction runs: a wallet of nothing could pay no fee. */
export const withLent = (lent: bigint) => lent + WALLET_RENT

/**
 * What is lent for fees lies with the payer while a transaction runs. Here it goes out again: all that
 * the fee left, and also what opened accounts for tokens, which whoever closes one of them would get.
 * Answers the accounts after `after`, and what was used; nothing, if lent money went elsewhere.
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
    return { ...account, lamports: lamports(1n) } // with none it would be gone
  })
  const raised = after.find(({ address }) => address === payer)
  const own = (raised?.lamports ?? 0n) - withLent(left)
  if (own < 0n || (own > 0n && own < WALLET_RENT)) return null
  const accounts = opened.map((account) =>
    account.address === payer ? { ...account, lamports: lamports(own) } : account,
  )
  return { accounts, used: lent - left }
}
