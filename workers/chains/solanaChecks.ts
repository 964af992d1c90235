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
  type AccountChange,
  INVALID_RESPONSE,
  optionalAddress,
  type ReadSolana,
  readDecimals,
  type SolanaOutcome,
  simulateSolana,
  tokenAccount,
  unitsIn,
  WRAPPED_SOL,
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
const unitsOf = (amounts: AssetAmount[], mint: string) =>
  amounts
    .filter(({ token = WRAPPED_SOL }) => token === mint)
    .reduce((total, { units }) => total + BigInt(units), 0n)

/**
 * Returns how much of a token the wallet may lose. A negative amount is the least that it has to
 * gain.
 */
export const netOf = ({ pays, gets = [] }: Terms, mint: string) =>
  unitsOf(pays, mint) - unitsOf(gets, mint)

/**
 * Appends instructions that make the transaction fail unless each account of the wallet ends as in the
 * simulation. On chain, a program could otherwise take anything that the wallet's signature allows.
 * `tolerance` is the accepted difference for each token.
 */
export async function withChecks(
  node: string,
  decoded: ReadSolana,
  wallet: Address,
  { touched }: SolanaOutcome,
  tolerance: (mint: string) => bigint,
): Promise<string> {
  const ownAccounts = touched
    .filter(({ address, after }) => address === wallet || tokenAccount(after)?.owner === wallet)
    .toSorted((account, other) => Number(absoluteChange(other) - absoluteChange(account)))
  const mintOf = ({ after }: AccountChange) => tokenAccount(after)?.mint ?? WRAPPED_SOL
  /**
   * Only the account with the largest change may get less. Otherwise a site could use the tolerance
   * several times by splitting a purchase.
   */
  function minBalance(balance: bigint, account: AccountChange) {
    const mint = mintOf(account)
    const hasTolerance =
      absoluteChange(account) && ownAccounts.find((other) => mintOf(other) === mint) === account
    return notNegative(balance - (hasTolerance ? notNegative(tolerance(mint)) : 0n))
  }
  const owner = createNoopSigner(wallet)
  const decimals = await readDecimals(node, ownAccounts.map(mintOf))
  const checks = ownAccounts.flatMap((account) =>
    tokenChecks(account, owner, {
      amount: minBalance(unitsIn(account.after), account),
      decimals: decimals.get(mintOf(account)) ?? 0,
    }),
  )
  const { message, fee } = withUnits(decoded.message, CHECK_UNITS * (checks.length + 1))
  const coins = ownAccounts.find((account) => account.address === wallet)
  const amount = coins ? minBalance(BigInt(coins.after?.lamports ?? 0) - fee, coins) : 0n
  // A transfer from the wallet fails if another program owns it or if it contains data. The
  // exception is a transfer of 0 in the first case.
  if (!amount)
    checks.push(getAssignInstruction({ account: owner, programAddress: address(SYSTEM_PROGRAM) }))
  checks.push(getTransferSolInstruction({ source: owner, destination: wallet, amount }))
  const checkedMessage = appendTransactionMessageInstructions(checks, message)
  const transaction = compileTransaction(
    checkedMessage.version === 0
      ? compressTransactionMessageUsingAddressLookupTables(checkedMessage, decoded.tables)
      : checkedMessage,
  )
  if (!isTransactionWithinSizeLimit(transaction)) throw new Error(TOO_LONG)
  return getBase64EncodedWireTransaction(transaction)
}

/** Appends checks that enforce the terms. */
export async function withChecksFor(
  terms: Terms,
  node: string,
  decoded: ReadSolana,
  wallet: string,
  outcome: SolanaOutcome,
): Promise<string> {
  // Only prices may change between the simulation and the chain.
  const tolerance = (mint: string) => netOf(terms, mint) - (outcome.lost.get(mint) ?? 0n)
  const transaction = await withChecks(node, decoded, address(wallet), outcome, tolerance)
  await simulateSolana(node, transaction, wallet) // fails here instead of on chain, where it would cost a fee
  return transaction
}

/** Returns the change of an account's balance without its sign. */
function absoluteChange({ before, after }: AccountChange): bigint {
  const change = unitsIn(after) - unitsIn(before)
  return change < 0n ? -change : change
}

/**
 * Checks that a token account still belongs to the wallet, has no new delegate, and holds at least the
 * minimum.
 */
function tokenChecks(
  { address: account, after }: AccountChange,
  owner: TransactionSigner,
  minimum: { amount: bigint; decimals: number },
): Instruction[] {
  const state = tokenAccount(after)
  if (!after || state?.owner !== owner.address) return []
  const config = { programAddress: after.owner as Address }
  const source = address(account)
  const delegate = optionalAddress(state.delegate)
  const transfer = { source, mint: state.mint, destination: source, authority: owner, ...minimum }
  const closing = {
    owned: source,
    owner,
    authorityType: AuthorityType.CloseAccount,
    newAuthority: null,
  }
  const isClosedByOwner = (optionalAddress(state.closeAuthority) ?? owner.address) === owner.address
  return [
    // This has to come first, because only the owner can do it. A delegate could make the transfer,
    // too.
    delegate
      ? getApproveInstruction({ source, delegate, owner, amount: state.delegatedAmount }, config)
      : getRevokeInstruction({ source, owner }, config),
    ...(isClosedByOwner ? [getSetAuthorityInstruction(closing, config)] : []),
    getTransferCheckedInstruction(transfer, config),
  ]
}

const notNegative = (units: bigint) => (units > 0n ? units : 0n)

/** Raises the compute limit, and returns the additional fee in lamports. */
function withUnits(message: ReadSolana['message'], extraUnits: number) {
  const price = message.version === 1 ? 0n : (getTransactionMessageComputeUnitPrice(message) ?? 0n)
  const defaultLimit = price ? UNITS_PER_INSTRUCTION * message.instructions.length : undefined
  const units = getTransactionMessageComputeUnitLimit(message) ?? defaultLimit
  // Without a priority fee, each instruction has its own default limit.
  if (units === undefined) return { message, fee: 0n }
  const limit = Math.min(units + extraUnits, MAX_UNITS)
  const fee = (BigInt(limit - units) * price) / 1_000_000n + 1n
  if (fee > MAX_FEE) throw new Error(INVALID_RESPONSE)
  return { message: setTransactionMessageComputeUnitLimit(limit, message), fee }
}
