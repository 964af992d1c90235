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

/** Counted like the coin itself, which it can be turned into at any time. */
export const WRAPPED_SOL = 'So11111111111111111111111111111111111111112'

/** Where the addresses of a lookup table begin. */
const TABLE_HEAD = 56

/** An account as a node shows it, or null where there is none. */
type SeenAccount = {
  lamports: number
  owner: string
  data: [string, 'base64']
} | null
export type Touched = { address: string; before: SeenAccount; after: SeenAccount }

export const bytesOf = (account: SeenAccount) => base64.decode(account?.data[0] ?? '')

export function tokenAccount(account: SeenAccount): Token | null {
  if (!account?.lamports || !TOKEN_PROGRAMS.includes(account.owner)) return null
  const bytes = bytesOf(account)
  // Past the common part the newer token program says what it is: 2 stands for an account.
  const isAccount = bytes.length === getTokenSize() || bytes[getTokenSize()] === 2
  return isAccount ? getTokenDecoder().decode(bytes.slice(0, getTokenSize())) : null
}

/** Where an account names whom it belongs to, whatever program keeps it. */
const HEAD = 200
/** How often: who made a collectible is still named in it when it has another owner. */
const timesNamed = (account: SeenAccount, wallet: string, within = HEAD) =>
  bytesToHex(bytesOf(account).slice(0, within)).split(bytesToHex(base58.decode(wallet))).length - 1

/** Whether it could change what the wallet keeps at a program that nobody knows, or may spend for others. */
export const changesKept = (wallet: string, touched: Touched[]) =>
  touched.some(
    ({ address, before }) =>
      address !== wallet &&
      before &&
      tokenAccount(before)?.owner !== wallet &&
      !isKnownProgram(before.owner) &&
      timesNamed(before, wallet, Infinity) > 0,
  )

type Option = Token['delegate']
export const optionalAddress = (option: Option | undefined) =>
  option?.__option === 'Some' ? option.value : undefined

export const coinOr = (mint: string) => (mint === WRAPPED_SOL ? undefined : mint)

/** What others may do with an account of the wallet that they could not do before. */
function newRights(before: Token | null, after: Token): Approval[] {
  const token = coinOr(after.mint)
  const spender = optionalAddress(after.delegate)
  const closer = optionalAddress(after.closeAuthority)
  const spendsMore =
    spender !== optionalAddress(before?.delegate) ||
    after.delegatedAmount > (before?.delegatedAmount ?? 0n)
  return [
    ...(spender && spendsMore ? [{ token, spender, units: String(after.delegatedAmount) }] : []),
    ...(closer && closer !== optionalAddress(before?.closeAuthority)
      ? [{ token, spender: closer, piece: 'control', units: '1' }]
      : []),
  ]
}

export const GIVES_ACCOUNT = '你的代币账户会交给别人控制'
export const USES_STAKE = '会动用你质押的 SOL'

export type SolanaOutcome = {
  touched: Touched[]
  /** What the wallet loses by mint, in base units; less than nothing is a gain. */
  lost: Map<string, bigint>
  /** Who else has more than before. */
  recipients: Set<string>
  rights: Approval[]
  /** What is worse than a payment, as Chinese source texts. */
  risks: Set<string>
}

/** More than what an account for tokens has to hold, in lamports. */
const MAX_RENT = 10_000_000n

/**
 * The coins in an account of the wallet. Beside tokens there are few: whoever issues those could lock the
 * account, and the wallet gets at none of them.
 */
function coinsWith(account: SeenAccount, token: Token | null): bigint {
  const coins = BigInt(account?.lamports ?? 0)
  return token && token.mint !== WRAPPED_SOL && coins > MAX_RENT ? MAX_RENT : coins
}

