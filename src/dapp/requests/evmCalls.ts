/*
 * Sends a site's batch of calls as separate transactions and answers later questions about it.
 * sendCalls checks the whole request first, then opens one sheet after another and waits for a
 * successful receipt before the next. After each hash it stores the batch in the cache, where the
 * status methods find it by ID, site and account. A status combines these stored hashes with fresh
 * receipts and with the set of unfinished batches, which is only held in memory.
 */
import { cacheKey } from '../../account/sessionCache'
import { fmtT } from '../../i18n/i18n'
import { readCache, writeCache } from '../../platform/cache'
import { wait } from '../../platform/durations'
import { toast } from '../../ui/toast'
import { evmRpcCall } from '../../wallet/evmRpc'
import { chainIdOf, keyOfChainId, pageChains } from '../browser/chainIds'
import { CODES, failure } from '../protocol'
import { confirmTransaction, transactionOf } from './evmPayments'
import { checkSigner } from './evmTransaction'
import { listOf, type Series, type SiteRequest } from './signRequest'

/**
 * A batch of calls (EIP-5792). Each call is a transaction with its own sheet, and those before a
 * rejection remain valid.
 */
type Bundle = {
  id: string
  /** Only this site may query the status. */
  origin: string
  owner: string
  chain: string
  hashes: string[]
  /** Number of requested calls. */
  count: number
}

/** The site gets the other fields, too. */
type Receipt = { status: string }

const MAX_BUNDLES = 100
const MAX_CALLS = 20
const MAX_ID_LENGTH = 8194
const POLL_MS = 1000
/** About three minutes. Later, the result of the next call would be unpredictable. */
const MAX_POLLS = 180

/** Batches whose remaining calls the user is still confirming. */
const unfinished = new Set<string>()

/** Newest first. */
const readBundles = async () => (await readCache<Bundle[]>(cacheKey.dappCalls)) ?? []

const isSame = (bundle: Bundle, { id, origin, owner }: Pick<Bundle, 'id' | 'origin' | 'owner'>) =>
  bundle.id === id && bundle.origin === origin && bundle.owner === owner

/**
 * Replaces the earlier record of the same batch, so saving after each hash leaves one entry, and
 * moves it to the front. Beyond 100 batches the oldest are dropped, and their IDs count as unknown
 * again.
 */
async function saveBundle(bundle: Bundle) {
  const others = (await readBundles()).filter((other) => !isSame(other, bundle))
  await writeCache(cacheKey.dappCalls, [bundle, ...others].slice(0, MAX_BUNDLES))
}

const findBundle = async ({ page, address }: SiteRequest, id: unknown) =>
  (await readBundles()).find((bundle) =>
    isSame(bundle, { id: String(id), origin: page.origin, owner: address.toLowerCase() }),
  )

/** Whether a site requires a capability that this wallet lacks. */
const needsMore = (capabilities: unknown) =>
  Object.values(Object(capabilities)).some((capability) => Object(capability).optional !== true)

export const sendCalls: Series = async (request, confirm) => {
  const params = Object(listOf(request)[0]) as Record<string, unknown>
  const { id, from, chainId, calls, capabilities, atomicRequired } = params
  checkSigner(from, request.address)
  const chain = keyOfChainId(Number(chainId))
  if (!chain) throw failure(CODES.chain, '这个应用需要的网络暂不支持')
  if (!Array.isArray(calls) || calls.length === 0) throw failure(CODES.invalid, '交易数据无法识别')
  if (calls.length > MAX_CALLS) throw failure(CODES.tooManyCalls, '该操作暂不支持')
  // Without capabilities, Object(undefined) has no values and passes. { paymasterService: {} } is
  // refused, while the same entry with optional: true is ignored.
  if ([capabilities, ...calls.map((call) => Object(call).capabilities)].some(needsMore)) {
    throw failure(CODES.capability, '该操作暂不支持')
  }
  // A single call is atomic by itself, so the flag only matters from two calls on.
  if (atomicRequired && calls.length > 1) {
    throw failure(CODES.atomic, '这个钱包只能逐笔发送交易,不能把它们合成一笔')
  }
  // An empty ID is refused, not treated as missing, so from here on a falsy ID means that the
  // first hash will serve as one.
  if (id !== undefined && (typeof id !== 'string' || !id || id.length > MAX_ID_LENGTH)) {
    throw failure(CODES.invalid, '交易数据无法识别')
  }
  if (id && (await findBundle(request, id))) throw failure(CODES.knownCalls, '这组交易已经发送过')

  // The batch names its own network, which may differ from the one the page is on. The checks,
  // sheets and fees below must use it.
  const signer = { ...request, chain }
  // Validate all calls before the first sheet opens.
  const transactions = await Promise.all(calls.map((call) => transactionOf(signer, call)))
  const bundle: Bundle = {
    id: id ?? '',
    origin: request.page.origin,
    owner: request.address.toLowerCase(),
    chain,
    hashes: [],
    count: calls.length,
  }
  try {
    for (const [index, transaction] of transactions.entries()) {
      const shown = confirmTransaction(signer, transaction)
      const title = calls.length > 1 ? `${shown.title} ${index + 1}/${calls.length}` : shown.title
      const hash = String(await confirm({ ...shown, title }))
      // The first hash becomes the ID if the site gave none. Later hashes leave it unchanged.
      bundle.id ||= hash
      // Marked before the record is saved, so a query that finds the batch during the loop sees
      // 100, not 600.
      unfinished.add(bundle.id)
      bundle.hashes.push(hash)
      await saveBundle(bundle)
      // The next call may depend on this one.
      if (index + 1 < calls.length && !(await succeeded(chain, hash, request.page.signal))) {
        // The calls before index succeeded and this one didn't. If the second of three fails,
        // index is 1 and the toast says 1 of 3.
        showProgress(request, bundle, index)
        break
      }
    }
  } catch (error) {
    if (bundle.hashes.length === 0) throw error
    // Neither the site nor the user should assume that nothing happened.
    showProgress(request, bundle, bundle.hashes.length)
  } finally {
    unfinished.delete(bundle.id)
  }
  return { id: bundle.id }
}

