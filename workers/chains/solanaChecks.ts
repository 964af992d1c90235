import {
  type Address,
  address,
  appendTransactionMessageInstructions,
  compileTransaction,
  compressTransactionMessageUsingAddressLookupTables,
  createNoopSigner,
  getBase64EncodedWireTransaction,
  getTransactionMessageComputeUnitLimit,
  getTransactionMessageComputeUnitPrice,
  type Instruction,
  isTransactionWithinSizeLimit,
  setTransactionMessageComputeUnitLimit,
  type TransactionSigner,
} from '@solana/kit'
import { getAssignInstruction, getTransferSolInstruction } from '@solana-program/system'
import {
  AuthorityType,
  getApproveInstruction,
  getRevokeInstruction,
  getSetAuthorityInstruction,
  getTransferCheckedInstruction,
} from '@solana-program/token'
import type { AssetAmount } from './assets'
import { SYSTEM_PROGRAM } from './solanaPrograms'
import {
  optionalAddress,
  type ReadSolana,
  readDecimals,
  type SolanaOutcome,
  simulateSolana,
  type Touched,
  tokenAccount,
  unitsIn,
  WRAPPED_SOL,
  WRONG_ANSWER,
} from './solanaSimulation'
import type { Terms } from './terms'

/** More computing than a closing check ever needs, and the most that a transaction may ask for. */
const CHECK_UNITS = 10_000
const MAX_UNITS = 1_400_000
const UNITS_PER_INSTRUCTION = 200_000
/** In lamports: the checks are worth no more, and nobody is asked about what they cost. */
const MAX_FEE = 1_000_000n

const TOO_LONG = '这条兑换路线太长,放不下安全检查,没有签名。请换一个代币,或分两步兑换。'

/** Without a mint it is the coin itself, and the wrapped coin counts like it. */
const unitsOf = (sums: AssetAmount[], mint: string) =>
  sums
    .filter(({ token = WRAPPED_SOL }) => token === mint)
    .reduce((total, { units }) => total + BigInt(units), 0n)

/** How much of a token the wallet may lose by these terms; below zero where it has to get some. */
export const netOf = ({ pays, gets = [] }: Terms, mint: string) =>
  unitsOf(pays, mint) - unitsOf(gets, mint)

/**
 * The same transaction with instructions behind it that fail, and everything with them, unless each
 * account of the wallet ends as in the trial: a program can tell that from the chain, and there take
 * whatever the wallet's signature lets it. `room` is how much less of a token still counts as the same.
 */
export async function withChecks(
  node: string,
  built: ReadSolana,
  wallet: Address,
  { touched }: SolanaOutcome,
  room: (mint: string) => bigint,
): Promise<string> {
  const own = touched
    .filter(({ address, after }) => address === wallet || tokenAccount(after)?.owner === wallet)
    .toSorted((one, other) => Number(movedIn(other) - movedIn(one)))
  const mintOf = ({ after }: Touched) => tokenAccount(after)?.mint ?? WRAPPED_SOL
  /** A site could have a purchase arrive in many accounts: only the one that gets the most may get less. */
  function least(now: bigint, account: Touched) {
    const mint = mintOf(account)
    const mayVary = movedIn(account) && own.find((one) => mintOf(one) === mint) === account
    return atLeast(now - (mayVary ? atLeast(room(mint)) : 0n))
  }
  const owner = createNoopSigner(wallet)
  const decimals = await readDecimals(node, own.map(mintOf))
  const checks = own.flatMap((account) =>
    tokenChecks(account, owner, {
      amount: least(unitsIn(account.after), account),
      decimals: decimals.get(mintOf(account)) ?? 0,
    }),
  )
  const { message, fee } = withUnits(built.message, CHECK_UNITS * (checks.length + 1))
  const coins = own.find((one) => one.address === wallet)
  const amount = coins ? least(BigInt(coins.after?.lamports ?? 0) - fee, coins) : 0n
  // Another program's account, or one with data in it, pays nothing; only the first could still pay zero.
  if (!amount)
    checks.push(getAssignInstruction({ account: owner, programAddress: address(SYSTEM_PROGRAM) }))
  checks.push(getTransferSolInstruction({ source: owner, destination: wallet, amount }))
  const whole = appendTransactionMessageInstructions(checks, message)
  const transaction = compileTransaction(
    whole.version === 0
      ? compressTransactionMessageUsingAddressLookupTables(whole, built.tables)
      : whole,
  )
  if (!isTransactionWithinSizeLimit(transaction)) throw new Error(TOO_LONG)
  return getBase64EncodedWireTransaction(transaction)
}

/** The same transaction, held to what its owner agreed to. */
export async function withChecksFor(
  terms: Terms,
  node: string,
  built: ReadSolana,
  wallet: string,
  outcome: SolanaOutcome,
): Promise<string> {
  // Only prices move between the trial and the chain.
  const room = (mint: string) => netOf(terms, mint) - (outcome.lost.get(mint) ?? 0n)
  const held = await withChecks(node, built, address(wallet), outcome, room)
  await simulateSolana(node, held, wallet) // one that cannot keep to it would only cost its fee
  return held
}

/** How much of its token, or of the coin, comes to an account or leaves it. */
function movedIn({ before, after }: Touched): bigint {
  const moved = unitsIn(after) - unitsIn(before)
  return moved < 0n ? -moved : moved
}

/** That an account for tokens is still the wallet's, obeys nobody new, and holds the `least` that it must. */
function tokenChecks(
  { address: place, after }: Touched,
  owner: TransactionSigner,
  least: { amount: bigint; decimals: number },
): Instruction[] {
  const now = tokenAccount(after)
  if (!after || now?.owner !== owner.address) return []
  const config = { programAddress: after.owner as Address }
  const source = address(place)
  const delegate = optionalAddress(now.delegate)
  const rest = { source, mint: now.mint, destination: source, authority: owner, ...least }
  const closing = {
    owned: source,
    owner,
    authorityType: AuthorityType.CloseAccount,
    newAuthority: null,
  }
  const isClosedByOwner = (optionalAddress(now.closeAuthority) ?? owner.address) === owner.address
  return [
    // This comes first, for only the owner can do it: whoever may spend the tokens can pay them, too.
    delegate
      ? getApproveInstruction({ source, delegate, owner, amount: now.delegatedAmount }, config)
      : getRevokeInstruction({ source, owner }, config),
    ...(isClosedByOwner ? [getSetAuthorityInstruction(closing, config)] : []),
    getTransferCheckedInstruction(rest, config),
  ]
}

const atLeast = (units: bigint) => (units > 0n ? units : 0n)

/** With more computing, and what that adds to the fee in lamports. */
function withUnits(message: ReadSolana['message'], more: number) {
  const price = message.version === 1 ? 0n : (getTransactionMessageComputeUnitPrice(message) ?? 0n)
  const usual = price ? UNITS_PER_INSTRUCTION * message.instructions.length : undefined
  const units = getTransactionMessageComputeUnitLimit(message) ?? usual
  // Where nobody bids by the unit, each instruction brings its own.
  if (units === undefined) return { message, fee: 0n }
  const limit = Math.min(units + more, MAX_UNITS)
  const fee = (BigInt(limit - units) * price) / 1_000_000n + 1n
  if (fee > MAX_FEE) throw new Error(WRONG_ANSWER)
  return { message: setTransactionMessageComputeUnitLimit(limit, message), fee }
}
