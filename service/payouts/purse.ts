import { ed25519 } from '@noble/curves/ed25519.js'
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { hexToBytes, keccak256, toHex } from 'viem'
import { privateKeyToAccount } from 'viem/accounts'
import { solanaAddressOf, tronAddressOf } from '../../workers/chains/addresses'
import { keySigner } from '../../workers/privatekey/keySigner'

/** What the service itself gives: bought coins, rewards and gifts. Filled as it is needed. */
export const TREASURY = 'Zelvian treasury'

/** No secret: the money of the local chains is worth nothing. */
const keyOf = (purse: string) => keccak256(toHex(purse))

export const evmPurse = (purse: string) => privateKeyToAccount(keyOf(purse))

/** The same purse on the other chains. */
export function otherPurse(purse: string) {
  const privateKey = keyOf(purse).slice(2)
  const bytes = hexToBytes(keyOf(purse))
  return keySigner([
    { family: 'TRX', address: tronAddressOf(secp256k1.getPublicKey(bytes)), privateKey },
    { family: 'SOL', address: solanaAddressOf(ed25519.getPublicKey(bytes)), privateKey },
  ])
}
