import { x25519 } from '@noble/curves/ed25519.js'
import { hkdf } from '@noble/hashes/hkdf.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { concatBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { base64 } from '@scure/base'
import { fromBytes, toBytes } from './packet'

/** Version of the format, at the start of all encrypted data. */
const FORMAT = 1

const write = (content: Uint8Array) => base64.encode(concatBytes(Uint8Array.of(FORMAT), content))

function read(text: string): Uint8Array {
  const content = base64.decode(text)
  if (content[0] !== FORMAT) throw new Error('请更新 App 后重试')
  return content.slice(1)
}

const cipher = (key: Uint8Array) =>
  crypto.subtle.importKey('raw', Uint8Array.from(key), 'AES-GCM', false, ['encrypt', 'decrypt'])

/** Encrypts with AES-GCM and a 32-byte key. The result starts with the nonce. */
async function encrypt(key: Uint8Array, value: unknown): Promise<Uint8Array> {
  const iv = crypto.getRandomValues(new Uint8Array(12))
  const content = Uint8Array.from(toBytes(value))
  const body = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await cipher(key), content)
  return concatBytes(iv, new Uint8Array(body))
}

async function decrypt<Value>(key: Uint8Array, locked: Uint8Array): Promise<Value> {
  const [iv, body] = [Uint8Array.from(locked.slice(0, 12)), Uint8Array.from(locked.slice(12))]
  const content = await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, await cipher(key), body)
  return fromBytes(new Uint8Array(content))
}

/** Encrypts for anybody who has the same 32-byte key. */
export const lock = async (key: Uint8Array, value: unknown) => write(await encrypt(key, value))
export const unlock = async <Value>(key: Uint8Array, locked: string) =>
  decrypt<Value>(key, read(locked))

export type KeyPair = { secretKey: Uint8Array; publicKey: string }

export const keyPairFrom = (secretKey: Uint8Array): KeyPair => ({
  secretKey,
  publicKey: base64.encode(x25519.getPublicKey(secretKey)),
})

/**
 * Encrypts for the owner of a public key. Anybody can do that, so a `proof` that only both sides know shows
 * who did.
 */
export async function seal(publicKey: string, value: unknown, proof = ''): Promise<string> {
  const receiver = base64.decode(publicKey)
  const once = keyPairFrom(x25519.utils.randomSecretKey())
  const oncePublic = base64.decode(once.publicKey)
  const key = sharedKey(once, receiver, [oncePublic, receiver], proof)
  return write(concatBytes(oncePublic, await encrypt(key, value)))
}

export async function open<Value>(pair: KeyPair, sealed: string, proof = ''): Promise<Value> {
  const content = read(sealed)
  const oncePublic = content.slice(0, 32)
  const key = sharedKey(pair, oncePublic, [oncePublic, base64.decode(pair.publicKey)], proof)
  return decrypt(key, content.slice(32))
}

function sharedKey(own: KeyPair, other: Uint8Array, context: Uint8Array[], proof: string) {
  const secret = x25519.getSharedSecret(own.secretKey, other)
  return hkdf(sha256, secret, concatBytes(...context, utf8ToBytes(proof)), utf8ToBytes('seal'), 32)
}
