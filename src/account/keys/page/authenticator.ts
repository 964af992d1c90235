/*
 * Replaces `navigator.credentials` in a page with an implementation on top of the native bridges.
 * `create` makes a P-256 key, in the hardware key store if that works and otherwise in software,
 * and saves a record under the credential's id. `get` takes the first allowed id that has a record
 * and signs with the kind of key the record describes. Both return their data in the byte formats
 * of WebAuthn.
 */
import type { Page } from './bridgeShim'
import {
  attestation,
  coseKey,
  derSignature,
  fromBase64,
  join,
  toBase64,
  toBase64Url,
} from './credentialFormats'

type PageWithCredentials = Page & {
  __VX_VAUTH_INSTALLED__?: boolean
  PublicKeyCredential?: unknown
  crypto: Crypto
  location: { origin: string }
  navigator: object
}

/**
 * With `hw` the record holds no key, and signing goes through the hardware bridge. Otherwise `jwk`
 * is the private key itself.
 */
type CredentialRecord = { rpId: string; ver: 2 } & (
  | { hw: true }
  | { hw?: undefined; jwk: JsonWebKey }
)

const P256 = { name: 'ECDSA', namedCurve: 'P-256' }
/**
 * Combines the WebAuthn flags for user present (0x01) and user verified (0x04). `create` adds 0x40
 * because credential data follows, which gives 0x45.
 */
const PRESENT_AND_VERIFIED = 0x05
const HAS_CREDENTIAL = 0x40

/**
 * Provides the page's passkeys from this device: the keys are in its key store or secure store, nothing is
 * synced, and the passkey service of the system isn't used.
 */
