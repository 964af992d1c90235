/*
 * Runs the local Tron chain through its HTTP API with TronWeb as the client, so transactions are
 * built, signed and read the way a wallet would do it. The helpers build and sign a transfer,
 * send() broadcasts it and turns a refusal into an exception, and the tests wait for settlement
 * before they compare balances. All tests share the service in chains. The first one replaces it
 * by a restart and so must not be concurrent, while the later ones overlap and stay independent
 * through fresh accounts.
 */
import { bytesToHex } from '@noble/hashes/utils.js'
import { TronWeb, type Types } from 'tronweb'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { USDT_TRON } from '../../../src/chains/stablecoins'
import { testChains, walletOf } from '../testService'

let chains: Awaited<ReturnType<typeof testChains>>
beforeAll(async () => {
  chains = await testChains()
})
// Reads the variable only after the tests, so it ends the restarted service and not the one from
// beforeAll.
afterAll(() => chains.end())

async function person() {
  const { privateKey, address } = await TronWeb.createAccount()
  // Creates a client per call because a restart replaces chains; a stored client would keep the
  // earlier URL.
  const web = () => new TronWeb({ fullHost: `${chains.url}/chain/tron`, privateKey })
  return { web, address: address.base58, privateKey }
}
type Person = Awaited<ReturnType<typeof person>>

type Signed = Types.SignedTransaction
/**
 * Amounts are in sun, a millionth of a TRX: 5_123_456 is 5.123456 TRX. TronWeb derives the sender
 * from the client's private key.
 */
const pay = async ({ web }: Person, to: string, sun: number) =>
  web().trx.sign(await web().transactionBuilder.sendTrx(to, sun))

/**
 * Units are millionths of a USDT. The default fee limit of 20 TRX leaves room for the 13 TRX of
 * energy that a first transfer costs.
 */
async function payToken(
  { web, address }: Person,
  to: string,
  units: number,
  feeLimit = 20_000_000,
) {
  const { transaction } = await web().transactionBuilder.triggerSmartContract(
    USDT_TRON,
    'transfer(address,uint256)',
    { feeLimit },
    [
      { type: 'address', value: to },
      { type: 'uint256', value: units },
    ],
    address,
  )
  return web().trx.sign(transaction)
}

async function send(signed: Signed): Promise<string> {
  const response = await fetch(`${chains.url}/chain/tron/wallet/broadcasttransaction`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(signed),
  })
  const { result, code, txid } = (await response.json()) as Record<string, string>
  // A refusal also arrives as JSON, so its code becomes the error message that the tests match
  // with toThrow.
  if (!result) throw new Error(code)
  return txid as string
}

test('coin and token transfers change both balances and survive a restart', async () => {
  const sender = await person()
  const { address: recipient, web } = await person()
  await chains.addStarterBalances(walletOf(sender.address))

  const coin = await send(await pay(sender, recipient, 5_123_456))
  const token = await send(await payToken(sender, recipient, 1_500_001))
  // Broadcasting only stores the transaction; it is executed for good with the next block, so
  // there are no confirmations yet.
  expect(await chains.status('TRX', coin)).toEqual({ status: 'pending', confirmations: 0 })
  // Restarts while both transfers are pending. They can only settle because the chain schedules
  // the ledger's pending transactions again when it starts.
  chains = await chains.restart()
  expect((await chains.settled('TRX', coin)).status).toBe('confirmed')
  await chains.settled('TRX', token)

  expect(await chains.amount(recipient, 'TRX', 'TRX')).toBe('5.123456')
  expect(await chains.amount(recipient, 'TRX', 'USDT')).toBe('1.500001')
  // The sender starts with 200 USDT and 300 TRX: 200 - 1.500001 leaves 198.499999, and 300 -
  // 5.123456 - 1.1 - 13 leaves 280.776544.
  expect(await chains.amount(sender.address, 'TRX', 'USDT')).toBe('198.499999')
  // Opening an account costs 1.1 TRX, the energy for the first token transfer 13 TRX.
  expect(await chains.amount(sender.address, 'TRX', 'TRX')).toBe('280.776544')
  expect(await web().trx.getBalance(recipient)).toBe(5_123_456)
  // Newest first. The array must also match in length, so a duplicate entry after the restart
  // would fail here.
  expect(await chains.history(walletOf(recipient))).toMatchObject([
    { hash: token, from: sender.address, to: recipient, symbol: 'USDT', amount: '1.500001' },
    { hash: coin, from: sender.address, to: recipient, symbol: 'TRX', amount: '5.123456' },
  ])
  const page = await fetch(`${chains.url}/chain/explorer/TRX/transaction/${coin}`)
  expect(await page.text()).toContain('5.123456 TRX')
})

