/*
 * Tests how Tron transactions and messages are built, decoded, previewed and signed. TronWeb
 * serves as the reference: it builds a payment and a contract call from a fixed block, and the
 * wallet's own code has to produce the same bytes from a fake node that reports that block. The
 * later tests assemble raw transactions field by field, including malformed ones that TronWeb
 * wouldn't build, and pass them to the decoder, the sheet, the preview or the signer. Tests that
 * replace `fetch` restore it at their end, because the spy is global.
 */
import { bytesToHex, concatBytes, hexToBytes } from '@noble/hashes/utils.js'
import { TronWeb } from 'tronweb'
import { expect, test, vi } from 'vitest'
import { readTronTransaction } from '../../src/chains/tronTransaction'
import { tronRows } from '../../src/dapp/requests/tronRows'
import { keysOfPhrase } from '../privatekey/derive'
import { keySigner } from '../privatekey/keySigner'
import { previewTron } from './previewTron'
import { encodeMessage, type Field } from './protobuf'
import { pay, signTronMessage, signTronTransaction, tronAddress, tronRawData } from './tron'

const signer = keySigner(keysOfPhrase(`${'abandon '.repeat(11)}about`))
const own = signer.addresses.TRX ?? ''
/**
 * Serves as payee, token contract and approved spender, depending on the test.
 */
const OTHER = 'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t'

const NOW = 1_700_000_000_000
const tronWeb = new TronWeb({ fullHost: 'http://localhost' })
/**
 * Has to agree with the block from `respond`: the reference bytes are the low 16 bits of the block
 * number, 0x3f1e2 → f1e2, and the reference hash is bytes 8 to 15 of the block ID. With a given
 * header, TronWeb doesn't have to fetch a block.
 */
const blockHeader = {
  ref_block_bytes: 'f1e2',
  ref_block_hash: '0102030405060708',
  expiration: NOW + 60_000,
  timestamp: NOW,
}
const payment = await tronWeb.transactionBuilder.sendTrx(OTHER, 1234567, own, { blockHeader })
/**
 * Builds the reference token transfer locally, without a node. The fee limit is part of the signed
 * bytes, so `pay` has to arrive at the same 2,400,000 sun. Its 24,000 energy is the 20,000 that
 * `respond` reports plus a fifth.
 */
async function contractCall() {
  const { transaction } = await tronWeb.transactionBuilder.triggerSmartContract(
    OTHER,
    'transfer(address,uint256)',
    { txLocal: true, blockHeader, feeLimit: 24_000 * 100 },
    [
      { type: 'address', value: own },
      { type: 'uint256', value: '1500000' },
    ],
    own,
  )
  return transaction
}
const call = await contractCall()

/** Responds like a node with the block above and an existing account. */
function respond(path: string, body: { data?: string }) {
  switch (path) {
    case '/wallet/getnowblock':
      return {
        blockID: `${'00'.repeat(8)}0102030405060708${'00'.repeat(16)}`,
        block_header: { raw_data: { number: 0x3f1e2, timestamp: NOW } },
      }
    case '/wallet/getaccount':
      return { address: 'known', balance: 100_000_000 }
    case '/wallet/triggerconstantcontract': {
      // 313ce567 is the selector of `decimals()`. The answer 6 turns the amount 1.5 into the
      // 1,500,000 units of the reference call. Other calls, such as one for a balance, get a
      // number large enough for the transfer.
      const result = body.data === '313ce567' ? 6n : 10n ** 12n
      const constant_result = [result.toString(16).padStart(64, '0')]
      return { result: { result: true }, energy_used: 20_000, constant_result }
    }
    case '/wallet/broadcasthex':
      return { result: true }
    default:
      return {}
  }
}