export function installAuthenticator(page: PageWithCredentials): void {
  if (page.__VX_VAUTH_INSTALLED__ || !page.crypto?.subtle?.digest) return
  const { crypto } = page
  const { origin } = page.location
  const keystore = page.__VX_NATIVE_KEYSTORE__
  const biometric = page.__VX_NATIVE_BIOMETRIC__
  const hardware = page.__VX_NATIVE_HWAUTH__
  // The hardware bridge is optional. Without one of these two, nothing is installed and the page
  // keeps its own `credentials`.
  if (!keystore || !biometric) return

  const sha256 = async (bytes: Uint8Array<ArrayBuffer>) =>
    new Uint8Array(await crypto.subtle.digest('SHA-256', bytes))

  const clientData = (type: string, challenge: BufferSource) =>
    new TextEncoder().encode(
      JSON.stringify({
        type,
        challenge: toBase64Url(bytesOf(challenge)),
        origin,
        crossOrigin: false,
      }),
    )

  // The result has 32 bytes of hash, 1 byte of flags and 4 bytes of counter, then the credential.
  // In `get` the credential is empty, which leaves 37 bytes.
  const authenticatorData = async (rpId: string, flags: number, credential: Uint8Array) => {
    const counter = [0, 0, 0, 0]
    return join(await sha256(new TextEncoder().encode(rpId)), [flags], counter, credential)
  }

  const save = (id: Uint8Array, record: CredentialRecord) =>
    keystore.set(`cred:${toBase64Url(id)}`, JSON.stringify(record))

  async function hardwareCredential(rpId: string) {
    if (!hardware) throw new Error('no hardware key store')
    // The id also names the key in the hardware store, so `get` needs nothing else to sign with
    // it.
    const id = crypto.getRandomValues(new Uint8Array(32))
    const point = fromBase64(await hardware.generate(toBase64Url(id)))
    await save(id, { hw: true, rpId, ver: 2 })
    return { id, point }
  }

  async function softwareCredential(rpId: string) {
    // The key must be extractable, because its private part is exported into the record.
    const pair = await crypto.subtle.generateKey(P256, true, ['sign', 'verify'])
    const id = crypto.getRandomValues(new Uint8Array(32))
    const jwk = await crypto.subtle.exportKey('jwk', pair.privateKey)
    const point = new Uint8Array(await crypto.subtle.exportKey('raw', pair.publicKey))
    await save(id, { jwk, rpId, ver: 2 })
    return { id, point }
  }

  async function create(options?: CredentialCreationOptions) {
    const request = options?.publicKey
    if (!request) throw new Error('no create')
    const rpId = request.rp.id ?? ''
    // A missing bridge, a failed generation or a failed save all lead to a software key with a new
    // id.
    const { id, point } = await hardwareCredential(rpId).catch(() => softwareCredential(rpId))

    const modelId = new Uint8Array(16)
    // The id's length takes two bytes, high byte first: 32 becomes 0, 32. The high byte is fixed,
    // so an id must stay shorter than 256 bytes.
    const credential = join(modelId, [0, id.length], id, coseKey(point))
    const authData = await authenticatorData(
      rpId,
      PRESENT_AND_VERIFIED | HAS_CREDENTIAL,
      credential,
    )
    return result(id, {
      attestationObject: attestation(authData).buffer,
      clientDataJSON: clientData('webauthn.create', request.challenge).buffer,
      getTransports: () => ['internal'],
      getAuthenticatorData: () => authData.buffer,
      // The COSE number of ES256, which is ECDSA on P-256 with SHA-256.
      getPublicKeyAlgorithm: () => -7,
    })
  }

  async function stored(allowed: PublicKeyCredentialDescriptor[]) {
    for (const entry of allowed) {
      const id = bytesOf(entry.id)
      const text = await keystore?.get(`cred:${toBase64Url(id)}`)
      if (text) return { id, record: JSON.parse(text) as CredentialRecord }
    }
    // Also reached with an empty list, since records are found only by the ids in the request.
    throw new Error('no matching credential')
  }

  async function softwareSignature(jwk: JsonWebKey, data: Uint8Array<ArrayBuffer>) {
    try {
      await biometric?.authenticate('确认操作,请验证指纹或人脸')
    } catch (error) {
      // Keeps the message of the refusal but gives it the error name that WebAuthn callers expect.
      const refusal = new Error((error as Error | null)?.message || 'authentication_failed')
      refusal.name = 'NotAllowedError'
      throw refusal
    }
    const key = await crypto.subtle.importKey('jwk', jwk, P256, false, ['sign'])
    const raw = await crypto.subtle.sign({ name: 'ECDSA', hash: 'SHA-256' }, key, data)
    // Web Crypto returns r and s as 64 plain bytes, while WebAuthn expects this signature in DER.
    return derSignature(new Uint8Array(raw))
  }

  async function get(options?: CredentialRequestOptions) {
    const request = options?.publicKey
    if (!request) throw new Error('no get')
    const { id, record } = await stored(request.allowCredentials ?? [])
    const authData = await authenticatorData(
      request.rpId ?? '',
      PRESENT_AND_VERIFIED,
      new Uint8Array(),
    )
    const client = clientData('webauthn.get', request.challenge)
    // WebAuthn signs the authenticator data followed by the hash of the client data, here 37 + 32
    // = 69 bytes. The same `client` bytes must be returned below, or the hash won't match.
    const signed = join(authData, await sha256(client))
    let signature: Uint8Array<ArrayBuffer>
    if (!record.hw) signature = await softwareSignature(record.jwk, signed)
    else if (hardware) {
      signature = fromBase64(await hardware.sign(toBase64Url(id), toBase64(signed)))
    } else throw new Error('no hardware key store')
    return result(id, {
      authenticatorData: authData.buffer,
      clientDataJSON: client.buffer,
      signature: signature.buffer,
      userHandle: null,
    })
  }

  const credentials = {
    create,
    get,
    preventSilentAccess: async () => {},
    store: async (credential: unknown) => credential,
  }
  // Browsers define `credentials` as a read-only accessor on the prototype, so an assignment
  // wouldn't replace it. An own property hides it.
  Object.defineProperty(page.navigator, 'credentials', {
    configurable: true,
    enumerable: true,
    get: () => credentials,
  })

  if (typeof page.PublicKeyCredential !== 'function') {
    const value = Object.assign(function PublicKeyCredential() {}, {
      isUserVerifyingPlatformAuthenticatorAvailable: async () => true,
      isConditionalMediationAvailable: async () => false,
    })
    Object.defineProperty(page, 'PublicKeyCredential', {
      configurable: true,
      writable: true,
      value,
    })
  }
  // Set last, so that an installation that threw halfway can be tried again.
  page.__VX_VAUTH_INSTALLED__ = true
}

/**
 * A view may cover only part of its buffer. The copy gets a buffer of exactly its own length, so
 * `.buffer` has no extra bytes.
 */
const bytesOf = (source: BufferSource): Uint8Array<ArrayBuffer> =>
  ArrayBuffer.isView(source)
    ? new Uint8Array(source.buffer, source.byteOffset, source.byteLength).slice()
    : new Uint8Array(source)

/**
 * `rawId` hands out the whole buffer, so `id` must fill it, as the random ids and the copies from
 * `bytesOf` do.
 */
const result = (id: Uint8Array<ArrayBuffer>, response: object) => ({
  id: toBase64Url(id),
  rawId: id.buffer,
  type: 'public-key',
  authenticatorAttachment: 'platform',
  response,
  getClientExtensionResults: () => ({}),
})
