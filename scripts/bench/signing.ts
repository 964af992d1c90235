/**
 * Measures a threshold signature by the app's code, with the service over HTTP. The reference is
 * the same protocol between two parties in one process, using only the library. Prints the results
 * as JSON.
 */
import { randomBytes } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import * as dkls from '@silencelaboratories/dkls-wasm-ll-node'
import { freePort } from '../../journeys/harness'
import { createService } from '../../service/createService'
import { installAuthenticator } from '../../src/account/keys/page/authenticator'
import { startRun } from '../../workers/host'
import { createWallet } from '../../workers/threshold/createWallet'
import { createAtService, createOnDevice } from '../../workers/threshold/ecdsa'
import { keyRounds } from '../../workers/threshold/keyRounds'
import { register } from '../../workers/threshold/passkeys'
import { thresholdSigner } from '../../workers/threshold/thresholdSigner'
import { compare, timed } from './timing'

const ROUNDS = 40
const port = await freePort()
const origin = `http://localhost:${port}`
/**
 * A fresh directory gives each run an empty database; it is deleted at the end.
 */
const dataDir = mkdtempSync(join(tmpdir(), 'zelvian-bench-'))

/** Fakes the globals of the key page. */
function installPage() {
  // Keystore entries live in memory, so what signing up stores is there for the signer later in
  // this process.
  const items = new Map<string, string>()
  const page = {
    __VX_NATIVE_KEYSTORE__: {
      get: async (key: string) => items.get(key) ?? null,
      set: async (key: string, value: string) => void items.set(key, value),
      remove: async (key: string) => void items.delete(key),
    },
    __VX_NATIVE_BIOMETRIC__: { authenticate: async () => 'ok' },
    ReactNativeWebView: { postMessage() {} },
    navigator: { language: 'en' },
    location: { hostname: 'localhost', origin },
    localStorage: { getItem: () => token },
  }
  // Defines the properties instead of assigning them, because Node can provide globals such as
  // navigator with a getter only, where assignment throws.
  for (const [name, value] of Object.entries(page)) {
    Object.defineProperty(globalThis, name, { value, configurable: true, writable: true })
  }
  installAuthenticator({ ...page, crypto })
  // Keeps the original function, as the replacement would otherwise call itself.
  const { fetch } = globalThis
  // Node's fetch rejects relative addresses, which page code uses. Here "/dev/mail" becomes a path
  // on the local service, while absolute addresses keep their host.
  globalThis.fetch = (path, request) => fetch(new URL(String(path), origin), request)
}

/**
 * The fake localStorage reads this variable at each call, so it returns the new token as soon as
 * signUp assigns it.
 */
let token = ''

/**
 * Needs the listening service and the fake page, since its requests use relative paths.
 */
async function signUp() {
  const api = '/api/consumer/v1/consumer'
  const post = async (path: string, body: object) => {
    const headers = { 'content-type': 'application/json' }
    const response = await fetch(api + path, {
      method: 'POST',
      headers,
      body: JSON.stringify(body),
    })
    return (await response.json()) as { tempToken: string }
  }
  const email = 'bench@example.com'
  await post('/auth/email-otp', { email, purpose: 'login' })
  // Takes the one-time code from the service's development mailbox, where the request above put
  // it.
  const [{ code }] = (await (await fetch(`/dev/mail?to=${email}`)).json()) as [{ code: string }]
  const { tempToken } = await post('/auth/verify-otp', { email, otp: code })
  const { userId, token: newToken } = await register({ tempToken })
  // Must precede createWallet, so that code reading the token from localStorage finds the
  // registered account's.
  token = newToken
  const wallet = { userId, hdIndex: 0, label: 'One' }
  return { userId, ...(await createWallet(keyRounds(dkls), wallet, startRun('createWallet'))) }
}

/** Converts a key share to the format of the library. */
function toLibraryFormat(share: Uint8Array) {
  const keyshare = dkls.Keyshare.fromBytes(share)
  // Copies the bytes out before free() releases the key share's WebAssembly memory, after which it
  // can't be used.
  const bytes = keyshare.toBytes()
  keyshare.free()
  return bytes
}

/** Creates a key with two shares, using only the library. */
function createShares() {
  const [device, partner] = [createOnDevice(dkls), createAtService(dkls)]
  // Reads from the inside out: the device's first message goes to the partner, whose answer yields
  // the device's second. The next line continues the same exchange, and the partner finishes with
  // `four`.
  const second = device.second(partner.first(device.first()))
  const { share, four } = device.third(partner.second(second))
  return [share, partner.third({ four }).share].map(toLibraryFormat) as [Uint8Array, Uint8Array]
}

/**
 * Plays both parties in turn, passing messages directly between them, so the time contains no
 * network or storage.
 */
function signWithLibrary(shares: readonly [Uint8Array, Uint8Array], digest: Uint8Array) {
  const [device, partner] = shares.map(
    (share) => new dkls.SignSession(dkls.Keyshare.fromBytes(share), 'm'),
  ) as [dkls.SignSession, dkls.SignSession]
  let toPartner = [device.createFirstMessage()]
  let toDevice = [partner.createFirstMessage()]
  for (let round = 0; round < 3; round += 1) {
    // Held back in a separate variable because the partner must still handle the device's messages
    // of the previous round on the next line.
    const nextToPartner = device.handleMessages(toDevice)
    toDevice = partner.handleMessages(toPartner)
    toPartner = nextToPartner
  }
  const last = partner.lastMessage(digest)
  // Only the device combines, so nobody needs its own last message. The call still matters: it is
  // where the device's session receives the digest.
  device.lastMessage(digest).free()
  device.combine([last])
  partner.free()
}

const service = await createService({ port, dataDir, distDir: dataDir })
// Must be listening before signUp sends its first request.
await service.app.listen({ port, host: '127.0.0.1' })
installPage()
const account = await signUp()
/**
 * Created once outside the timed function, so loading the key share isn't part of a signature's
 * time.
 */
const signer = await thresholdSigner(keyRounds(dkls), account.userId, account.walletId)
const shares = createShares()

/**
 * The app's signer hashes the 100 random bytes itself, while the reference gets 32 random bytes as
 * a ready digest.
 */
const sign = () => timed(() => signer.ecdsa('EVM', randomBytes(100), 'keccak256'))
const signReference = () => timed(() => signWithLibrary(shares, randomBytes(32)))
// These results are discarded, so one-time costs such as compiling code don't count.
await compare(ROUNDS, sign, signReference) // warms up both
console.log(JSON.stringify(await compare(ROUNDS, sign, signReference)))

await service.app.close()
// Waits until the service is closed, because its files are in this directory.
rmSync(dataDir, { recursive: true })
process.exit(0)
