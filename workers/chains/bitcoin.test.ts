/*
 * Checks the Bitcoin code offline: the bytes that get signed for messages and segwit inputs, and
 * the choice of coins for a payment. The signing tests compare with published IDs, a signature
 * check or the library's own hash, and the coin tests use fixed sizes and fees.
 */
import { schnorr } from '@noble/curves/secp256k1.js'
import { base64, hex } from '@scure/base'
import { Address, OutScript, p2pkh, RawWitness, SigHash, Transaction } from '@scure/btc-signer'
import { expect, test } from 'vitest'
import { digestOf } from '../digestOf'
import { keysOfPhrase } from '../privatekey/derive'
import { keySigner } from '../privatekey/keySigner'
import { chooseInputs, messageTransaction, signBitcoinMessage, witnessPreimage } from './bitcoin'

const scriptOf = (address: string) => OutScript.encode(Address().decode(address))

// The published test vectors of BIP-322.
test.each([
  ['', '1e9654e951a5ba44c8604c4de6c67fd78a27e81dcadcfe1edf638ba3aaebaed6'],
  ['Hello World', '88737ae86f2077145f93cc4b153ae9a1cb8d56afa511988c149c5c8c9d93bddf'],
])('the message %j has its standard transaction', (message, id) => {
  const script = scriptOf('bc1q9vza2e8x573nczrlzms0wvx3gsqjx7vavgkx0l')
  expect(messageTransaction(message, script).id).toBe(id)
})

test('a taproot signature verifies under the address itself', async () => {
  const signer = keySigner(keysOfPhrase(`${'abandon '.repeat(11)}about`))
  const [signature = new Uint8Array()] = RawWitness.decode(
    base64.decode(await signBitcoinMessage(signer, 'Hi 你好')),
  )
  const script = scriptOf(signer.addresses.BTC_TR ?? '')
  const digest = messageTransaction('Hi 你好', script).preimageWitnessV1(0, [script], 0, [0n])
  // A taproot script is two opcode bytes and the 32-byte output key, so the slice leaves the key
  // that the signature must match.
  expect(schnorr.verify(signature, digest, script.slice(2))).toBe(true)
})

test("the data of a segwit signature have the library's hash", () => {
  const script = scriptOf('bc1q9vza2e8x573nczrlzms0wvx3gsqjx7vavgkx0l')
  const transaction = new Transaction({ lockTime: 7 })
  // Index 300 and the amounts beyond 32 bits fill more than one byte, so a wrong byte order or
  // width changes the hash. The differing sequences show whether input 1 gets its own.
  for (const index of [1, 300]) {
    transaction.addInput({ txid: digestOf(script, 'sha256'), index, sequence: 0xfffffffd - index })
  }
  transaction.addOutput({ script, amount: 2n ** 40n + 1n })
  const keyScript = p2pkh(new Uint8Array(33).fill(2)).script
  const preimage = witnessPreimage(transaction, 1, keyScript, 5_000_000_000n)
  expect(digestOf(preimage, 'doubleSha256')).toEqual(
    transaction.preimageWitnessV0(1, keyScript, SigHash.ALL, 5_000_000_000n),
  )
})

const coin = (value: number, confirmed = true) => ({
  txid: hex.encode(new Uint8Array(32)),
  vout: 0,
  value,
  status: { confirmed },
})
/**
 * At rate 10, one input costs (11 + 68 + 31) * 10 = 1,100, or 1,410 with a change output. So
 * 90,000 - 50,000 - 1,410 leaves 38,590.
 */
const size = { input: 68, output: 31, change: 31 }
const fees = { halfHourFee: 10, hourFee: 5, economyFee: 2, minimumFee: 1 }
// In the dust row 1,700 - 1,410 = 290 is below 546, so there is no change. In the last row both
// coins leave 500, less than the 1,780 due at rate 10 but enough for the 356 due at the economy
// rate of 2.
test.each([
  ['one large coin is enough', [coin(9_000), coin(90_000)], 50_000n, [90_000], 38_590n],
  [
    'confirmed coins are spent first',
    [coin(90_000, false), coin(60_000)],
    50_000n,
    [60_000],
    8_590n,
  ],
  [
    'a coin that may carry a collectible is not spent, even if the others are unconfirmed',
    [coin(546), coin(90_000, false)],
    50_000n,
    [90_000],
    38_590n,
  ],
  ['change below the dust limit is added to the fee', [coin(51_700)], 50_000n, [51_700], 0n],
  [
    'a low fee allows to spend all coins',
    [coin(10_000), coin(10_000)],
    19_500n,
    [10_000, 10_000],
    0n,
  ],
])('%s', (_, coins, amount, values, change) => {
  const chosen = chooseInputs(coins, amount, fees, size)
  expect(chosen.inputs.map(({ value }) => value)).toEqual(values)
  expect(chosen.change).toBe(change)
})

// Only 100 is left after the amount, while even the economy rate needs 110 * 2 = 220.
test("coins that don't cover their own fee are insufficient", () => {
  expect(() => chooseInputs([coin(10_000)], 9_900n, fees, size)).toThrow('余额不足')
})
