import { bytesToHex } from '@noble/hashes/utils.js'
import { base58, base64 } from '@scure/base'
import {
  type Address,
  type AddressesByLookupTableAddress,
  address,
  decompileTransactionMessage,
  getCompiledTransactionMessageDecoder,
  getTransactionDecoder,
  type Instruction,
  isWritableRole,
} from '@solana/kit'
import { SystemInstruction } from '@solana-program/system'
import { getTokenDecoder, getTokenSize, type Token } from '@solana-program/token'
import { solanaFee } from '../../src/chains/solanaFee'
import { wait } from '../../src/platform/durations'
import { isConfirmed, solanaStatus } from './arrived'
import type { Approval } from './assets'
import { askSolana } from './node'
import { GIVES_OBJECTS, GIVES_TOKENS, GIVES_WALLET } from './simulationResult'
import { isKnownProgram, STAKE_PROGRAM, SYSTEM_PROGRAM, TOKEN_PROGRAMS } from './solanaPrograms'

/** Counts as SOL, because it can be unwrapped at any time. */
export const WRAPPED_SOL = 'So11111111111111111111111111111111111111112'

/** Offset of the addresses in a lookup table. */
const TABLE_HEAD = 56

/** An account as returned by a node, or null if there is none. */
type AccountState = {
  lamports: number
  owner: string
  data: [string, 'base64']
} | null
export type AccountChange = { address: string; before: AccountState; after: AccountState }

export const bytesOf = (account: AccountState) => base64.decode(account?.data[0] ?? '')

export function tokenAccount(account: AccountState): Token | null {
  if (!account?.lamports || !TOKEN_PROGRAMS.includes(account.owner)) return null
  const bytes = bytesOf(account)
  // The newer token program stores the account type behind the common part: 2 means a token
  // account.
  const isAccount = bytes.length === getTokenSize() || bytes[getTokenSize()] === 2
  return isAccount ? getTokenDecoder().decode(bytes.slice(0, getTokenSize())) : null
}

/** In bytes. Accounts of all programs name their owner within this part. */
const MAX_OWNER_OFFSET = 200
/**
 * Returns how often an account's data contain the wallet's address. An NFT still names its creator
 * after it has changed hands.
 */
const countMentions = (account: AccountState, wallet: string, length = MAX_OWNER_OFFSET) =>
  bytesToHex(bytesOf(account).slice(0, length)).split(bytesToHex(base58.decode(wallet))).length - 1

/**
 * Whether a transaction could change what the wallet keeps in an unknown program, or what it may
 * spend for others.
 */
export const changesDeposits = (wallet: string, touched: AccountChange[]) =>
  touched.some(
    ({ address, before }) =>
      address !== wallet &&
      before &&
      tokenAccount(before)?.owner !== wallet &&
      !isKnownProgram(before.owner) &&
      countMentions(before, wallet, Infinity) > 0,
  )

type Option = Token['delegate']
export const optionalAddress = (option: Option | undefined) =>
  option?.__option === 'Some' ? option.value : undefined

export const tokenOrNative = (mint: string) => (mint === WRAPPED_SOL ? undefined : mint)

/** Returns new delegates and close authorities of a token account. */
function newApprovals(before: Token | null, after: Token): Approval[] {
  const token = tokenOrNative(after.mint)
  const spender = optionalAddress(after.delegate)
  const closer = optionalAddress(after.closeAuthority)
  const spendsMore =
    spender !== optionalAddress(before?.delegate) ||
    after.delegatedAmount > (before?.delegatedAmount ?? 0n)
  return [
    ...(spender && spendsMore ? [{ token, spender, units: String(after.delegatedAmount) }] : []),
    ...(closer && closer !== optionalAddress(before?.closeAuthority)
      ? [{ token, spender: closer, tokenId: 'control', units: '1' }]
      : []),
  ]
}

