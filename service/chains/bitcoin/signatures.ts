import { schnorr, secp256k1 } from '@noble/curves/secp256k1.js'
import { equalBytes } from '@noble/curves/utils.js'
import { ripemd160 } from '@noble/hashes/legacy.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { OutScript, type Transaction } from '@scure/btc-signer'

type SpentOutput = { script: Uint8Array; amount: bigint }

const hash160 = (bytes: Uint8Array) => ripemd160(sha256(bytes))
const EMPTY = new Uint8Array()

/**
 * Returns whether an input has a valid signature for the output it spends. Only supports addresses
 * with a single key.
 */
export function isSpendAllowed(
  transaction: Transaction,
  index: number,
  spent: SpentOutput[],
): boolean {
  const { finalScriptSig = EMPTY, finalScriptWitness = [] } = transaction.getInput(index)
  const { script, amount } = spent[index] as SpentOutput
  const lock = OutScript.decode(script)

  /** Checks a public key and its signature, whose last byte selects the digest that was signed. */
  function isSigned(
    [signed = EMPTY, key = EMPTY, ...more]: Uint8Array[],
    keyHash: Uint8Array,
    digest: (hashType: number) => Uint8Array,
  ): boolean {
    const hashType = signed.at(-1) ?? 0
    if (
      more.length ||
      !equalBytes(hash160(key), keyHash) ||
      ![1, 2, 3].includes(hashType & ~0x80)
    ) {
      return false
    }
    return secp256k1.verify(signed.slice(0, -1), digest(hashType), key, {
      prehash: false,
      format: 'der',
    })
  }

  const isWitnessSigned = (keyHash: Uint8Array) => {
    const code = OutScript.encode({ type: 'pkh', hash: keyHash })
    return (
      finalScriptWitness[1]?.length === 33 &&
      isSigned(finalScriptWitness, keyHash, (hashType) =>
        transaction.preimageWitnessV0(index, code, hashType, amount),
      )
    )
  }

  switch (lock.type) {
    case 'pkh':
      return (
        !finalScriptWitness.length &&
        isSigned(pushes(finalScriptSig), lock.hash, (hashType) =>
          // biome-ignore lint/complexity/useLiteralKeys: the library has no public method for this digest
          transaction['preimageLegacy'](index, script, hashType),
        )
      )
    case 'wpkh':
      return !finalScriptSig.length && isWitnessSigned(lock.hash)
    case 'sh': {
      const [redeem = EMPTY, ...more] = pushes(finalScriptSig)
      const isKeyHash = redeem.length === 22 && redeem[0] === 0 && redeem[1] === 20
      if (more.length || !isKeyHash || !equalBytes(hash160(redeem), lock.hash)) return false
      return isWitnessSigned(redeem.slice(2))
    }
    case 'tr': {
      const [signed = EMPTY, ...more] = finalScriptWitness
      const hashType = signed.length === 65 ? (signed[64] as number) : 0
      // The default hash type has to be left out. Otherwise anybody could change the transaction's
      // bytes.
      if (more.length || finalScriptSig.length || (signed.length === 65 && !hashType)) return false
      const digest = transaction.preimageWitnessV1(
        index,
        spent.map((output) => output.script),
        hashType,
        spent.map((output) => output.amount),
      )
      return schnorr.verify(signed.slice(0, 64), digest, lock.pubkey)
    }
    default:
      return false
  }
}

/** Returns the items that a script pushes, or none if it has other instructions or long items. */
function pushes(script: Uint8Array): Uint8Array[] {
  const items: Uint8Array[] = []
  for (let at = 0; at < script.length; ) {
    const length = script[at] as number
    if (length > 75 || at + 1 + length > script.length) return []
    items.push(script.slice(at + 1, at + 1 + length))
    at += 1 + length
  }
  return items
}
