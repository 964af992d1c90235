import { createHash, createPublicKey, verify } from 'node:crypto'
import type { Statement } from '../../workers/threshold/deviceKey'

/** Whether a device with the wallet's key said this: the other side of `signStatement`. */
export function isSigned(deviceKey: string, signature: string, ...statement: Statement): boolean {
  try {
    const x = Buffer.from(deviceKey, 'base64').toString('base64url')
    const key = createPublicKey({ key: { kty: 'OKP', crv: 'Ed25519', x }, format: 'jwk' })
    const digest = createHash('sha256').update(JSON.stringify(statement)).digest()
    return verify(null, digest, key, Buffer.from(signature, 'base64'))
  } catch {
    return false // malformed
  }
}