test('payments are encoded like by the official library', async () => {
  // Only the date is fake. Real timers keep running, so code that waits for one can't hang.
  vi.useFakeTimers({ toFake: ['Date'], now: NOW })
  const sent: string[] = []
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const path = new URL(String(url)).pathname
    const body = JSON.parse(String(init?.body))
    if (path === '/wallet/broadcasthex') sent.push(body.transaction)
    return Response.json(respond(path, body))
  })
  const job = { userId: 1, node: 'http://node', signer, shownFee: 100, ensureInTime() {} }
  // A transaction ID is the SHA-256 hash of the raw data, so equal IDs mean that every byte
  // agrees, including expiration and fee limit.
  expect(await pay(job, { to: OTHER, amount: '1.234567' })).toBe(payment.txID)
  expect(await pay(job, { to: own, amount: '1.5', tokenAddress: OTHER })).toBe(call.txID)
  // The broadcast hex wraps the raw data together with the signature, hence `toContain` instead of
  // equality.
  expect(sent[0]).toContain(payment.raw_data_hex)
  expect(sent[1]).toContain(call.raw_data_hex)
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test("the fee limit doesn't trust a node about free energy", async () => {
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const path = new URL(String(url)).pathname
    // Spread last, these values replace the honest ones in every answer. The node claims a billion
    // units of available energy for a call that uses five million. If `pay` deducted the claimed
    // energy, the call would look free and the shown fee would seem sufficient.
    const dishonest = { EnergyLimit: 1e9, energy_used: 5_000_000, balance: 1e9 }
    return Response.json({ ...respond(path, JSON.parse(String(init?.body))), ...dishonest })
  })
  const job = { userId: 1, node: 'http://node', signer, shownFee: 30, ensureInTime() {} }
  const payment = pay(job, { to: own, amount: '1.5', tokenAddress: OTHER })
  await expect(payment).rejects.toMatchObject({ code: 'FEE_ROSE' })
  vi.restoreAllMocks()
})

test("the signature of a site's transaction is valid for the wallet", async () => {
  for (const transaction of [payment, call]) {
    const signed = await signTronTransaction(signer, transaction as never)
    expect(signed.txID).toBe(transaction.txID)
    // Recovers the address from the signature and the transaction ID, so this fails if another key
    // or another hash was signed.
    expect(tronWeb.trx.ecRecover(signed as never)).toBe(own)
  }
})

test("a site's transaction is decoded from the signed bytes", () => {
  const expected = { kind: 'TransferContract', owner: own, to: OTHER, sun: 1_234_567n }
  expect(readTronTransaction(payment.raw_data_hex)).toMatchObject(expected)
  const contractCall = { kind: 'TriggerSmartContract', contract: OTHER }
  // a9059cbb is the selector of `transfer(address,uint256)`. The decoded data has no 0x prefix.
  expect(readTronTransaction(call.raw_data_hex)).toMatchObject({
    ...contractCall,
    data: expect.stringMatching(/^a9059cbb/),
  })
})

const block = respond('/wallet/getnowblock', {}) as Parameters<typeof tronRawData>[0]
const transfer = { type: 1, name: 'TransferContract' }
const to = tronAddress(OTHER)
/**
 * Pairs of protobuf field number and value for a transfer: owner, payee and amount in sun. Tests
 * reorder, repeat or replace them to get unusual encodings.
 */
const fields: Field[] = [
  [1, tronAddress(own)],
  [2, to],
  [3, 10],
]
const raw = (contract: typeof transfer, value: Field[], feeLimit = 0n) =>
  tronRawData(block, contract, encodeMessage(value), feeLimit)
/**
 * A valid payment of 10 sun, the baseline for the altered transactions below.
 */
const plain = raw(transfer, fields)

// A block takes three seconds, so 288,000 blocks are 864,000 seconds, or 10 days. Without field 6,
// the lock lasts the default of 3 days.
test.each([
  ['for the given number of blocks', [[6, 288_000]], '10 天'],
  ['for the default time', [], '3 天'],
] as [string, Field[], string][])(
  'the sheet shows that lent coins are locked %s',
  async (_, period, v) => {
    const delegation: Field[] = [[1, tronAddress(own)], [3, 10], [4, to], [5, 1], ...period]
    const rawData = bytesToHex(raw({ type: 57, name: 'DelegateResourceContract' }, delegation))
    const { rows } = tronRows(readTronTransaction(rawData), (text) => text)
    expect(rows).toContainEqual({ k: '有效期', v })
    expect((await previewTron('http://node', rawData)).risks).toHaveLength(1)
  },
)

