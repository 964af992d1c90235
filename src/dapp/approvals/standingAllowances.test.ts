/*
 * Checks which approvals `rightsIn` reads from a receipt, using topics that viem encodes from the
 * standard ABIs. The owner is the same in every case, while the topics or the sender vary.
 */
import { encodeEventTopics, erc20Abi, erc721Abi, type Hex, zeroAddress } from 'viem'
import { expect, test } from 'vitest'
import { rightsIn } from './standingAllowances'

const OWNER = '0x2222222222222222222222222222222222222222'
const SPENDER = '0x1111111111111111111111111111111111111111'
const TOKEN = '0xa0b86991c6218b36c1d19d4a2e9eb0ce3606eb48'

const allowed = (owner: Hex) =>
  encodeEventTopics({ abi: erc20Abi, eventName: 'Approval', args: { owner, spender: SPENDER } })
/**
 * Has the same event hash as an ERC-20 approval, but its token ID is indexed and becomes a fourth
 * topic.
 */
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
  ['an amount', allowed(OWNER), OWNER, [{}]],
  ['one piece', piece(SPENDER), OWNER, [{ piece: '7' }]],
  ['a collection', all, OWNER, [{ piece: 'all' }]],
  ['one piece, taken back', piece(zeroAddress), OWNER, []],
  ['an amount of somebody else', allowed(SPENDER), OWNER, []],
  ["what a stranger's transaction claims", allowed(OWNER), SPENDER, []],
])('%s', (_, topics, from, rights) => {
  const logs = [{ address: TOKEN, topics: topics as string[] }]
  const found = rightsIn('ETH', { from, logs }, OWNER)
  // `toEqual` ignores undefined properties, so `{}` also matches a result whose `piece` is
  // undefined.
  expect(found).toEqual(
    rights.map((right) => ({ chain: 'ETH', token: TOKEN, spender: SPENDER, ...right })),
  )
})
