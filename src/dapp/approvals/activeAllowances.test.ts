import { encodeEventTopics, erc20Abi, erc721Abi, type Hex, zeroAddress } from 'viem'
import { expect, test, vi } from 'vitest'
import { activeAllowances, rightsIn } from './activeAllowances'
import type { Allowance } from './allowance'

const OWNER = '0x2222222222222222222222222222222222222222'
const SPENDER = '0x1111111111111111111111111111111111111111'
const USDC = '0xa0b86991c6218b36c1d19d4a2e9eb0ce3606eb48'
const TOKEN = '0x3333333333333333333333333333333333333333'
const LISTED = '0x4444444444444444444444444444444444444444'

const allowed = (owner: Hex) =>
  encodeEventTopics({ abi: erc20Abi, eventName: 'Approval', args: { owner, spender: SPENDER } })
const piece = (approved: Hex) =>
  encodeEventTopics({
    abi: erc721Abi,
    eventName: 'Approval',
    args: { owner: OWNER, spender: approved, tokenId: 7n },
  })
const all = encodeEventTopics({
  abi: erc721Abi,
  eventName: 'ApprovalForAll',
  args: { owner: OWNER, operator: SPENDER },
})

test.each([
  ['an amount', allowed(OWNER), [{}]],
  ['one piece', piece(SPENDER), [{ piece: '7' }]],
  ['a collection', all, [{ piece: 'all' }]],
  ['one piece, taken back', piece(zeroAddress), []],
  ['an amount of somebody else', allowed(SPENDER), []],
])('%s', (_, topics, rights) => {
  const found = rightsIn('ETH', [{ address: TOKEN, topics: topics as string[] }], OWNER)
  expect(found).toEqual(
    rights.map((right) => ({ chain: 'ETH', token: TOKEN, spender: SPENDER, ...right })),
  )
})

type Node = {
  /** Each with one approval of the owner's; the node says so unless it refuses to look that far. */
  sent: { hash: string; from: string; token: string }[]
  refuses?: boolean
  /** After so many answers it is gone. */
  lasts?: number
}

const node: Node & { asked: string[] } = { sent: [], asked: [] }

vi.mock('../../wallet/evmRpc', () => ({
  async evmRpcCall(chain: string, method: string, [wanted]: [unknown]) {
    if (chain !== 'ETH') return []
    node.asked.push(method)
    if (node.asked.length > (node.lasts ?? Number.POSITIVE_INFINITY)) throw new Error('gone')
    const logOf = ({ hash, token }: Node['sent'][number]) => ({
      ...{ address: token, topics: allowed(OWNER), transactionHash: hash },
    })
    if (method === 'eth_getLogs') {
      if (node.refuses) throw new Error('block range too large')
      return node.sent.map(logOf)
    }
    if (method === 'eth_call') return '0x5'
    const sent = node.sent.find(({ hash }) => hash === wanted)
    return sent && { from: sent.from, logs: [logOf(sent)] }
  },
}))

vi.mock('../../api/wallet', () => ({
  Tokens: { list: async () => ({ list: [{ address: LISTED }] }) },
}))

vi.mock('../../wallet/records/txPages', () => ({
  fetchTxPage: async (_: number, page: number, category: string) => ({
    items:
      category === 'out'
        ? node.sent.slice(page - 1, page).map((tx) => ({ chain: 'ETH', ...tx }))
        : [],
    hasMore: category === 'out' && page < node.sent.length,
  }),
}))

let hashes = 0
const by = (from: string, token: string) => ({ hash: `0x${++hashes}`, from, token })

async function look(settings: Node, signal = new AbortController().signal) {
  Object.assign(node, { refuses: false, lasts: undefined, asked: [], ...settings })
  const shown: string[] = []
  const onFound = ({ token }: Allowance) => void shown.push(token)
  const { isComplete } = await activeAllowances({ walletId: 1, owner: OWNER, signal, onFound })
  return { shown, isComplete }
}

test.each([
  ['its own approvals', [by(OWNER, TOKEN)], [TOKEN]],
  ["what a stranger's contract claims", [by(SPENDER, TOKEN)], []],
  [
    'what known tokens say, whoever sent it',
    [by(SPENDER, LISTED), by(SPENDER, USDC)],
    [USDC, LISTED],
  ],
])('%s', async (_, sent, shown) => {
  expect(await look({ sent })).toEqual({ shown, isComplete: true })
})

test('a node that says nothing of old blocks is asked about each transaction of the wallet', async () => {
  const sent = [by(OWNER, TOKEN), by(OWNER, USDC)]
  expect(await look({ sent, refuses: true })).toEqual({ shown: [TOKEN, USDC], isComplete: true })
})

test('claims of strangers cost only so many questions, and a gap is no "nothing"', async () => {
  const sent = Array.from({ length: 2000 }, () => by(SPENDER, TOKEN))
  expect(await look({ sent })).toEqual({ shown: [], isComplete: false })
  expect(node.asked.length).toBeLessThan(400)
})

test('a node that is gone is left alone, and so is one whose answer nobody waits for', async () => {
  const sent = Array.from({ length: 500 }, () => by(OWNER, TOKEN))
  expect(await look({ sent, refuses: true, lasts: 20 })).toMatchObject({ isComplete: false })
  expect(node.asked.length).toBeLessThan(25)

  const leaving = new AbortController()
  const looking = look({ sent, refuses: true }, leaving.signal)
  await vi.waitFor(() => expect(node.asked.length).toBeGreaterThan(20))
  leaving.abort()
  const { length } = node.asked
  await looking
  expect(node.asked.length).toBeLessThan(length + 5)
})