/** What it means for a wallet that a transaction did this. */
function outcomeFor(wallet: string, touched: Touched[]): SolanaOutcome {
  const lost: SolanaOutcome['lost'] = new Map()
  const lose = (what: string, units: bigint) => lost.set(what, (lost.get(what) ?? 0n) + units)
  const recipients: SolanaOutcome['recipients'] = new Set()
  const risks: SolanaOutcome['risks'] = new Set()
  const rights: Approval[] = []

  for (const { address, before, after } of touched) {
    const [old, now] = [tokenAccount(before), tokenAccount(after)]
    const wasOwn = old?.owner === wallet
    const isOwn = now?.owner === wallet
    if (address === wallet) {
      if (after?.lamports && after.owner !== SYSTEM_PROGRAM) {
        risks.add(GIVES_WALLET)
        rights.push({ spender: after.owner, piece: 'control', units: '1' })
      }
      // With data in it, it pays nobody any more, but can name somebody else who takes all that it has.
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
      // Newer collectibles are accounts of their own, and so are mints and programs.
      const isNamedLess = timesNamed(after, wallet) < timesNamed(before, wallet)
      if (!old && after?.lamports && isNamedLess) risks.add(GIVES_OBJECTS)
      continue
    }
    // Given away, an account would collect for somebody else from now on.
    if (wasOwn && !isOwn && after?.lamports) {
      risks.add(GIVES_ACCOUNT)
      if (now) recipients.add(now.owner)
    }
    for (const right of now && isOwn ? newRights(wasOwn ? old : null, now) : []) {
      rights.push(right)
      risks.add(right.piece ? GIVES_ACCOUNT : GIVES_TOKENS)
    }

    // Wrapped coins are lamports, too, and a token account gives its own back when it is closed.
    const isWallet = address === wallet
    const had = isWallet || wasOwn ? coinsWith(before, old) : 0n
    lose(WRAPPED_SOL, had - (isWallet || isOwn ? coinsWith(after, now) : 0n))
    if (old && wasOwn && old.mint !== WRAPPED_SOL) lose(old.mint, old.amount)
    if (now && isOwn && now.mint !== WRAPPED_SOL) lose(now.mint, -now.amount)
  }
  return { lost, recipients, rights, risks, touched }
}

export const WRONG_ANSWER = '服务的答复有误,没有签名'

const READ = { encoding: 'base64', commitment: 'confirmed' }

const readAccounts = async (node: string, addresses: string[]) =>
  addresses.length
    ? await askSolana<SeenAccount[]>(node, 'getMultipleAccounts', addresses, READ)
    : []

/** Of its token, or of the coin. */
export const unitsIn = (account: SeenAccount) =>
  tokenAccount(account)?.amount ?? BigInt(account?.lamports ?? 0)

/** What a transaction says, as far as the node's lookup tables tell. */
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
 * Whether a signature never runs out: the chain goes by how the first instruction begins. Libraries know
 * only its plain form, and more bytes may follow.
 */
export function isLasting({ instructions: [first] }: { instructions: readonly Instruction[] }) {
  const [kind] = first?.data ?? []
  return first?.programAddress === SYSTEM_PROGRAM && kind === SystemInstruction.AdvanceNonceAccount
}

function addressesIn(table: SeenAccount): Address[] {
  const bytes = bytesOf(table)
  const count = Math.floor(Math.max(0, bytes.length - TABLE_HEAD) / 32)
  return Array.from({ length: count }, (_, place) => {
    const start = TABLE_HEAD + 32 * place
    return address(base58.encode(bytes.slice(start, start + 32)))
  })
}

export class FailsError extends Error {}
/** Thrown for a transaction that names accounts which its lookup tables don't have. */
class UnreadableError extends Error {}