const receiptOf = (chain: string, hash: string) =>
  evmRpcCall<Receipt | null>(chain, 'eth_getTransactionReceipt', [hash])

/**
 * Polls about once a second until a receipt arrives. False means failed, not mined in time, or
 * page gone, and in each case the remaining calls are not offered.
 */
async function succeeded(chain: string, hash: string, signal: AbortSignal): Promise<boolean> {
  for (let poll = 0; poll < MAX_POLLS && !signal.aborted; poll += 1) {
    const receipt = await receiptOf(chain, hash).catch(() => null) // the next attempt may succeed
    if (receipt) return Number(receipt.status) === 1
    await wait(POLL_MS)
  }
  return false
}

async function bundleWithReceipts(request: SiteRequest) {
  const bundle = await findBundle(request, listOf(request)[0])
  // A batch of another site or account ends in the same error as an ID that doesn't exist.
  if (!bundle || !(await request.isConnected())) {
    throw failure(CODES.unknownCalls, '找不到这组交易')
  }
  // Null stands for a transaction that isn't mined yet. Dropping it makes the list shorter than
  // the hashes, which codeOf reads as pending.
  const results = await Promise.all(bundle.hashes.map((hash) => receiptOf(bundle.chain, hash)))
  return { bundle, receipts: results.filter((receipt) => receipt !== null) }
}

/** Status codes of EIP-5792: 100 pending, 200 confirmed, 500 failed, 600 partly failed. */
function codeOf({ id, hashes, count }: Bundle, receipts: Receipt[]): number {
  if (unfinished.has(id) || receipts.length < hashes.length) return 100
  const done = receipts.filter(({ status }) => Number(status) === 1).length
  // Compared with the requested calls, not the sent ones. With three requested and one sent, a
  // success gives 600 and a failure 500.
  if (done === count) return 200
  return done ? 600 : 500
}

export async function callsStatus(request: SiteRequest) {
  const { bundle, receipts } = await bundleWithReceipts(request)
  return {
    version: '2.0.0',
    id: bundle.id,
    chainId: hexOf(bundle.chain),
    status: codeOf(bundle, receipts),
    atomic: bundle.count === 1,
    receipts,
  }
}

/** A short toast without a button, because a site can trigger it repeatedly. */
const showProgress = ({ t }: SiteRequest, { count }: Bundle, done: number) =>
  toast(fmtT(t('{count} 笔交易中已成功 {done} 笔'), { done, count }), 4000)

export async function showCallsStatus(request: SiteRequest) {
  const { bundle, receipts } = await bundleWithReceipts(request)
  const done = receipts.filter(({ status }) => Number(status) === 1).length
  showProgress(request, bundle, done)
  return null
}

const hexOf = (chain: string) => `0x${chainIdOf(chain).toString(16)}`

export async function capabilities(request: SiteRequest) {
  const [account, chainIds] = listOf(request)
  if (!(await request.isConnected())) throw failure(CODES.unauthorized, '用户拒绝连接')
  checkSigner(account, request.address)
  // Number reads hexadecimal strings, so 0x38 becomes 56. Without a list, all chains of pageChains
  // are reported, with an empty list none.
  const requestedIds = Array.isArray(chainIds) ? chainIds.map(Number) : null
  const chains = pageChains().filter((chain) => requestedIds?.includes(chainIdOf(chain)) ?? true)
  return Object.fromEntries(
    chains.map((chain) => [hexOf(chain), { atomic: { status: 'unsupported' } }]),
  )
}
