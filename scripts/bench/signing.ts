/**
 * Times a threshold signature as the app makes it, with the service over HTTP, beside the same rounds
 * between two parties in one process, with nothing but the library. Prints both as JSON.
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
const dataDir = mkdtempSync(join(tmpdir(), 'zelvian-bench-'))

/** The key-worker page's surroundings. */
function installPage() {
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
  for (const [name, value] of Object.entries(page)) {
    Object.defineProperty(globalThis, name, { value, configurable: true, writable: true })
  }
  installAuthenticator({ ...page, crypto })
  const { fetch } = globalThis
  globalThis.fetch = (path, request) => fetch(new URL(String(path), origin), request)
}

let token = ''

async function signUp() {
  const api = '/api/consumer/v1/consumer'
  const post = async (path: string, body: object) => {
    const headers = { 'content-type': 'application/json' }
    const answer = await fetch(api + path, { method: 'POST', headers, body: JSON.stringify(body) })
    return (await answer.json()) as { tempToken: string }
  }
  const email = 'bench@example.com'
  await post('/auth/email-otp', { email, purpose: 'login' })
  const [{ code }] = (await (await fetch(`/dev/mail?to=${email}`)).json()) as [{ code: string }]
  const { tempToken } = await post('/auth/verify-otp', { email, otp: code })
  const { userId, token: newToken } = await register({ tempToken })
  token = newToken
  const wallet = { userId, hdIndex: 0, label: 'One' }
  return { userId, ...(await createWallet(keyRounds(dkls), wallet, startRun('createWallet'))) }
}

/** The library's own form of a share. */
function asWritten(share: Uint8Array) {
  const keyshare = dkls.Keyshare.fromBytes(share)
  const written = keyshare.toBytes()
  keyshare.free()
  return written
}

/** Two shares of one key, for the library alone. */
function twoShares() {
  const [device, partner] = [createOnDevice(dkls), createAtService(dkls)]
  const second = device.second(partner.first(device.first()))
  const { share, four } = device.third(partner.second(second))
  return [share, partner.third({ four }).share].map(asWritten) as [Uint8Array, Uint8Array]
}

function signBare(shares: readonly [Uint8Array, Uint8Array], digest: Uint8Array) {
  const [one, two] = shares.map(
    (share) => new dkls.SignSession(dkls.Keyshare.fromBytes(share), 'm'),
  ) as [dkls.SignSession, dkls.SignSession]
  let toTwo = [one.createFirstMessage()]
  let toOne = [two.createFirstMessage()]
  for (let round = 0; round < 3; round += 1) {
    const answer = one.handleMessages(toOne)
    toOne = two.handleMessages(toTwo)
    toTwo = answer
  }
  const last = two.lastMessage(digest)
  one.lastMessage(digest).free()
  one.combine([last])
  two.free()
}

const service = await createService({ port, dataDir, distDir: dataDir })
await service.app.listen({ port, host: '127.0.0.1' })
installPage()
const account = await signUp()
const signer = await thresholdSigner(keyRounds(dkls), account.userId, account.walletId)
const shares = twoShares()

const sign = () => timed(() => signer.ecdsa('EVM', randomBytes(100), 'keccak256'))
const signAlone = () => timed(() => signBare(shares, randomBytes(32)))
await compare(ROUNDS, sign, signAlone) // both are warm now
console.log(JSON.stringify(await compare(ROUNDS, sign, signAlone)))

await service.app.close()
rmSync(dataDir, { recursive: true })
process.exit(0)