/** What a transaction does to the accounts that it may change; no other can lose anything. */
async function runSimulation(
  node: string,
  wire: string,
  { message }: ReadSolana,
): Promise<Touched[]> {
  const instructions: readonly Instruction[] = message.instructions
  const named = instructions.flatMap(({ accounts = [] }) => accounts)
  const writable = named.filter(({ role }) => isWritableRole(role)).map(({ address }) => address)
  const addresses = [...new Set([message.feePayer.address, ...writable])]
  const before = await readAccounts(node, addresses)
  type Outcome = { err: unknown; accounts?: SeenAccount[] | null }
  const wanted = { ...READ, sigVerify: false, accounts: { encoding: 'base64', addresses } }
  const value = await askSolana<Outcome>(node, 'simulateTransaction', wire, wanted)
  if (value.err) throw new FailsError('这笔交易预计会失败,不会有任何效果')
  const after = value.accounts
  if (before.length !== addresses.length || after?.length !== addresses.length)
    throw new Error(WRONG_ANSWER)
  return addresses.map((address, index) => ({
    address,
    before: before[index] ?? null,
    after: after[index] ?? null,
  }))
}

const SECOND_NODE_TIMEOUT_MS = 2000
/** By then a node that is one block behind has caught up. */
const SECOND_NODE_RETRY_MS = 600

const accountsIn = ({ message }: ReadSolana) => {
  const instructions: readonly Instruction[] = message.instructions
  return instructions.flatMap(({ accounts = [] }) => accounts.map(({ address }) => address)).join()
}

/**
 * Whether a second node finds other accounts in a transaction, more in an account of the wallet, or an account
 * that the first one shows without the wallet's name. The checks that are appended to a transaction can't
 * protect what a node hides. Without an answer the first node decides.
 */
async function isContradicted(
  secondNode: string,
  wire: string,
  wallet: string,
  built: ReadSolana,
  touched: Touched[],
): Promise<boolean> {
  async function compare(): Promise<boolean> {
    if (accountsIn(await readSolana(secondNode, wire)) !== accountsIn(built)) return true
    const places = touched.map(({ address }) => address)
    const accounts = await readAccounts(secondNode, places)
    return accounts.some((account, index) => {
      const shown = touched[index]?.before ?? null
      const isOwn = [places[index], tokenAccount(account)?.owner].includes(wallet)
      const isHidden = timesNamed(account, wallet, Infinity) > timesNamed(shown, wallet, Infinity)
      return isHidden || (isOwn && unitsIn(account) > unitsIn(shown))
    })
  }
  return Promise.race([
    compare().catch((error) => error instanceof UnreadableError),
    wait(SECOND_NODE_TIMEOUT_MS).then(() => false),
  ])
}

const LANDING_TRIES = 7
const LANDING_PAUSE_MS = 500
/** Until the chain has what was sent last: what a trial shows without it would not hold. */
let landing: Promise<void> = Promise.resolve()

export function noteSent(node: string, hash: string): void {
  landing = hasLanded(node, hash).catch(() => {}) // then the trial may have to be repeated
}

async function hasLanded(node: string, hash: string): Promise<void> {
  for (let tries = 0; tries < LANDING_TRIES; tries += 1) {
    await wait(LANDING_PAUSE_MS)
    if (isConfirmed(await solanaStatus(node, hash))) return
  }
}

/**
 * Simulates what a transaction would do to a wallet. `isDoubtful` says that a second node contradicts the
 * first one.
 */
export async function simulateSolana(
  node: string,
  wire: string,
  wallet: string,
  known?: ReadSolana,
  secondNode?: string,
) {
  await landing
  const built = known ?? (await readSolana(node, wire))
  const compare = (touched: Touched[]) =>
    secondNode ? isContradicted(secondNode, wire, wallet, built, touched) : false
  let touched = await runSimulation(node, wire, built)
  let isDoubtful = await compare(touched)
  if (isDoubtful) {
    await wait(SECOND_NODE_RETRY_MS)
    touched = await runSimulation(node, wire, built)
    isDoubtful = await compare(touched)
  }
  return { ...outcomeFor(wallet, touched), isDoubtful }
}

/** Where a mint says how many decimals it has. */
const DECIMALS_AT = 44

/** Of each mint that the node knows. */
export async function readDecimals(node: string, mints: Iterable<string>) {
  const others = [...new Set(mints)].filter((mint) => mint !== WRAPPED_SOL)
  const accounts = await readAccounts(node, others)
  const known = new Map([[WRAPPED_SOL, 9]])
  for (const [index, mint] of others.entries()) {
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
