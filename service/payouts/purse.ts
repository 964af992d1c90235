import { ed25519 } from '@noble/curves/ed25519.js'
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { hexToBytes, keccak256, toHex } from 'viem'
import { privateKeyToAccount } from 'viem/accounts'
import { solanaAddressOf, tronAddressOf } from '../../workers/chains/addresses'
import { keySigner } from '../../workers/privatekey/keySigner'

/** The purse for bought coins, rewards and gifts. It is refilled automatically. */
export const TREASURY = 'Zelvian treasury'

/** Derived from the name, because money on the local chains has no value. */
const keyOf = (purse: string) => keccak256(toHex(purse))

/** Returns the signer of a purse, a hot wallet of the service, for EVM chains. */
export const evmPurse = (purse: string) => privateKeyToAccount(keyOf(purse))

/** Returns the purse's signer for Tron and Solana. */
export function otherPurse(purse: string) {
  const privateKey = keyOf(purse).slice(2)
  const bytes = hexToBytes(keyOf(purse))
  return keySigner([
    { family: 'TRX', address: tronAddressOf(secp256k1.getPublicKey(bytes)), privateKey },
    { family: 'SOL', address: solanaAddressOf(ed25519.getPublicKey(bytes)), privateKey },
  ])
}
