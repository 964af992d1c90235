import { x25519 } from '@noble/curves/ed25519.js'
import { hkdf } from '@noble/hashes/hkdf.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { concatBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { base64 } from '@scure/base'

const bytes = (text: string) => base64.decode(text)

async function cipher(key: Uint8Array) {
  return crypto.subtle.importKey('raw', Uint8Array.from(key), 'AES-GCM', false, [
    'encrypt',
    'decrypt',
  ])
}

/** AES-GCM under a 32-byte key, with the nonce in front. */
export async function encrypt(key: Uint8Array, content: Uint8Array): Promise<Uint8Array> {
  const iv = crypto.getRandomValues(new Uint8Array(12))
  const body = await crypto.subtle.encrypt(
    { name: 'AES-GCM', iv },
    await cipher(key),
    Uint8Array.from(content),
  )
  return concatBytes(iv, new Uint8Array(body))
}

export async function decrypt(key: Uint8Array, sealed: Uint8Array): Promise<Uint8Array> {
  const [iv, body] = [Uint8Array.from(sealed.slice(0, 12)), Uint8Array.from(sealed.slice(12))]
  return new Uint8Array(
    await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, await cipher(key), body),
  )
}

export type KeyPair = { secretKey: Uint8Array; publicKey: string }

export const keyPairFrom = (secretKey: Uint8Array): KeyPair => ({
  secretKey,
  publicKey: base64.encode(x25519.getPublicKey(secretKey)),
})

const sharedKey = (secretKey: Uint8Array, publicKey: Uint8Array, context: Uint8Array) =>
  hkdf(sha256, x25519.getSharedSecret(secretKey, publicKey), context, utf8ToBytes('seal'), 32)

/** Encrypts a JSON value so that only the holder of the other key can read it. */
export async function seal(publicKey: string, value: unknown): Promise<string> {
  const once = x25519.utils.randomSecretKey()
  const oncePublic = x25519.getPublicKey(once)
  const key = sharedKey(once, bytes(publicKey), concatBytes(oncePublic, bytes(publicKey)))
  return base64.encode(
    concatBytes(oncePublic, await encrypt(key, utf8ToBytes(JSON.stringify(value)))),
  )
}

export async function open<Value>(pair: KeyPair, sealed: string): Promise<Value> {
  const oncePublic = bytes(sealed).slice(0, 32)
  const key = sharedKey(pair.secretKey, oncePublic, concatBytes(oncePublic, bytes(pair.publicKey)))
  const content = await decrypt(key, bytes(sealed).slice(32))
  return JSON.parse(new TextDecoder().decode(content)) as Value
}
