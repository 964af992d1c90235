/*
 * Turns the bytes of a signed Tron transaction into the fields that execution needs, and recovers
 * who signed it. `readSigned` splits the outer message into raw data and signatures, and
 * `readTransaction` unpacks the contract nested in the raw data. Neither looks at whether a
 * signature is valid; `signerOf` yields an address to compare with `owner`.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { keccak_256 } from '@noble/hashes/sha3.js'
import { bytesToHex } from '@noble/hashes/utils.js'
import { encodeMessage } from '../../../workers/chains/protobuf'
import { tronAddress } from './address'
import { readMessage } from './protobuf'

const kinds: Record<string, string> = { 1: 'TransferContract', 31: 'TriggerSmartContract' }

/** The decoded transaction. Amounts are in sun. */
export type TronTransaction = ReturnType<typeof readTransaction>

export function readTransaction(rawData: Uint8Array, signatures: Uint8Array[]) {
  const raw = readMessage(rawData)
  const [contract, ...more] = raw.all(11).map(readMessage)
  if (!contract || more.length) throw new Error('Expected exactly one contract')
  // An unlisted number gives undefined. The returned `kind` is also undefined if the type URL
  // names another kind, and `execute` then refuses the transaction.
  const kind = kinds[String(contract.number(1))]
  const parameter = readMessage(contract.bytes(2))
  const typeUrl = new TextDecoder().decode(parameter.bytes(1))
  const value = readMessage(parameter.bytes(2))
  const isCall = kind === 'TriggerSmartContract'
  return {
    rawData,
    signatures,
    txid: bytesToHex(sha256(rawData)),
    refBlockBytes: raw.bytes(1),
    refBlockHash: raw.bytes(4),
    expiration: Number(raw.number(8)),
    timestamp: Number(raw.number(14)),
    feeLimit: raw.number(18),
    kind: typeUrl === `type.googleapis.com/protocol.${kind}` ? kind : undefined,
    typeUrl,
    owner: tronAddress(value.bytes(1)),
    /** The recipient, or the contract that is called. */
    to: tronAddress(value.bytes(2)),
    amount: value.number(3),
    data: isCall ? value.bytes(4) : new Uint8Array(),
    /** The bandwidth that it uses, including 64 bytes for its result. */
    size: BigInt(serialize(rawData, signatures).length + 64),
  }
}

/**
 * Uses the same layout that `readSigned` expects. A 65-byte signature takes 67 bytes with its tag
 * and length, and these count towards `size`.
 */
export const serialize = (rawData: Uint8Array, signatures: Uint8Array[]) =>
  encodeMessage([
    [1, rawData],
    ...signatures.map((signature): [number, Uint8Array] => [2, signature]),
  ])

export function readSigned(bytes: Uint8Array): TronTransaction {
  const message = readMessage(bytes)
  return readTransaction(message.bytes(1), message.all(2))
}

/** Returns the signer's address, or undefined if the signature is invalid. */
export function signerOf({ txid, signatures }: TronTransaction): string | undefined {
  const [signature, ...more] = signatures
  if (signature?.length !== 65 || more.length) return undefined
  // Maps both conventions for the last byte to a recovery bit: 0 and 27 give 0, while 1 and 28
  // give 1.
  const recovery = (signature[64] as number) % 27
  try {
    const compact = secp256k1.Signature.fromBytes(signature.slice(0, 64)).addRecoveryBit(recovery)
    const key = compact.recoverPublicKey(Buffer.from(txid, 'hex')).toBytes(false)
    // The uncompressed key starts with a format byte, which is not part of the hash input. The
    // last 20 of the 32 hash bytes form the address, and `tronAddress` puts 0x41 in front.
    return tronAddress(keccak_256(key.slice(1)).slice(12))
  } catch {
    return undefined
  }
}
