import { bytesToHex } from '@noble/hashes/utils.js'
import { TronWeb } from 'tronweb'
import { expect, test, vi } from 'vitest'
import { keysOfPhrase } from '../privatekey/derive'
import { keySigner } from '../privatekey/keySigner'
import { sendTron, signTronMessage, signTronTransaction, tronAddress } from './tron'

const signer = keySigner(keysOfPhrase(`${'abandon '.repeat(11)}about`))
const own = signer.addresses.TRX ?? ''
const OTHER = 'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t'
const STRANGER = bytesToHex(tronAddress('TEkxiTehnzSmSe2XqrBj4w32RUN966rdz8'))

const NOW = 1_700_000_000_000
const tronWeb = new TronWeb({ fullHost: 'http://localhost' })
const blockHeader = {
  ref_block_bytes: 'f1e2',
  ref_block_hash: '0102030405060708',
  expiration: NOW + 60_000,
  timestamp: NOW,
}
const payment = await tronWeb.transactionBuilder.sendTrx(OTHER, 1234567, own, { blockHeader })
async function contractCall(callValue = 0) {
  const { transaction } = await tronWeb.transactionBuilder.triggerSmartContract(
    OTHER,
    'transfer(address,uint256)',
    { txLocal: true, blockHeader, feeLimit: 24_000 * 100, callValue },
    [
      { type: 'address', value: own },
      { type: 'uint256', value: '1500000' },
    ],
    own,
  )
  return transaction
}
const [call, paidCall] = [await contractCall(), await contractCall(5_000_000)]

/** A node that has just made the block above and tells what a wallet asks before it pays. */
function answer(path: string, body: { data?: string }) {
  switch (path) {
    case '/wallet/getnowblock':
      return {
        blockID: `${'00'.repeat(8)}0102030405060708${'00'.repeat(16)}`,
        block_header: { raw_data: { number: 0x3f1e2, timestamp: NOW } },
      }
    case '/wallet/getaccount':
      return { address: 'known', balance: 100_000_000 }
    case '/wallet/triggerconstantcontract': {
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

test('payments have the very bytes of the usual encoder', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: NOW })
  const sent: string[] = []
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const path = new URL(String(url)).pathname
    const body = JSON.parse(String(init?.body))
    if (path === '/wallet/broadcasthex') sent.push(body.transaction)
    return Response.json(answer(path, body))
  })
  const job = { node: 'http://node', signer, ensureInTime() {} }
  expect(await sendTron(job, { to: OTHER, amount: '1.234567' })).toBe(payment.txID)
  expect(await sendTron(job, { to: own, amount: '1.5', tokenAddress: OTHER })).toBe(call.txID)
  expect(sent[0]).toContain(payment.raw_data_hex)
  expect(sent[1]).toContain(call.raw_data_hex)
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('a signed page transaction is one that the chain accepts from the wallet', async () => {
  for (const transaction of [payment, call]) {
    const signed = await signTronTransaction(signer, transaction as never)
    expect(signed.txID).toBe(transaction.txID)
    expect(tronWeb.trx.ecRecover(signed as never)).toBe(own)
  }
})

const shown = (type: string, value: object) => ({
  raw_data: { contract: [{ type, parameter: { value } }] },
})
const { value } = payment.raw_data.contract[0]?.parameter ?? { value: {} }
test.each([
  ['another recipient', payment, shown('TransferContract', { ...value, to_address: STRANGER })],
  ['a smaller amount', payment, shown('TransferContract', { ...value, amount: 1 })],
  ['no amount', payment, shown('TransferContract', { ...value, amount: undefined })],
  ['a harmless kind', payment, shown('VoteWitnessContract', {})],
  ['another contract', call, shown('TriggerSmartContract', { contract_address: STRANGER })],
  [
    'no coins that go along',
    { ...call, raw_data_hex: paidCall.raw_data_hex },
    { raw_data: call.raw_data },
  ],
  ['nothing', payment, { raw_data: undefined }],
])('a page that shows %s gets no signature', async (_, transaction, half) => {
  await expect(signTronTransaction(signer, { ...transaction, ...half } as never)).rejects.toThrow(
    '前后不一致',
  )
})

test('a signed text names the wallet', async () => {
  const signature = await signTronMessage(signer, 'Hi 你好')
  expect(await tronWeb.trx.verifyMessageV2('Hi 你好', signature)).toBe(own)
})
