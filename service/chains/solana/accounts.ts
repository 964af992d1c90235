/*
 * Keeps the accounts of the local Solana chain in a table and mirrors their balances into the
 * ledger. Rows are replaced or deleted in `put`, which afterwards recomputes the balances that the
 * change affects, including that of a former owner. Owner and mint of a token account are repeated
 * as columns for the lookup by holder, while its amount is decoded from the data. `raised` only
 * computes an account with more balance, so its caller has to hand the result to `put`. Creating
 * the store also adds the mints that have no row yet.
 */
import { type Address, address, type EncodedAccount, isSome, lamports } from '@solana/kit'
import {
  AccountState,
  getMintDecoder,
  getMintEncoder,
  getMintSize,
  getTokenDecoder,
  getTokenEncoder,
  getTokenSize,
  TOKEN_PROGRAM_ADDRESS,
} from '@solana-program/token'
import type { Database } from '../../db'
import { chainMoney, isDecimals } from '../catalogue'
import type { Ledger } from '../ledger'

export const SYSTEM_PROGRAM = address('11111111111111111111111111111111')
/** The minimum balance of an account of this size. */
export const rentFor = (bytes: number) => (BigInt(bytes) + 128n) * 6960n
/**
 * For 165 bytes: (165 + 128) * 6960 = 2039280 lamports.
 */
export const TOKEN_ACCOUNT_RENT = rentFor(getTokenSize())
const MINT_RENT = rentFor(getMintSize())

/**
 * Lamports are text, because a 64-bit amount can exceed what a JavaScript number holds exactly.
 * Owner and mint are null unless the account is a token account.
 */
type Row = {
  address: Address
  program: Address
  lamports: string
  data: ArrayBuffer
  owner: string | null
  mint: string | null
}

/** SOL as a token, for programs that only accept tokens. */
const WRAPPED_SOL = {
  symbol: 'WSOL',
  address: 'So11111111111111111111111111111111111111112',
  decimals: 9,
}

type TokenAccount = {
  address: Address
  owner: Address
  mint: Address
  amount: bigint
  /** Holds wrapped SOL. */
  isNative: boolean
}

export function tokenAccount(account: EncodedAccount): TokenAccount | null {
  if (account.programAddress !== TOKEN_PROGRAM_ADDRESS) return null
  // Mints belong to the same program, but have 82 bytes instead of 165. Without this check they
  // would be decoded as token accounts.
  if (account.data.length !== getTokenSize()) return null
  const { owner, mint, amount, isNative } = getTokenDecoder().decode(account.data)
  return { address: account.address, owner, mint, amount, isNative: isSome(isNative) }
}

function accountWith(
  place: string,
  programAddress: Address,
  coins: bigint,
  content: ArrayLike<number> | ArrayBuffer = [],
): EncodedAccount {
  // The space is derived from the data, so the two can't disagree. Without content, the account
  // has no data, like a plain wallet.
  const data = new Uint8Array(content)
  const space = BigInt(data.length)
  const [name, held] = [address(place), lamports(coins)]
  return { address: name, programAddress, lamports: held, data, executable: false, space }
}
const accountOf = ({ address, program, lamports, data }: Row) =>
  accountWith(address, program, BigInt(lamports), data)

/**
 * Stores the chain's accounts. The runtime loads them when it starts, and saves its changes here.
 */
