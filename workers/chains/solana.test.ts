/*
 * Checks what the signing functions of solana.ts accept and refuse, without asking a node.
 * transactionOf builds a real transaction whose fee payer is a relayer and whose transfer comes
 * from the wallet by default, so it has two signature slots and the wallet fills the second. The
 * tests pass such bytes to signSolana and signSolanaMessage, then verify the ed25519 signature or
 * expect part of an error text. The wallet comes from a fixed phrase, so its address is the same
 * in each run.
 */
import { ed25519 } from '@noble/curves/ed25519.js'
import { base58, base64 } from '@scure/base'
import {
  address,
  appendTransactionMessageInstructions,
  type Blockhash,
  compileTransaction,
  createNoopSigner,
  createTransactionMessage,
  getBase64EncodedWireTransaction,
  getTransactionDecoder,
  pipe,
  setTransactionMessageComputeUnitPrice,
  setTransactionMessageFeePayer,
  setTransactionMessageLifetimeUsingBlockhash,
  setTransactionMessagePriorityFeeLamports,
} from '@solana/kit'
import { getTransferSolInstruction } from '@solana-program/system'
import { expect, test } from 'vitest'
import { keysOfPhrase } from '../privatekey/derive'
import { keySigner } from '../privatekey/keySigner'
import { signSolana, signSolanaMessage } from './solana'

const signer = keySigner(keysOfPhrase(`${'abandon '.repeat(11)}about`))
const own = address(signer.addresses.SOL ?? '')
const relayer = address('Es9vMFrzaCERmJfrF4H2FYD4KCoNkY11McCe8BenwNYB')

/** A site's transaction with another fee payer. */
function transactionOf(source = own, microLamports = 0n) {
  // Nothing is sent here, so the blockhash only has to be 32 bytes in base58. The relayer's
  // address serves for that.
  const lifetime = { blockhash: relayer as string as Blockhash, lastValidBlockHeight: 1n }
  const transfer = getTransferSolInstruction({
    source: createNoopSigner(source),
    destination: relayer,
    amount: 5,
  })
  return compileTransaction(
    pipe(
      createTransactionMessage({ version: 0 }),
      (message) => setTransactionMessageFeePayer(relayer, message),
      (message) => setTransactionMessageLifetimeUsingBlockhash(lifetime, message),
      (message) => appendTransactionMessageInstructions([transfer], message),
      (message) => setTransactionMessageComputeUnitPrice(microLamports, message),
    ),
  )
}

test("signing a site's transaction keeps the other signatures", async () => {
  const others = new Uint8Array(64).fill(7)
  const transaction = transactionOf()
  // These 64 bytes need not be a valid signature. signSolana has to hand them back unchanged,
  // because it only sets the wallet's own slot.
  const half = { ...transaction, signatures: { ...transaction.signatures, [relayer]: others } }
  const wire = getBase64EncodedWireTransaction(half as never)
  const signed = getTransactionDecoder().decode(base64.decode(await signSolana(signer, wire)))
  expect(signed.signatures[relayer]).toEqual(others)
  const signature = signed.signatures[own] ?? new Uint8Array()
  const message = Uint8Array.from(transaction.messageBytes)
  expect(ed25519.verify(signature, message, base58.decode(own))).toBe(true)
})

test('a transaction is not signed as a message, without need, or with an absurd fee', async () => {
  // The message contains the wallet's key as the source of the transfer. That is how
  // signSolanaMessage recognises it, even with another version byte.
  const disguised = Uint8Array.from(transactionOf().messageBytes)
  // The second one begins like a future transaction format.
  for (const bytes of [disguised, disguised.with(0, 0x85)]) {
    const message = base64.encode(Uint8Array.from(bytes))
    await expect(signSolanaMessage(signer, message)).rejects.toThrow('已拒绝签名')
  }
  // This text doesn't contain the wallet's key, so only the check for a leading zero byte refuses
  // it.
  const ownership = base64.encode(new TextEncoder().encode('\0Zelvian address ownership\n'))
  await expect(signSolanaMessage(signer, ownership)).rejects.toThrow('不支持')
  const foreign = getBase64EncodedWireTransaction(transactionOf(relayer))
  await expect(signSolana(signer, foreign)).rejects.toThrow('不需要该钱包签名')
  const expensive = getBase64EncodedWireTransaction(transactionOf(own, 10n ** 9n)) // 0.2 SOL
  await expect(signSolana(signer, expensive)).rejects.toThrow('网络费异常高')
  // This version states the priority fee as a total, not as a price per compute unit: 200,000,000
  // lamports are 0.2 SOL.
  const newest = pipe(
    createTransactionMessage({ version: 1 }),
    (message) => setTransactionMessageFeePayer(own, message),
    (message) =>
      setTransactionMessageLifetimeUsingBlockhash(
        { blockhash: relayer as string as Blockhash, lastValidBlockHeight: 1n },
        message,
      ),
    (message) => setTransactionMessagePriorityFeeLamports(200_000_000n, message),
  )
  const dearToo = getBase64EncodedWireTransaction(compileTransaction(newest))
  await expect(signSolana(signer, dearToo)).rejects.toThrow('网络费异常高')

  const text = new TextEncoder().encode('Sign in to example.com 你好')
  const signature = base64.decode(await signSolanaMessage(signer, base64.encode(text)))
  // The signature covers the plain UTF-8 bytes, without any prefix.
  expect(ed25519.verify(signature, text, base58.decode(own))).toBe(true)
})