export const GIVES_ACCOUNT = '你的代币账户会交给别人控制'
export const USES_STAKE = '会动用你质押的 SOL'

export type SolanaOutcome = {
  touched: AccountChange[]
  /** Losses of the wallet by mint, in base units. Gains are negative. */
  lost: Map<string, bigint>
  /** Others whose balance grows. */
  recipients: Set<string>
  approvals: Approval[]
  /** Warnings beyond a payment, as Chinese source texts. */
  risks: Set<string>
}

/** In lamports. More than the minimum balance of a token account. */
const MAX_RENT = 10_000_000n

/**
 * Returns the lamports of a wallet's account. In a token account only the minimum balance counts,
 * because the token's issuer could freeze the rest.
 */
function lamportsIn(account: AccountState, token: Token | null): bigint {
  const coins = BigInt(account?.lamports ?? 0)
  return token && token.mint !== WRAPPED_SOL && coins > MAX_RENT ? MAX_RENT : coins
}

/** Derives gains, losses, approvals and risks from the changed accounts. */
function outcomeOf(wallet: string, touched: AccountChange[]): SolanaOutcome {
  const lost: SolanaOutcome['lost'] = new Map()
  const lose = (mint: string, units: bigint) => lost.set(mint, (lost.get(mint) ?? 0n) + units)
  const recipients: SolanaOutcome['recipients'] = new Set()
  const risks: SolanaOutcome['risks'] = new Set()
  const approvals: Approval[] = []

  for (const { address, before, after } of touched) {
    const [old, now] = [tokenAccount(before), tokenAccount(after)]
    const wasOwn = old?.owner === wallet
    const isOwn = now?.owner === wallet
    if (address === wallet) {
      if (after?.lamports && after.owner !== SYSTEM_PROGRAM) {
        risks.add(GIVES_WALLET)
        approvals.push({ spender: after.owner, tokenId: 'control', units: '1' })
      }
      // An account with data can't send SOL any more, but the data can name somebody else who may
      // withdraw it.
      if (bytesOf(after).length > bytesOf(before).length) risks.add(GIVES_WALLET)
    } else if (before?.owner === STAKE_PROGRAM) {
      const staker = base58.encode(bytesOf(before).slice(12, 44))
      const withdrawer = base58.encode(bytesOf(before).slice(44, 76))
      if ([staker, withdrawer].includes(wallet)) risks.add(USES_STAKE)
      continue
    } else if (!wasOwn && !isOwn) {
      const gainsTokens = now && now.amount > (old?.amount ?? 0n)
      const gainsCoins = after?.owner === SYSTEM_PROGRAM && after.lamports > (before?.lamports ?? 0)
      if (gainsTokens || gainsCoins) recipients.add(now?.owner ?? address)
      // Newer NFTs, mints and programs are accounts without a token balance.
      const isNamedLess = countMentions(after, wallet) < countMentions(before, wallet)
      if (!old && after?.lamports && isNamedLess) risks.add(GIVES_OBJECTS)
      continue
    }
    // The new owner of an account gets everything that it receives later.
    if (wasOwn && !isOwn && after?.lamports) {
      risks.add(GIVES_ACCOUNT)
      if (now) recipients.add(now.owner)
    }
    for (const approval of now && isOwn ? newApprovals(wasOwn ? old : null, now) : []) {
      approvals.push(approval)
      risks.add(approval.tokenId ? GIVES_ACCOUNT : GIVES_TOKENS)
    }

    // Wrapped SOL consists of lamports, and closing a token account refunds its minimum balance.
    const isWallet = address === wallet
    const lamportsBefore = isWallet || wasOwn ? lamportsIn(before, old) : 0n
    lose(WRAPPED_SOL, lamportsBefore - (isWallet || isOwn ? lamportsIn(after, now) : 0n))
    if (old && wasOwn && old.mint !== WRAPPED_SOL) lose(old.mint, old.amount)
    if (now && isOwn && now.mint !== WRAPPED_SOL) lose(now.mint, -now.amount)
  }
  return { lost, recipients, approvals, risks, touched }
}