export function accountStore(db: Database, ledger: Ledger) {
  db.exec(`
    create table if not exists sol_accounts (
      address text primary key, program text not null, lamports text not null, data blob not null,
      owner text, mint text
    ) without rowid;
    create index if not exists sol_accounts_owner on sol_accounts (owner, mint);
  `)
  const readOne = (place: string) =>
    db.row<Row>`select * from sol_accounts where address = ${place}`

  const tokensOf = (owner: string): TokenAccount[] =>
    db.rows<Row>`select * from sol_accounts where owner = ${owner} order by address`.flatMap(
      (row) => tokenAccount(accountOf(row)) ?? [],
    )

  /** Updates a token balance: the sum of all accounts that the owner has for the token. */
  function updateTokenBalance(owner: string, mint: string) {
    // Adds up the stored rows instead of applying a difference, so the changed row has to be
    // written first. Accounts with 3 and 4 units give 7, and a holder whose last account was
    // closed gets 0.
    const total = tokensOf(owner)
      .filter((account) => account.mint === mint)
      .reduce((sum, { amount }) => sum + amount, 0n)
    ledger.set('SOL', owner, mint, total)
  }

  function put(account: EncodedAccount) {
    // Read before the row is replaced: if the account was closed or has passed to another owner,
    // the former holder's balance must be recomputed too.
    const before = readOne(account.address)
    const token = tokenAccount(account)
    // An account without lamports doesn't exist on Solana, so its row is deleted.
    if (account.lamports > 0n) {
      const { address, programAddress, lamports, data } = account
      db.run`insert or replace into sol_accounts values (${address}, ${programAddress},
        ${String(lamports)}, ${Buffer.from(data)}, ${token?.owner ?? null}, ${token?.mint ?? null})`
    } else db.run`delete from sol_accounts where address = ${account.address}`
    if (before?.owner && before.mint) updateTokenBalance(before.owner, before.mint)
    if (token) {
      if (!ledger.token('SOL', token.mint)) learn(token.mint)
      updateTokenBalance(token.owner, token.mint)
    } else if (account.programAddress === SYSTEM_PROGRAM) {
      // Also runs for 0 lamports, so the ledger doesn't keep the old balance of an emptied wallet.
      ledger.set('SOL', account.address, '', account.lamports)
    }
  }

  /**
   * Saves a token that a user has created. It has no symbol on the chain, so it gets the start of
   * its address.
   */
  function learn(mint: Address) {
    const row = readOne(mint)
    const decimals = row ? getMintDecoder().decode(new Uint8Array(row.data)).decimals : 0
    // The creator of a mint chooses this byte freely, up to 255. A value that `isDecimals`
    // declines is stored as 0.
    const places = isDecimals(decimals) ? decimals : 0
    ledger.learnToken('SOL', { address: mint, symbol: mint.slice(0, 4), decimals: places })
  }

  ledger.learnToken('SOL', WRAPPED_SOL)
  for (const { address: mint, decimals } of [...(chainMoney.SOL?.tokens ?? []), WRAPPED_SOL]) {
    // A mint that has a row keeps it, so a restart doesn't reset it.
    if (readOne(mint)) continue
    const data = getMintEncoder().encode({
      mintAuthority: null,
      freezeAuthority: null,
      isInitialized: true,
      supply: 10n ** 16n,
      decimals,
    })
    put(accountWith(mint, TOKEN_PROGRAM_ADDRESS, MINT_RENT, data))
  }

  return {
    all: () => db.rows<Row>`select * from sol_accounts`.map(accountOf),
    tokensOf,
    put,
    /**
     * Returns the account with an increased balance: the holder's own for SOL, the one at `place`
     * for tokens.
     */
    raised(holder: string, mint: string, place: Address, units: bigint): EncodedAccount {
      // An empty mint means SOL. With 0 units this just returns the stored account, or an empty
      // one for an unknown holder.
      if (!mint) {
        const row = readOne(holder)
        const before = row ? accountOf(row) : accountWith(holder, SYSTEM_PROGRAM, 0n)
        return { ...before, lamports: lamports(before.lamports + units) }
      }
      const row = readOne(place)
      const before = row && getTokenDecoder().decode(new Uint8Array(row.data))
      // The order of the fields matters: the defaults serve a new account, `before` replaces them
      // for an existing one, and the amount comes last so that `before` can't undo the increase.
      // An account with 5 units that gets 3 ends with 8.
      const data = getTokenEncoder().encode({
        mint: address(mint),
        owner: address(holder),
        state: AccountState.Initialized,
        delegate: null,
        isNative: null,
        delegatedAmount: 0n,
        closeAuthority: null,
        ...before,
        amount: (before?.amount ?? 0n) + units,
      })
      return accountWith(place, TOKEN_PROGRAM_ADDRESS, TOKEN_ACCOUNT_RENT, data)
    },
  }
}
