/*
 * Checks how approvals are read from logs, and how the search behaves when a node rejects queries,
 * goes offline or returns too many claims. The mocks of the RPC, the token list and the
 * transaction pages stand in for the network, and the RPC and the pages both answer from the
 * shared `node`. `findAllowances` resets that object before each search, so searches must not
 * overlap.
 */
import { encodeEventTopics, erc20Abi, erc721Abi, type Hex, zeroAddress } from 'viem'
import { expect, test, vi } from 'vitest'
import { activeAllowances, approvalsIn } from './activeAllowances'
import type { Allowance } from './allowance'

const OWNER = '0x2222222222222222222222222222222222222222'
const SPENDER = '0x1111111111111111111111111111111111111111'
const USDC = '0xa0b86991c6218b36c1d19d4a2e9eb0ce3606eb48'
const TOKEN = '0x3333333333333333333333333333333333333333'
/**
 * Known only through the mocked token list, whereas USDC is known from the stablecoins of the
 * chain.
 */
const LISTED = '0x4444444444444444444444444444444444444444'

const tokenApproval = (owner: Hex) =>
  encodeEventTopics({ abi: erc20Abi, eventName: 'Approval', args: { owner, spender: SPENDER } })
/**
 * The event has the same first topic as a token approval. The indexed token ID adds a fourth
 * topic, which is what tells them apart.
 */
const nftApproval = (approved: Hex) =>
  encodeEventTopics({
    abi: erc721Abi,
    eventName: 'Approval',
    args: { owner: OWNER, spender: approved, tokenId: 7n },
  })
const collectionApproval = encodeEventTopics({
  abi: erc721Abi,
  eventName: 'ApprovalForAll',
  args: { owner: OWNER, operator: SPENDER },
})

test.each([
  ['a token approval', tokenApproval(OWNER), [{}]],
  ['an NFT approval', nftApproval(SPENDER), [{ nftId: '7' }]],
  ['a collection approval', collectionApproval, [{ nftId: 'all' }]],
  ['a revoked NFT approval', nftApproval(zeroAddress), []],
  ['an approval by another owner', tokenApproval(SPENDER), []],
])('approvalsIn reads %s', (_, topics, approvals) => {
  const found = approvalsIn('ETH', [{ address: TOKEN, topics: topics as string[] }], OWNER)
  // `toEqual` ignores undefined properties, so a token approval with `nftId: undefined` matches
  // `{}`.
  expect(found).toEqual(
    approvals.map((approval) => ({ chain: 'ETH', token: TOKEN, spender: SPENDER, ...approval })),
  )
})

type Node = {
  /** Transactions with one approval of the owner each. */
  transactions: { hash: string; from: string; token: string }[]
  rejectsLogs?: boolean
  /** Number of responses before the node goes offline. */
  maxResponses?: number
}

const node: Node & { calls: string[] } = { transactions: [], calls: [] }

vi.mock('../../wallet/evmRpc', () => ({
  async evmRpcCall(chain: string, method: string, [param]: [unknown]) {
    // Other chains have no logs and aren't counted, so `calls` holds requests to ETH alone.
    if (chain !== 'ETH') return []
    node.calls.push(method)
    // The call is recorded first, so with `maxResponses: 20` the 21st call is the first to fail.
    if (node.calls.length > (node.maxResponses ?? Number.POSITIVE_INFINITY))
      throw new Error('offline')
    // The log names OWNER whoever sent the transaction, just as a foreign contract could claim.
    const logOf = ({ hash, token }: Node['transactions'][number]) => ({
      ...{ address: token, topics: tokenApproval(OWNER), transactionHash: hash },
    })
    if (method === 'eth_getLogs') {
      if (node.rejectsLogs) throw new Error('block range too large')
      return node.transactions.map(logOf)
    }
    // Not zero, so an approval counts as active once its allowance is read.
    if (method === 'eth_call') return '0x5'
    const sent = node.transactions.find(({ hash }) => hash === param)
    return sent && { from: sent.from, logs: [logOf(sent)] }
  },
}))

vi.mock('../../api/wallet', () => ({
  Tokens: { list: async () => ({ list: [{ address: LISTED }] }) },
}))

vi.mock('../../wallet/records/txPages', () => ({
  // Serves one transaction per page: page 2 of 3 is `slice(1, 2)` and has more, page 3 is the
  // last.
  fetchTxPage: async (_: number, page: number, category: string) => ({
    items:
      category === 'out'
        ? node.transactions.slice(page - 1, page).map((tx) => ({ chain: 'ETH', ...tx }))
        : [],
    hasMore: category === 'out' && page < node.transactions.length,
  }),
}))

/**
 * Never reset, because `approvalCache` outlives a test and would answer for a repeated hash
 * without a request.
 */
let hashes = 0
const transactionBy = (from: string, token: string) => ({ hash: `0x${++hashes}`, from, token })

async function findAllowances(settings: Node, signal = new AbortController().signal) {
  Object.assign(node, { rejectsLogs: false, maxResponses: undefined, calls: [], ...settings })
  const tokens: string[] = []
  const onFound = ({ token }: Allowance) => void tokens.push(token)
  const { isComplete } = await activeAllowances({ walletId: 1, owner: OWNER, signal, onFound })
  return { tokens, isComplete }
}

// Logs are read newest first, so USDC, which comes last in the transactions, is found before
// LISTED.
test.each([
  ['approvals sent by the owner are found', [transactionBy(OWNER, TOKEN)], [TOKEN]],
  ['approvals claimed by an unknown contract are ignored', [transactionBy(SPENDER, TOKEN)], []],
  [
    'approvals of known tokens are found, whoever sent them',
    [transactionBy(SPENDER, LISTED), transactionBy(SPENDER, USDC)],
    [USDC, LISTED],
  ],
])('%s', async (_, transactions, tokens) => {
  expect(await findAllowances({ transactions })).toEqual({ tokens, isComplete: true })
})

test("the wallet's transactions are searched if a node rejects the log query", async () => {
  const transactions = [transactionBy(OWNER, TOKEN), transactionBy(OWNER, USDC)]
  expect(await findAllowances({ transactions, rejectsLogs: true })).toEqual({
    tokens: [TOKEN, USDC],
    isComplete: true,
  })
})

test('the number of checked claims is limited, and the result is then incomplete', async () => {
  const transactions = Array.from({ length: 2000 }, () => transactionBy(SPENDER, TOKEN))
  expect(await findAllowances({ transactions })).toEqual({ tokens: [], isComplete: false })
  // One log query and 300 receipts make 301 calls. No allowance is read, because the sender isn't
  // the owner.
  expect(node.calls.length).toBeLessThan(400)
})

test('requests stop after a node fails or the search is aborted', async () => {
  const transactions = Array.from({ length: 500 }, () => transactionBy(OWNER, TOKEN))
  expect(await findAllowances({ transactions, rejectsLogs: true, maxResponses: 20 })).toMatchObject(
    { isComplete: false },
  )
  // The rejected log query counts as the first call. The 21st fails, which drops the chain and
  // ends the paging.
  expect(node.calls.length).toBeLessThan(25)

  const controller = new AbortController()
  // Resets `node.calls` before its first wait, so the 21 calls of the search above don't satisfy
  // the check below.
  const search = findAllowances({ transactions, rejectsLogs: true }, controller.signal)
  await vi.waitFor(() => expect(node.calls.length).toBeGreaterThan(20))
  controller.abort()
  const { length } = node.calls
  await search
  // Leaves room for up to four calls that were already on their way when the search was aborted.
  expect(node.calls.length).toBeLessThan(length + 5)
})