export const INVALID_RESPONSE = '服务的答复有误,没有签名'

const READ = { encoding: 'base64', commitment: 'confirmed' }

const readAccounts = async (node: string, addresses: string[]) =>
  addresses.length
    ? await askSolana<AccountState[]>(node, 'getMultipleAccounts', addresses, READ)
    : []

/** Returns the token balance, or the lamports of other accounts. */
export const unitsIn = (account: AccountState) =>
  tokenAccount(account)?.amount ?? BigInt(account?.lamports ?? 0)

/** Decodes a transaction. The addresses from lookup tables come from the node. */
export async function readSolana(node: string, wire: string) {
  const { messageBytes, signatures } = getTransactionDecoder().decode(base64.decode(wire))
  const compiled = getCompiledTransactionMessageDecoder().decode(messageBytes)
  const lookups = ('addressTableLookups' in compiled && compiled.addressTableLookups) || []
  const names = lookups.map(({ lookupTableAddress }) => lookupTableAddress)
  const accounts = await readAccounts(node, names)
  const tables: AddressesByLookupTableAddress = Object.fromEntries(
    names.map((name, index) => [name, addressesIn(accounts[index] ?? null)]),
  )
  try {
    const config = { addressesByLookupTableAddress: tables }
    const message = decompileTransactionMessage(compiled, config)
    return { message, tables, signatures, fee: solanaFee(compiled) }
  } catch {
    throw new UnreadableError('交易数据无法识别')
  }
}
export type ReadSolana = Awaited<ReturnType<typeof readSolana>>

/**
 * Whether a transaction never expires, because it starts by advancing a durable nonce. The library
 * only recognizes the standard form of that instruction, but the chain accepts surplus bytes.
 */
export function isLasting({ instructions: [first] }: { instructions: readonly Instruction[] }) {
  const [kind] = first?.data ?? []
  return first?.programAddress === SYSTEM_PROGRAM && kind === SystemInstruction.AdvanceNonceAccount
}

function addressesIn(table: AccountState): Address[] {
  const bytes = bytesOf(table)
  const count = Math.floor(Math.max(0, bytes.length - TABLE_HEAD) / 32)
  return Array.from({ length: count }, (_, index) => {
    const start = TABLE_HEAD + 32 * index
    return address(base58.encode(bytes.slice(start, start + 32)))
  })
}

export class FailsError extends Error {}
/** Thrown if a transaction uses addresses that its lookup tables don't contain. */
class UnreadableError extends Error {}

/** Simulates a transaction and returns its writable accounts. Others can't lose anything. */
async function runSimulation(
  node: string,
  wire: string,
  { message }: ReadSolana,
): Promise<AccountChange[]> {
  const instructions: readonly Instruction[] = message.instructions
  const accounts = instructions.flatMap(({ accounts = [] }) => accounts)
  const writable = accounts.filter(({ role }) => isWritableRole(role)).map(({ address }) => address)
  const addresses = [...new Set([message.feePayer.address, ...writable])]
  const before = await readAccounts(node, addresses)
  type Outcome = { err: unknown; accounts?: AccountState[] | null }
  const options = { ...READ, sigVerify: false, accounts: { encoding: 'base64', addresses } }
  const value = await askSolana<Outcome>(node, 'simulateTransaction', wire, options)
  if (value.err) throw new FailsError('这笔交易预计会失败,不会有任何效果')
  const after = value.accounts
  if (before.length !== addresses.length || after?.length !== addresses.length)
    throw new Error(INVALID_RESPONSE)
  return addresses.map((address, index) => ({
    address,
    before: before[index] ?? null,
    after: after[index] ?? null,
  }))
}

const SECOND_NODE_TIMEOUT_MS = 2000
/** Long enough for a node that is one block behind. */
const SECOND_NODE_RETRY_MS = 600

