import { encodeFunctionData, type Hex, maxUint256, parseAbi } from 'viem'
import { expect, test } from 'vitest'
import { readCall } from './readCall'

const own = `0x${'a1'.repeat(20)}` as const
const thief = `0x${'b2'.repeat(20)}` as const
const token = `0x${'c3'.repeat(20)}` as const
const other = `0x${'d4'.repeat(20)}` as const

const encode = (signature: string, ...args: unknown[]): Hex =>
  encodeFunctionData({ abi: parseAbi([`function ${signature}`] as string[]), args })

const word = (value: number) => BigInt.asUintN(256, BigInt(value)).toString(16).padStart(64, '0')

const transfer = encode('transfer(address,uint256)', thief, 5n)
const transferFrom = encode('transferFrom(address,address,uint256)', own, thief, 5n)
const approve = encode('approve(address,uint256)', thief, maxUint256)
const transferAndCall = (orders: Hex) =>
  encode('transferAndCall(address,uint256,bytes)', thief, 5n, orders)
const paid = { changes: [{ token, units: '-5' }], recipients: [thief] }
const allowed = { rights: [{ token, units: String(maxUint256), spender: thief }] }

test.each<[string, Hex, object]>([
  ['a transfer', transfer, paid],
  ['a transfer by name', transferFrom, paid],
  ['an approval', approve, allowed],
  ['an approval cut short', approve.slice(0, -2) as Hex, { rights: [{ spender: thief }] }],
  ['a taken back approval', encode('approve(address,uint256)', thief, 0n), {}],
  [
    'an approval at a contract that passes it on',
    encode('approve(address,address,uint160,uint48)', other, thief, 7n, 1),
    { rights: [{ token: other, units: '7', spender: thief }] },
  ],
  [
    'a collection',
    encode('setApprovalForAll(address,bool)', thief, true),
    { rights: [{ token, piece: 'all', units: '1', spender: thief }] },
  ],
  ['a collection taken back', encode('setApprovalForAll(address,bool)', thief, false), {}],
  [
    'copies of a piece',
    encode('safeTransferFrom(address,address,uint256,uint256,bytes)', own, thief, 12n, 3n, '0x'),
    { changes: [{ token, piece: '12', units: '-3' }], recipients: [thief] },
  ],
  [
    'the right to borrow',
    encode('approveDelegation(address,uint256)', thief, 1n),
    { rights: [{ token, units: '1', spender: thief }] },
  ],
  [
    'the right to do all',
    encode('setAuthorization(address,bool)', thief, true),
    { rights: [{ token, piece: 'control', units: '1', spender: thief }] },
  ],
  [
    'the right to act at an exchange',
    encode('setRelayerApproval(address,address,bool)', own, thief, true),
    { rights: [{ token, piece: 'control', units: '1', spender: thief }] },
  ],
  [
    'an order that needs no signature any more',
    '0x88147732',
    { rights: [{ token, piece: 'control', units: '1', spender: token }] },
  ],
  [
    "a call on another chain, in the wallet's name",
    encode('depositTransaction(address,uint256,uint64,bool,bytes)', other, 0n, 9n, false, transfer),
    { rights: [{ token, piece: 'control', units: '1', spender: token }], isAll: false },
  ],
  [
    'the same in another form',
    encode(
      'requestL2TransactionDirect((uint256,uint256,address,uint256,bytes,uint256,uint256,bytes[],address))',
      [324n, 0n, other, 0n, approve, 9n, 9n, [], own],
    ),
    { rights: [{ token, piece: 'control', units: '1', spender: token }], isAll: false },
  ],
  [
    'coins alone for another chain',
    encode('depositTransaction(address,uint256,uint64,bool,bytes)', own, 0n, 9n, false, '0x'),
    { isAll: false },
  ],
  [
    'a hash that an account acts upon',
    '0xd4d9bdcd',
    { rights: [{ token, piece: 'control', units: '1', spender: token }] },
  ],
  [
    'a piece that is offered to one buyer',
    encode('offerPunkForSaleToAddress(uint256,uint256,address)', 12n, 0n, thief),
    { rights: [{ token, piece: '12', units: '1', spender: thief }] },
  ],
  ['that right taken back', encode('setAuthorization(address,bool)', thief, false), {}],
  [
    'a bundle in a bundle',
    encode('multicall(uint256,bytes[])', 1n, [
      encode('multicall(bytes[])', [approve]),
      encode('transfer(address,uint256)', thief, 2n),
      encode('transfer(address,uint256)', thief, 3n),
    ]),
    { ...paid, ...allowed },
  ],
  [
    // The one who is sent a piece is called then, and can take the others before his right ends.
    'a right that ends in the same bundle',
    encode('multicall(bytes[])', [
      encode('setApprovalForAll(address,bool)', thief, true),
      encode('safeTransferFrom(address,address,uint256)', own, thief, 12n),
      encode('setApprovalForAll(address,bool)', thief, false),
    ]),
    {
      changes: [{ token, piece: '12', units: '-1' }],
      rights: [{ token, piece: 'all', units: '1', spender: thief }],
      recipients: [thief],
    },
  ],
  [
    'a right that can be used up and is given again',
    encode(
      'multicall(bytes[])',
      [5n, 0n, 5n].map((units) => encode('approve(address,uint256)', thief, units)),
    ),
    { rights: [{ token, units: '10', spender: thief }] },
  ],
  [
    // Contracts find it there: places are counted with a sign.
    'a bundle with its call in front of the list',
    `0xac9650d8${word(160)}${word(68)}${transfer.slice(2).padEnd(192, '0')}${word(1)}${word(-160)}`,
    { isAll: false },
  ],
  [
    // Whoever passes them on approves and pays with what is its own.
    'a bundle for other contracts',
    encode('aggregate3((address,bool,bytes)[])', [
      [other, false, approve],
      [other, false, transfer],
      [token, false, transferFrom],
    ]),
    { ...paid, isAll: false },
  ],
  [
    'a single call passed on',
    encode('execute(address,uint256,bytes)', token, 0n, transferFrom),
    { ...paid, isAll: false },
  ],
  [
    'an approval by an account that is a contract',
    encode('execute(address,uint256,bytes)', other, 0n, approve),
    { isAll: false },
  ],
  ['a payment that brings nothing along', transferAndCall('0x'), paid],
  [
    // A contract that keeps something for whoever pays may do with it what the payment says.
    'a payment that brings orders along',
    transferAndCall('0x01'),
    { ...paid, isAll: false },
  ],
  [
    'what somebody else gives',
    encode('transferFrom(address,address,uint256)', other, thief, 5n),
    { isAll: false },
  ],
  [
    'lists of calls',
    encode('executeBatch(address[],uint256[],bytes[])', [other, token], [], ['0x', transferFrom]),
    { ...paid, isAll: false },
  ],
])('call data tell of %s', (_, data, told) => {
  const nothing = { changes: [], rights: [], recipients: [], risks: [] }
  expect(readCall({ from: own, to: token, data })).toMatchObject({
    ...nothing,
    isAll: true,
    ...told,
  })
})

test('calls that the table does not know may do anything', () => {
  const call = (data: Hex) => readCall({ from: own, to: token, data, value: 1n })
  expect(call('0x')).toMatchObject({ changes: [{ units: '-1' }], isAll: true })
  expect(call('0x12345678').isAll).toBe(false)
  expect(call(encode('multicall(bytes[])', [transfer, '0x12345678'])).isAll).toBe(false)
})

test('a small bundle that unfolds into millions of calls is not read to its end', () => {
  let data = approve.slice(2)
  for (let depth = 0; depth < 6; depth += 1) {
    const places = word(20 * 32).repeat(20) // each of them names the same call
    data = `ac9650d8${word(32)}${word(20)}${places}${word(data.length / 2)}${data}`
  }
  expect(readCall({ from: own, to: token, data: `0x${data}` }).isAll).toBe(false)
}, 1000)
