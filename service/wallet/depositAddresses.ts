import { ed25519 } from '@noble/curves/ed25519.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { base58, createBase58check } from '@scure/base'
import { getAddress, toHex } from 'viem'

const seed = sha256(new TextEncoder().encode('Zelvian gas pack'))
const account = seed.slice(12)

/** Addresses for top-ups of the gas balance, by family. Nobody has their keys. */
export const depositAddresses = {
  EVM: getAddress(toHex(account)),
  TRX: createBase58check(sha256).encode(Uint8Array.of(0x41, ...account)),
  SOL: base58.encode(ed25519.getPublicKey(seed)),
}
