/*
 * Tests the local Bitcoin chain over HTTP with transactions that are really built and signed.
 * `person` makes a key with an address, `pay` reads the unspent outputs from the node and signs a
 * payment, and `send` submits it. The tests share one running service in `chains`, which is
 * replaced on a restart, so helpers must read the variable at each call. Amounts are satoshis as
 * bigints in the helpers, but decimal strings of BTC in the balances.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { hexToBytes } from '@noble/curves/utils.js'
import {
  Address,
  NETWORK,
  OutScript,
  p2pkh,
  p2sh,
  p2tr,
  p2wpkh,
  Transaction,
  utils,
} from '@scure/btc-signer'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { testChains, walletOf } from '../testService'

let chains: Awaited<ReturnType<typeof testChains>>
beforeAll(async () => {
  chains = await testChains()
})
afterAll(() => chains.end())

type Kind = 'legacy' | 'wrapped' | 'segwit' | 'taproot'

/**
 * The result keeps all fields of the payment, such as the redeem script of a wrapped address or
 * the internal key of a Taproot one, because `pay` spreads them into each input for signing.
 */
function person(kind: Kind = 'segwit') {
  const privateKey = utils.randomPrivateKeyBytes()
  const publicKey = secp256k1.getPublicKey(privateKey, true)
  const payment = {
    legacy: () => p2pkh(publicKey),
    wrapped: () => p2sh(p2wpkh(publicKey)),
    segwit: () => p2wpkh(publicKey),
    taproot: () => p2tr(utils.pubSchnorr(privateKey), undefined, NETWORK),
  }[kind]()
  return { ...payment, kind, privateKey, address: payment.address as string }
}
type Person = ReturnType<typeof person>

const get = async (path: string) => (await fetch(`${chains.url}/chain/btc${path}`)).text()

/**
 * Spends all outputs of an address. `amount` goes to the recipient, the rest minus the fee back.
 */
async function pay(
  from: Person,
  to: string,
  amount: bigint,
  { fee = 1000n, key = from.privateKey } = {},
) {
  const coins: { txid: string; vout: number; value: number }[] = JSON.parse(
    await get(`/address/${from.address}/utxo`),
  )
  const transaction = new Transaction({ allowLegacyWitnessUtxo: true })
  // Legacy signatures don't cover the input's amount, so the signer wants the whole previous
  // transaction. For the other kinds, amount and script are enough.
  for (const { txid, vout, value } of coins) {
    transaction.addInput({
      ...from,
      txid,
      index: vout,
      ...(from.kind === 'legacy'
        ? { nonWitnessUtxo: hexToBytes(await get(`/tx/${txid}/hex`)) }
        : { witnessUtxo: { amount: BigInt(value), script: from.script } }),
    })
  }
  const total = coins.reduce((sum, { value }) => sum + BigInt(value), 0n)
  transaction.addOutputAddress(to, amount)
  // The change output is left out if nothing remains. That lets a test spend everything with a fee
  // of 0.
  if (total - amount - fee > 0n) transaction.addOutputAddress(from.address, total - amount - fee)
  transaction.sign(key)
  transaction.finalize()
  return transaction
}

/**
 * Also takes a raw string, so that tests can submit altered or malformed data. The node's answer
 * becomes the error message, which the tests match.
 */
async function send(transaction: Transaction | string) {
  const body = typeof transaction === 'string' ? transaction : transaction.hex
  const response = await fetch(`${chains.url}/chain/btc/tx`, { method: 'POST', body })
  if (!response.ok) throw new Error(await response.text())
  return response.text()
}

test.concurrent.each<[Kind, string]>([
  ['legacy', 'BTC'],
  ['wrapped', 'BTC'],
  ['segwit', 'BTC'],
  ['taproot', 'BTC_TR'],
])(
  'a payment from a %s address changes both balances when it is confirmed',
  async (kind, chain) => {
    const sender = person(kind)
    const recipient = person()
    await chains.fund({ chain, address: sender.address, amount: '0.001' })
    await chains.fund({ chain, address: sender.address, amount: '0.002' })

    // Of 300,000 satoshis, 123,456 go to the recipient and 1,000 are the fee, so 175,544 come back
    // as change.
    const txid = await send(await pay(sender, recipient.address, 123_456n))
    expect(await chains.status(chain, txid)).toEqual({ status: 'pending', confirmations: 0 })
    expect(await chains.amount(recipient.address, 'BTC', 'BTC')).toBe('0')
    // Unconfirmed outputs can be spent.
    const next = await send(await pay(recipient, person().address, 100_000n))
    // Only the second payment is awaited. The checks below rely on the first one being confirmed
    // by then, too. The recipient keeps 123,456 - 100,000 - 1,000 = 22,456 satoshis.
    await chains.settled('BTC', next)

    expect(await chains.status(chain, txid)).toMatchObject({ status: 'confirmed' })
    expect(await chains.amount(sender.address, chain, 'BTC')).toBe('0.00175544')
    expect(await chains.amount(recipient.address, 'BTC', 'BTC')).toBe('0.00022456')
    expect(await chains.history(walletOf(sender.address))).toMatchObject([
      { chain, hash: txid, from: sender.address, to: recipient.address, amount: '0.00123456' },
    ])
  },
)