// Columns: title, contract number, contract name, fields after the owner, expected number of
// risks, expected changes. An empty list of changes is a strict expectation, too, because
// `toMatchObject` compares the length of arrays.
test.each<[string, number, string, Field[], number, object[]]>([
  ['stakes', 54, 'FreezeBalanceV2Contract', [[2, 10]], 0, [{ units: '-10' }]],
  ['ends a stake', 55, 'UnfreezeBalanceV2Contract', [[2, 10]], 0, []],
  ['withdraws a stake', 56, 'WithdrawExpireUnfreezeContract', [], 0, []],
  ['collects rewards', 13, 'WithdrawBalanceContract', [], 0, []],
  [
    'votes',
    4,
    'VoteWitnessContract',
    [
      [
        2,
        encodeMessage([
          [1, to],
          [2, 10],
        ]),
      ],
    ],
    0,
    [],
  ],
  [
    'calls an unknown contract',
    31,
    'TriggerSmartContract',
    [
      [2, to],
      [4, to],
    ],
    1,
    [],
  ],
])('a user who %s needs the tick only if the result is unknown', async (...row) => {
  const [, type, name, contractFields, ticks, changes] = row
  const rawData = bytesToHex(raw({ type, name }, [[1, tronAddress(own)], ...contractFields]))
  // Lacks the `result: true` of a successful call, so the outcome of the contract call stays
  // unknown. The other rows need no simulation by the node to be understood.
  vi.spyOn(globalThis, 'fetch').mockResolvedValue(Response.json({ result: {} }))
  const simulation = await previewTron('http://node', rawData)
  vi.restoreAllMocks()
  expect(simulation.risks).toHaveLength(ticks)
  expect(simulation.changes).toMatchObject(changes)
})

test('an NFT is not shown as an amount of tokens', async () => {
  const contract = tronAddress(OTHER)
  // Tron addresses have a prefix byte before the 20 bytes that contracts use, so `slice(1)`
  // removes it. Each argument then fills a word of 64 hex digits.
  const words = [contract.slice(1), Uint8Array.of(7)].map((word) =>
    bytesToHex(word).padStart(64, '0'),
  )
  // 095ea7b3 is `approve(address,uint256)`, which tokens and NFTs share. The bytes alone don't
  // tell whether 7 is an amount or an ID, so the node's answer decides: a returned 1 means NFT
  // number 7, a failed call means 7 units.
  const approveCall = hexToBytes(`095ea7b3${words.join('')}`)
  const rawData = raw({ type: 31, name: 'TriggerSmartContract' }, [
    [1, tronAddress(own)],
    [2, contract],
    [4, approveCall],
  ])
  const approval = { token: OTHER, spender: OTHER }
  for (const [answer, expected] of [
    [
      { result: { result: true }, constant_result: ['1'.padStart(64, '0')] },
      { tokenId: '7', units: '1' },
    ],
    [{ result: { code: 'CONTRACT_EXE_ERROR' } }, { units: '7' }],
  ]) {
    vi.spyOn(globalThis, 'fetch').mockResolvedValue(Response.json(answer))
    const { approvals } = await previewTron('http://node', bytesToHex(rawData))
    expect(approvals).toEqual([{ ...approval, ...expected }])
  }
  vi.restoreAllMocks()
})

test('a fee limit of thousands of TRX needs the tick', async () => {
  // In sun, a millionth of a TRX: 15,000 TRX needs the tick, 150 TRX doesn't.
  for (const [limit, risks] of [
    [15_000_000_000n, 1],
    [150_000_000n, 0],
  ] as const) {
    const simulation = await previewTron('http://node', bytesToHex(raw(transfer, fields, limit)))
    expect(simulation.risks).toHaveLength(risks)
  }
})