test.concurrent('rejected transactions change no balance', async () => {
  const sender = await person()
  const stranger = await person()
  const { address: recipient } = await person()
  await chains.fund({ chain: 'TRX', address: sender.address, amount: '10' })
  await chains.fund({ chain: 'TRX', address: recipient, amount: '1' })
  const good = await pay(sender, recipient, 6_000_000)
  // With 10 TRX in the account, 7 TRX are affordable at this point, so the balance can't be the
  // reason when this transaction is refused with a wrong signature.
  const unsigned = await sender.web().transactionBuilder.sendTrx(recipient, 7_000_000)
  const senderWeb = sender.web()

  // Changes just the block hash. The expiration has to stay valid because the chain checks it
  // before the block reference.
  const otherChain = await senderWeb.transactionBuilder.sendTrx(recipient, 5, sender.address, {
    blockHeader: { ...unsigned.raw_data, ref_block_hash: 'ab'.repeat(8) },
  } as object)
  const expired = await senderWeb.transactionBuilder.sendTrx(recipient, 5, sender.address, {
    blockHeader: { ...unsigned.raw_data, expiration: Date.now() - 1, timestamp: Date.now() - 9 },
  } as object)
  // Has the length of a real signature, 64 bytes plus a recovery byte, but doesn't belong to the
  // sender's key.
  const forged = { ...unsigned, signature: [`${'12'.repeat(64)}1b`] } as Signed
  // If TronWeb refuses to sign with a key that isn't the owner's, the forged transaction takes its
  // place, and SIGERROR is still the expected answer.
  const byStranger = await stranger
    .web()
    .trx.sign(unsigned, stranger.privateKey)
    .catch(() => forged)
  for (const [what, signed, code] of [
    ['a random signature', forged, 'SIGERROR'],
    ["a stranger's signature", byStranger, 'SIGERROR'],
    [
      'an insufficient balance',
      await pay(sender, recipient, 11_000_000),
      'CONTRACT_VALIDATE_ERROR',
    ],
    ['a block of another chain', await senderWeb.trx.sign(otherChain), 'TAPOS_ERROR'],
    ['an expired transaction', await senderWeb.trx.sign(expired), 'TRANSACTION_EXPIRATION_ERROR'],
  ] as const) {
    await expect(send(signed), what).rejects.toThrow(code)
  }

  // Succeeds only if the refused transactions reserved nothing: 6 of the 10 TRX must still be
  // available.
  const txid = await send(good)
  // The chain looks for a known txid before it checks the balance; otherwise the 4 TRX left would
  // lead to a different code.
  await expect(send(good)).rejects.toThrow('DUP_TRANSACTION_ERROR')
  // The same 7 TRX are no longer affordable, because the pending transfer is already subtracted:
  // 10 - 6 = 4.
  await expect(send(await senderWeb.trx.sign(unsigned))).rejects.toThrow('CONTRACT_VALIDATE_ERROR')
  await chains.settled('TRX', txid)
  // The recipient had 1 TRX and receives 6. Funding it beforehand keeps the cost of opening an
  // account out of the sender's result.
  expect(await chains.amount(recipient, 'TRX', 'TRX')).toBe('7')
  expect(await chains.amount(sender.address, 'TRX', 'TRX')).toBe('4')
})

test.concurrent('a fee credit pays for transactions and cannot be transferred', async () => {
  const sender = await person()
  const { address: recipient } = await person()
  await chains.fund({ chain: 'TRX', address: sender.address, token: 'USDT', amount: '1' })
  const credit = { chain: 'TRX', address: sender.address, amount: '15' }
  await chains.lendFee({ name: 'first', ...credit })
  // Even 1 sun is refused, since the sender has no coins of its own and the credit counts only
  // towards fees.
  await expect(send(await pay(sender, recipient, 1))).rejects.toThrow('CONTRACT_VALIDATE_ERROR')
  const token = await send(await payToken(sender, recipient, 1_000_000))
  expect((await chains.settled('TRX', token)).status).toBe('confirmed')
  // The node's balance includes the credit, 15 - 13 = 2 TRX, whereas chains.amount below reports
  // own coins only.
  expect(await sender.web().trx.getBalance(sender.address)).toBe(2_000_000)
  expect(await chains.amount(sender.address, 'TRX', 'TRX')).toBe('0')

  // The sender's own coins can be sent completely.
  await chains.fund({ chain: 'TRX', address: sender.address, amount: '4' })
  // Fees of this transfer come out of the remaining credit, so the full 4 TRX arrive.
  await chains.settled('TRX', await send(await pay(sender, recipient, 4_000_000)))
  expect(await chains.amount(recipient, 'TRX', 'TRX')).toBe('4')
  expect(await chains.amount(sender.address, 'TRX', 'TRX')).toBe('0')
})

test.concurrent('a token transfer that fails on the chain only costs its energy', async () => {
  const sender = await person()
  const { address: recipient } = await person()
  await chains.fund({ chain: 'TRX', address: sender.address, amount: '30' })
  await chains.fund({ chain: 'TRX', address: sender.address, token: 'USDT', amount: '1' })

  // One unit more than the sender owns. The API builds the transaction although its trial call
  // reverts, so the failure happens on the chain.
  const tooMuch = await send(await payToken(sender, recipient, 1_000_001))
  // The amount is covered here, but a fee limit of 1 TRX is too low for the energy.
  const tooCheap = await send(await payToken(sender, recipient, 1_000_000, 1_000_000))
  expect((await chains.settled('TRX', tooMuch)).status).toBe('failed')
  expect((await chains.settled('TRX', tooCheap)).status).toBe('failed')
  expect(await chains.amount(sender.address, 'TRX', 'USDT')).toBe('1')
  // Of 30 TRX, more than 1 must be gone, which shows that failed transfers are charged although no
  // tokens moved.
  expect(Number(await chains.amount(sender.address, 'TRX', 'TRX'))).toBeLessThan(29)
  // Three zero bytes are no valid transaction. The answer must still be regular JSON with a
  // negative result.
  const raw = bytesToHex(new Uint8Array(3))
  const response = await fetch(`${chains.url}/chain/tron/wallet/broadcasthex?transaction=${raw}`)
  expect(await response.json()).toMatchObject({ result: false })
})