const accountsIn = ({ message }: ReadSolana) => {
  const instructions: readonly Instruction[] = message.instructions
  return instructions.flatMap(({ accounts = [] }) => accounts.map(({ address }) => address)).join()
}

/**
 * Whether a second node finds other accounts in a transaction, a higher balance, or an account
 * whose link to the wallet the first node hides. The appended checks can't protect what a node
 * hides. If the second node doesn't answer, the first one decides.
 */
async function isContradicted(
  secondNode: string,
  wire: string,
  wallet: string,
  decoded: ReadSolana,
  touched: AccountChange[],
): Promise<boolean> {
  async function compare(): Promise<boolean> {
    if (accountsIn(await readSolana(secondNode, wire)) !== accountsIn(decoded)) return true
    const addresses = touched.map(({ address }) => address)
    const accounts = await readAccounts(secondNode, addresses)
    return accounts.some((account, index) => {
      const firstState = touched[index]?.before ?? null
      const isOwn = [addresses[index], tokenAccount(account)?.owner].includes(wallet)
      const isHidden =
        countMentions(account, wallet, Infinity) > countMentions(firstState, wallet, Infinity)
      return isHidden || (isOwn && unitsIn(account) > unitsIn(firstState))
    })
  }
  return Promise.race([
    compare().catch((error) => error instanceof UnreadableError),
    wait(SECOND_NODE_TIMEOUT_MS).then(() => false),
  ])
}

const CONFIRMATION_TRIES = 7
const CONFIRMATION_PAUSE_MS = 500
/**
 * Resolves when the last transaction is confirmed. A simulation without it would show a wrong
 * result.
 */
let lastConfirmation: Promise<void> = Promise.resolve()

export function trackConfirmation(node: string, hash: string): void {
  lastConfirmation = waitForConfirmation(node, hash).catch(() => {}) // the user may have to confirm again
}

async function waitForConfirmation(node: string, hash: string): Promise<void> {
  for (let tries = 0; tries < CONFIRMATION_TRIES; tries += 1) {
    await wait(CONFIRMATION_PAUSE_MS)
    if (isConfirmed(await solanaStatus(node, hash))) return
  }
}

/**
 * Simulates what a transaction would do to a wallet. `isDoubtful` is true if a second node
 * contradicts the first one.
 */
export async function simulateSolana(
  node: string,
  wire: string,
  wallet: string,
  known?: ReadSolana,
  secondNode?: string,
) {
  await lastConfirmation
  const decoded = known ?? (await readSolana(node, wire))
  const compare = (touched: AccountChange[]) =>
    secondNode ? isContradicted(secondNode, wire, wallet, decoded, touched) : false
  let touched = await runSimulation(node, wire, decoded)
  let isDoubtful = await compare(touched)
  if (isDoubtful) {
    await wait(SECOND_NODE_RETRY_MS)
    touched = await runSimulation(node, wire, decoded)
    isDoubtful = await compare(touched)
  }
  return { ...outcomeOf(wallet, touched), isDoubtful }
}

/** Offset of the decimals in a mint. */
const DECIMALS_AT = 44

/** Returns the decimals of all mints that the node knows. */
export async function readDecimals(node: string, mints: Iterable<string>) {
  const tokens = [...new Set(mints)].filter((mint) => mint !== WRAPPED_SOL)
  const accounts = await readAccounts(node, tokens)
  const known = new Map([[WRAPPED_SOL, 9]])
  for (const [index, mint] of tokens.entries()) {
    const decimals = bytesOf(accounts[index] ?? null)[DECIMALS_AT]
    if (decimals !== undefined) known.set(mint, decimals)
  }
  return known
}

export async function decimalsOf(node: string, mint = WRAPPED_SOL): Promise<number> {
  const decimals = (await readDecimals(node, [mint])).get(mint)
  if (decimals === undefined) throw new Error('该网络上没有这个代币')
  return decimals
}