/**
 * Field 10 of the raw data holds the memo. Protobuf messages can be joined by appending their
 * bytes, so adding this to `plain` gives a payment with a memo. It is 503 bytes long (one for the
 * tag, two for the length, 500 of content) and raises the maximum fee by 1.503 TRX.
 */
const memo = encodeMessage([[10, new Uint8Array(500)]])
test.each([
  ['a payment, which may activate an account', plain, '≤ 1.365 TRX'],
  ['a payment with a memo', concatBytes(plain, memo), '≤ 2.868 TRX'],
  ['a call', hexToBytes(call.raw_data_hex), '≤ 2.745 TRX'],
])('the sheet shows the maximum fee for %s', (_, rawData, v) => {
  const { rows } = tronRows(readTronTransaction(bytesToHex(rawData)), (text) => text)
  expect(rows).toContainEqual({ k: '网络费', v })
})

test('the sheet shows the memo of a payment', () => {
  const payment = concatBytes(plain, encodeMessage([[10, '=:BTC.BTC:bc1thief']]))
  const { rows } = tronRows(readTronTransaction(bytesToHex(payment)), (text) => text)
  expect(rows).toContainEqual({ k: '附言', v: '=:BTC.BTC:bc1thief' })
})

// Each row changes one aspect of a payment. Protobuf decoders usually let the last value of a
// repeated field win, so two amounts could be displayed as one sum and executed as another. Such
// input has to be refused, not interpreted.
test.each([
  // The chain would read 5,000 TRX where another decoder reads 10 sun.
  [
    'an amount as a number and as bytes',
    raw(transfer, [[3, 5_000_000_000], ...fields.slice(0, 2), [3, to]]),
  ],
  ['two amounts', raw(transfer, [...fields, [3, 5_000_000_000]])],
  ['two contracts', concatBytes(plain, plain)],
  ['an unknown field', raw(transfer, [...fields, [9, 1]])],
  [
    "a change of the account's permissions",
    raw({ type: 46, name: 'AccountPermissionUpdateContract' }, fields),
  ],
  ['a type that contradicts its number', raw({ type: 1, name: 'TriggerSmartContract' }, fields)],
  ['the account of another owner', raw(transfer, [[1, to], ...fields.slice(1)])],
  ['a fee of 5,000 TRX', raw(transfer, fields, 5_000_000_000n)],
])("a site's transaction with %s is not signed", async (_, rawData) => {
  const signed = (bytes: Uint8Array) =>
    signTronTransaction(signer, { raw_data_hex: bytesToHex(bytes) })
  // The control: the unaltered payment is signed, so a rejection below comes from the alteration
  // and not from the setup.
  await expect(signed(plain)).resolves.toHaveProperty('signature')
  await expect(signed(rawData)).rejects.toThrow()
})

test('the signer of a text can be recovered', async () => {
  const signature = await signTronMessage(signer, 'Hi 你好')
  expect(await tronWeb.trx.verifyMessageV2('Hi 你好', signature)).toBe(own)
  // The old format takes the message as hex, here the bytes of "Hi" and a line break, and puts a
  // different prefix before them than the current one.
  const oldFormat = await signTronMessage(signer, '0x48690a', true)
  expect(await tronWeb.trx.verifyMessage('0x48690a', oldFormat, own)).toBe(true)
})

test('bytes that are also a valid text message are not signed', async () => {
  // The old prefix ends in a fixed "32", while the current one ends in the length of the text.
  // Old-format bytes that start with "5" and continue with 325 characters therefore read as "325"
  // and a text of that length, a valid message in the current format. With "6" the length would be
  // 326, which doesn't match the 325 characters, so signing is allowed.
  const text = 'other.example wants you to sign in'.padEnd(325)
  const bytes = (text: string) => bytesToHex(new TextEncoder().encode(text))
  await expect(signTronMessage(signer, bytes(`5${text}`), true)).rejects.toThrow()
  await expect(signTronMessage(signer, bytes(`6${text}`), true)).resolves.toMatch(/^0x/)
})