test('rejected transactions change no balance', async () => {
  const sender = person()
  const taproot = person('taproot')
  const to = person().address
  await chains.fund({ chain: 'BTC', address: sender.address, amount: '0.001' })
  await chains.fund({ chain: 'BTC_TR', address: taproot.address, amount: '0.001' })
  const good = await pay(sender, to, 50_000n)

  const refused: [string, string, RegExp][] = []
  // Covers both signature schemes: ECDSA for the SegWit address and Schnorr for Taproot. In both,
  // the signature is the first witness item.
  for (const one of [good, await pay(taproot, to, 50_000n)]) {
    const [signature] = one.getInput(0).finalScriptWitness as [Uint8Array]
    const hex = Buffer.from(signature).toString('hex')
    // Changes one digit in byte 20, which is inside the signature's first number. The encoding
    // stays well-formed, so the signature check itself has to refuse it.
    const other = hex.slice(0, 40) + (hex[40] === '0' ? '1' : '0') + hex.slice(41)
    refused.push(['a changed signature', one.hex.replace(hex, other), /Signature/])
    // Both scripts have the same length, so swapping them in the hex leaves a readable transaction
    // whose signature no longer fits its outputs.
    const script = Buffer.from(OutScript.encode(Address().decode(to))).toString('hex')
    const thief = Buffer.from(OutScript.encode(Address().decode(person().address))).toString('hex')
    refused.push(['a changed recipient', one.hex.replace(script, thief), /Signature/])
  }
  // Correctly signed, but it spends an output that was never created.
  const stranger = new Transaction()
  const coin = { amount: 100_000n, script: sender.script }
  stranger.addInput({ txid: 'ab'.repeat(32), index: 0, witnessUtxo: coin })
  stranger.addOutputAddress(to, 50_000n)
  stranger.sign(sender.privateKey)
  stranger.finalize()
  const oversized = new Transaction()
  const much = { ...coin, amount: 2_000_000n }
  oversized.addInput({ txid: 'ab'.repeat(32), index: 0, witnessUtxo: much })
  // Each output takes 31 bytes, so 3,300 of them exceed the limit of 100,000. The input doesn't
  // exist either, but the size is checked first.
  for (let output = 0; output < 3300; output++) oversized.addOutputAddress(to, 300n)
  oversized.sign(sender.privateKey)
  oversized.finalize()
  refused.push(
    ['too large to relay', oversized.hex, /tx-size/],
    ['an unknown output', stranger.hex, /missing/],
    ['no fee', (await pay(sender, to, 100_000n, { fee: 0n })).hex, /relay fee/],
    ['dust', (await pay(sender, to, 100n)).hex, /dust/],
    ['malformed data', '00ff', /decode/],
  )
  // Must run before `good` is sent. Afterwards its outputs would be spent, and the altered copies
  // would be refused for that reason instead.
  for (const [what, raw, reason] of refused) await expect(send(raw), what).rejects.toThrow(reason)

  // Signed while the output was unspent.
  const second = await pay(sender, person().address, 40_000n)
  const txid = await send(good)
  // The same payment is refused for two reasons in turn: as a conflict while `good` is pending,
  // and as spent once it is confirmed. The restart in between checks that a pending payment still
  // settles.
  await expect(send(second)).rejects.toThrow(/conflict/)
  chains = await chains.restart()
  await chains.settled('BTC', txid)
  await expect(send(second)).rejects.toThrow(/spent/)
  expect(await chains.amount(to, 'BTC', 'BTC')).toBe('0.0005')
  expect(await chains.amount(sender.address, 'BTC', 'BTC')).toBe('0.00049')
})

test('only one of two simultaneous payments can spend the same outputs', async () => {
  const sender = person()
  await chains.fund({ chain: 'BTC', address: sender.address, amount: '0.001' })
  const rivals = [
    await pay(sender, person().address, 40_000n),
    await pay(sender, person().address, 50_000n),
  ]
  // Either payment may win, so the outcomes are sorted before the comparison.
  const outcomes = await Promise.allSettled(rivals.map(send))
  expect(outcomes.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
})
