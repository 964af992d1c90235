/*
 * Encodes contract calls with viem and checks how readCall describes them for the sender own,
 * without any chain. The table covers known methods, whose arguments are read by meaning, and the
 * last test covers plain payments and unknown selectors. In both, isAll tells whether the
 * description is complete.
 */
import { encodeFunctionData, type Hex, maxUint256, parseAbi } from 'viem'
import { expect, test } from 'vitest'
import { readCall } from './readCall'

/**
 * Lowercase digits matter, because readCall returns addresses in lowercase and the comparison is
 * exact.
 */
const own = `0x${'a1'.repeat(20)}` as const
const thief = `0x${'b2'.repeat(20)}` as const
const token = `0x${'c3'.repeat(20)}` as const
const other = `0x${'d4'.repeat(20)}` as const

/**
 * The ABI holds a single function, so viem needs no function name to choose it.
 */
const encode = (signature: string, ...args: unknown[]): Hex =>
  encodeFunctionData({ abi: parseAbi([`function ${signature}`] as string[]), args })

const transfer = encode('transfer(address,uint256)', thief, 5n)
const transferFrom = encode('transferFrom(address,address,uint256)', own, thief, 5n)
const approve = encode('approve(address,uint256)', thief, maxUint256)
/**
 * Only the callback data differ between the two cases: empty data keep isAll true, and a single
 * byte makes it false.
 */
const transferAndCall = (callbackData: Hex) =>
  encode('transferAndCall(address,uint256,bytes)', thief, 5n, callbackData)
const payment = { changes: [{ token, units: '-5' }], recipients: [thief] }
const approval = { approvals: [{ token, units: String(maxUint256), spender: thief }] }

// Cutting two digits off the approval leaves its amount padded with zeros, maxUint256 - 255, and
// the spender must still be found. For Permit2 the token comes from the arguments, not from the
// called contract.
test.each<[string, Hex, object]>([
  ['a transfer', transfer, payment],
  ['a transferFrom of the sender', transferFrom, payment],
  ['an approval', approve, approval],
  [
    'an approval with missing digits',
    approve.slice(0, -2) as Hex,
    { approvals: [{ spender: thief }] },
  ],
  [
    'a revoked approval',
    encode('approve(address,uint256)', thief, 0n),
    { approvals: [{ token, units: '0', spender: thief }] },
  ],
  [
    'an approval through Permit2',
    encode('approve(address,address,uint160,uint48)', other, thief, 7n, 1),
    { approvals: [{ token: other, units: '7', spender: thief }] },
  ],
  [
    'a collection approval',
    encode('setApprovalForAll(address,bool)', thief, true),
    { approvals: [{ token, tokenId: 'all', units: '1', spender: thief }] },
  ],
  [
    'a revoked collection approval',
    encode('setApprovalForAll(address,bool)', thief, false),
    { approvals: [{ token, tokenId: 'all', units: '0', spender: thief }] },
  ],
  [
    'several copies of an NFT',
    encode('safeTransferFrom(address,address,uint256,uint256,bytes)', own, thief, 12n, 3n, '0x'),
    { changes: [{ token, tokenId: '12', units: '-3' }], recipients: [thief] },
  ],
  ['a payment without data', transferAndCall('0x'), payment],
  [
    // The receiving contract may act for the sender according to these data.
    'a payment with data',
    transferAndCall('0x01'),
    { ...payment, isAll: false },
  ],
  [
    'a transferFrom of another owner',
    encode('transferFrom(address,address,uint256)', other, thief, 5n),
    { isAll: false },
  ],
])('readCall decodes %s', (_, data, expected) => {
  // These defaults come before the expected fields, so any list that a case doesn't mention must
  // be empty.
  const nothing = { changes: [], approvals: [], recipients: [], risks: [] }
  expect(readCall({ from: own, to: token, data })).toMatchObject({
    ...nothing,
    isAll: true,
    ...expected,
  })
})

test('unknown methods may have other effects', () => {
  // A value of 1 with empty data is a complete payment, but with an unknown selector the contract
  // may do anything else.
  const call = (data: Hex) => readCall({ from: own, to: token, data, value: 1n })
  expect(call('0x')).toMatchObject({ changes: [{ units: '-1' }], isAll: true })
  expect(call('0x12345678').isAll).toBe(false)
})
