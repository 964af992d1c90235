import { createHash, createPublicKey, verify } from 'node:crypto'
import type { z } from 'zod'
import { maybe, text } from '../fields'

/** The response of an authenticator. All fields are base64url. */
export const passkeyAnswer = {
  id: text(2000).min(1),
  clientData: text(10_000),
  authenticatorData: text(10_000),
  /** Present for sign-ins, absent for new passkeys. */
  signature: maybe(text(2000)),
}
type PasskeyAnswer = z.output<z.ZodObject<typeof passkeyAnswer>>

const USER_PRESENT_AND_VERIFIED = 0x05
/** CBOR prefix of a P-256 key. The two coordinates follow, separated by three bytes. */
const P256 = Buffer.from('a5010203262001215820', 'hex')
const bytes = (encoded = '') => Buffer.from(encoded, 'base64url')
const sha256 = (data: Buffer | string) => createHash('sha256').update(data).digest()

/** Returns the challenge of a response. The caller has to check that it exists. */
export function challengeOf(answer: PasskeyAnswer): string {
  try {
    return String(JSON.parse(bytes(answer.clientData).toString()).challenge)
  } catch {
    return ''
  }
}

function isFor(answer: PasskeyAnswer, type: string, origin: string): boolean {
  const clientData = JSON.parse(bytes(answer.clientData).toString())
  const data = bytes(answer.authenticatorData)
  return (
    clientData.type === type &&
    clientData.origin === origin &&
    data.subarray(0, 32).equals(sha256(new URL(origin).hostname)) &&
    ((data[32] ?? 0) & USER_PRESENT_AND_VERIFIED) === USER_PRESENT_AND_VERIFIED
  )
}

/** Returns the public key of a new passkey as a JSON Web Key, or null if the response is invalid. */
export function createdKey(answer: PasskeyAnswer, origin: string): string | null {
  try {
    if (!isFor(answer, 'webauthn.create', origin)) return null
    const credential = bytes(answer.authenticatorData).subarray(53)
    const idLength = credential.readUInt16BE()
    if (!credential.subarray(2, 2 + idLength).equals(bytes(answer.id))) return null
    const key = credential.subarray(2 + idLength)
    if (!key.subarray(0, 10).equals(P256)) return null
    const jwk = {
      kty: 'EC',
      crv: 'P-256',
      x: key.toString('base64url', 10, 42),
      y: key.toString('base64url', 45, 77),
    }
    createPublicKey({ key: jwk, format: 'jwk' }) // throws if the point isn't on the curve
    return JSON.stringify(jwk)
  } catch {
    return null
  }
}

export function signedIn(answer: PasskeyAnswer, jwk: string, origin: string): boolean {
  try {
    const signed = Buffer.concat([
      bytes(answer.authenticatorData),
      sha256(bytes(answer.clientData)),
    ])
    const key = createPublicKey({ key: JSON.parse(jwk), format: 'jwk' })
    return (
      isFor(answer, 'webauthn.get', origin) &&
      verify('sha256', signed, key, bytes(answer.signature))
    )
  } catch {
    return false
  }
}
