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

/** Compute units that an appended check needs at most, and the limit for a transaction. */
const CHECK_UNITS = 10_000
const MAX_UNITS = 1_400_000
const UNITS_PER_INSTRUCTION = 200_000
/** In lamports. The checks may cost this much without a question to the user. */
const MAX_FEE = 1_000_000n

const TOO_LONG = '这条兑换路线太长,放不下安全检查,没有签名。请换一个代币,或分两步兑换。'

/** Without a token, the amount is in SOL. Wrapped SOL counts as SOL. */
const unitsOf = (sums: AssetAmount[], mint: string) =>
  sums
    .filter(({ token = WRAPPED_SOL }) => token === mint)
    .reduce((total, { units }) => total + BigInt(units), 0n)

/**
 * Returns how much of a token the wallet may lose. A negative amount is the least that it has to
 * gain.
 */
export const netOf = ({ pays, gets = [] }: Terms, mint: string) =>
  unitsOf(pays, mint) - unitsOf(gets, mint)

/**
 * Appends instructions that make the transaction fail unless each account of the wallet ends as in
 * the simulation. On chain, a program could otherwise take anything that the wallet's signature
 * allows. `room` is the accepted difference for each token.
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
  /**
   * Only the account with the largest change may get less. Otherwise a site could use the tolerance
   * several times by splitting a purchase.
   */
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
  // A transfer from the wallet fails if another program owns it or if it contains data. The
  // exception is a transfer of 0 in the first case.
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

/** Appends checks that enforce the terms. */
export async function withChecksFor(
  terms: Terms,
  node: string,
  built: ReadSolana,
  wallet: string,
  outcome: SolanaOutcome,
): Promise<string> {
  // Only prices may change between the simulation and the chain.
  const room = (mint: string) => netOf(terms, mint) - (outcome.lost.get(mint) ?? 0n)
  const held = await withChecks(node, built, address(wallet), outcome, room)
  await simulateSolana(node, held, wallet) // fails here instead of on chain, where it would cost a fee
  return held
}

/** Returns the change of an account's balance without its sign. */
function movedIn({ before, after }: Touched): bigint {
  const moved = unitsIn(after) - unitsIn(before)
  return moved < 0n ? -moved : moved
}

/**
 * Checks that a token account still belongs to the wallet, has no new delegate, and holds at least
 * `least`.
 */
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
    // This has to come first, because only the owner can do it. A delegate could make the transfer,
    // too.
    delegate
      ? getApproveInstruction({ source, delegate, owner, amount: now.delegatedAmount }, config)
      : getRevokeInstruction({ source, owner }, config),
    ...(isClosedByOwner ? [getSetAuthorityInstruction(closing, config)] : []),
    getTransferCheckedInstruction(rest, config),
  ]
}

const atLeast = (units: bigint) => (units > 0n ? units : 0n)

/** Raises the compute limit, and returns the additional fee in lamports. */
function withUnits(message: ReadSolana['message'], more: number) {
  const price = message.version === 1 ? 0n : (getTransactionMessageComputeUnitPrice(message) ?? 0n)
  const usual = price ? UNITS_PER_INSTRUCTION * message.instructions.length : undefined
  const units = getTransactionMessageComputeUnitLimit(message) ?? usual
  // Without a priority fee, each instruction has its own default limit.
  if (units === undefined) return { message, fee: 0n }
  const limit = Math.min(units + more, MAX_UNITS)
  const fee = (BigInt(limit - units) * price) / 1_000_000n + 1n
  if (fee > MAX_FEE) throw new Error(WRONG_ANSWER)
  return { message: setTransactionMessageComputeUnitLimit(limit, message), fee }
}
