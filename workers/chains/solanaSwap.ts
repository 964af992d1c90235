import { base58, base64 } from '@scure/base'
import {
  type Address,
  getCompiledTransactionMessageDecoder,
  getTransactionDecoder,
} from '@solana/kit'
import { getTokenDecoder, getTokenSize, type Token } from '@solana-program/token'
import type { Job } from './job'
import { rpc } from './node'
import { orderSolana } from './solana'

const SYSTEM_PROGRAM = '11111111111111111111111111111111'
const STAKE_PROGRAM = 'Stake11111111111111111111111111111111111111'
const TOKEN_PROGRAMS = [
  'TokenkegQfeZyiNwAJbNbGKPFXCWuBvf9Ss623VQ5DA',
  'TokenzQdBNbLqP5VEhdkAS6EPFLC1PHnBqCXEpPxuEb',
]
const WRAPPED_SOL = 'So11111111111111111111111111111111111111112'

/** In lamports: network fee, tips, new accounts of others, and what a bridge asks for itself. */
const MOST_BESIDE = 30_000_000n
/** Where the addresses of a lookup table begin. */
const TABLE_HEAD = 56

/** What the user agreed to pay, in base units. */
type Price = { units: bigint; mint?: string }

/** An account as a node shows it, or null where there is none. */
type SeenAccount = { lamports: number; owner: string; data: [string, 'base64'] } | null
type Touched = { address: string; before: SeenAccount; after: SeenAccount }

const bytesOf = (account: SeenAccount) => base64.decode(account?.data[0] ?? '')

function tokenAccount(account: SeenAccount): Token | null {
  if (!account?.lamports || !TOKEN_PROGRAMS.includes(account.owner)) return null
  const bytes = bytesOf(account)
  // Past the common part the newer token program says what it is: 2 stands for an account.
  const isAccount = bytes.length === getTokenSize() || bytes[getTokenSize()] === 2
  return isAccount ? getTokenDecoder().decode(bytes.slice(0, getTokenSize())) : null
}

/** Whether nobody but the owner can spend from an account, as far as nobody could before. */
function isGuarded(before: Token | null, { delegate, delegatedAmount, closeAuthority }: Token) {
  const somebody = (option: Token['delegate'] | undefined) =>
    option?.__option === 'Some' ? option.value : null
  const spender = somebody(delegate)
  const closer = somebody(closeAuthority)
  return (
    (!spender ||
      (spender === somebody(before?.delegate) &&
        delegatedAmount <= (before?.delegatedAmount ?? 0n))) &&
    (!closer || closer === somebody(before?.closeAuthority))
  )
}

/** Whether a transaction that did this took no more from the wallet than its price. */
function takesOnly(price: Price, wallet: string, touched: Touched[]): boolean {
  const isCoin = !price.mint || price.mint === WRAPPED_SOL
  const lost = new Map<string, bigint>()
  const lose = (what: string, units: bigint) => lost.set(what, (lost.get(what) ?? 0n) + units)

  for (const { address, before, after } of touched) {
    const [old, now] = [tokenAccount(before), tokenAccount(after)]
    const wasOwn = old?.owner === wallet
    const isOwn = now?.owner === wallet
    if (address === wallet) {
      if (after?.lamports && after.owner !== SYSTEM_PROGRAM) return false
    } else if (before?.owner === STAKE_PROGRAM) {
      const names = base58.encode(bytesOf(before).slice(12, 44))
      const withdraws = base58.encode(bytesOf(before).slice(44, 76))
      if ([names, withdraws].includes(wallet)) return false
      continue
    } else if (!wasOwn && !isOwn) continue
    // Given away, an account would collect for somebody else from now on.
    if (wasOwn && !isOwn && after?.lamports) return false
    if (now && isOwn && !isGuarded(wasOwn ? old : null, now)) return false

    // Wrapped coins are lamports, too, and a token account gives its own back when it is closed.
    lose(WRAPPED_SOL, BigInt(before?.lamports ?? 0) - BigInt(after?.lamports ?? 0))
    if (old && wasOwn && old.mint !== WRAPPED_SOL) lose(old.mint, old.amount)
    if (now && isOwn && now.mint !== WRAPPED_SOL) lose(now.mint, -now.amount)
  }
  return [...lost].every(([mint, units]) => {
    if (mint === WRAPPED_SOL) return units <= (isCoin ? price.units : 0n) + MOST_BESIDE
    return units <= (mint === price.mint ? price.units : 0n)
  })
}

const READ = { encoding: 'base64', commitment: 'confirmed' }

const readAccounts = async (node: string, addresses: string[]) =>
  addresses.length
    ? (await rpc<{ value: SeenAccount[] }>(node, 'getMultipleAccounts', [addresses, READ])).value
    : []

/** The accounts that a transaction may change; no other can lose anything. */
async function writableAccounts(node: string, wire: string): Promise<string[]> {
  const { messageBytes } = getTransactionDecoder().decode(base64.decode(wire))
  const message = getCompiledTransactionMessageDecoder().decode(messageBytes)
  const { numSignerAccounts, numReadonlySignerAccounts, numReadonlyNonSignerAccounts } =
    message.header
  const { staticAccounts } = message
  const own = staticAccounts.filter((_: Address, index: number) =>
    index < numSignerAccounts
      ? index < numSignerAccounts - numReadonlySignerAccounts
      : index < staticAccounts.length - numReadonlyNonSignerAccounts,
  )
  const lookups = ('addressTableLookups' in message && message.addressTableLookups) || []
  const tables = await readAccounts(
    node,
    lookups.map(({ lookupTableAddress }) => lookupTableAddress),
  )
  const looked = lookups.flatMap(({ writableIndexes }, index) => {
    const bytes = bytesOf(tables[index] ?? null)
    return writableIndexes.map((place) => {
      const start = TABLE_HEAD + 32 * place
      if (bytes.length < start + 32) throw new Error('交易数据无法识别')
      return base58.encode(bytes.slice(start, start + 32))
    })
  })
  return [...own, ...looked]
}

async function tryOut(node: string, wire: string): Promise<Touched[]> {
  const addresses = await writableAccounts(node, wire)
  const before = await readAccounts(node, addresses)
  const { value } = await rpc<{ value: { err: unknown; accounts?: SeenAccount[] | null } }>(
    node,
    'simulateTransaction',
    [wire, { ...READ, sigVerify: false, accounts: { encoding: 'base64', addresses } }],
  )
  if (value.err) throw new Error('这笔交易预计会失败,不会有任何效果')
  const after = value.accounts
  if (before.length !== addresses.length || after?.length !== addresses.length) throw wrongAnswer()
  return addresses.map((address, index) => ({
    address,
    before: before[index] ?? null,
    after: after[index] ?? null,
  }))
}

const wrongAnswer = () => new Error('服务的答复有误,没有签名')

/** Somebody else built the swap: it is tried out first, and signed if it takes what was typed. */
export async function swapSolana(job: Job, wire: string, wallet: string, price: Price) {
  if (!takesOnly(price, wallet, await tryOut(job.node, wire))) throw wrongAnswer()
  return orderSolana(job, wire, wallet, `swap ${price.units} ${price.mint}`)
}
