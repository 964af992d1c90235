/*
 * Feeds hand-built passkey responses to the registration code, so no real authenticator is needed.
 * `creation` assembles the bytes around a key, and two tests pass the result straight to
 * `createdKey`. The other starts a whole service in a temporary directory and registers over HTTP
 * after an e-mail sign-in.
 */
import { createHash, generateKeyPairSync } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { mailbox } from '../account/mailbox'
import { createService } from '../createService'
import { createdKey } from './webauthn'

const ORIGIN = 'http://localhost:8080'

/** Creates the response of an authenticator for a new passkey. */
function creation(key: (Buffer | number[])[], { origin = ORIGIN, challenge = '' } = {}) {
  const id = Buffer.from('one')
  const clientData = JSON.stringify({ type: 'webauthn.create', origin, challenge })
  // One byte of flags (user present and verified), 20 bytes that `createdKey` skips, and the ID
  // length as two bytes, high byte first. After the 32-byte hash, the length is at 32 + 21 = 53,
  // where `createdKey` starts to read.
  const rest = [0x05, ...Array(20).fill(0), 0, id.length]
  const site = createHash('sha256').update(new URL(origin).hostname).digest()
  const data = Buffer.concat([site, Buffer.from(rest), id, ...key.map((part) => Buffer.from(part))])
  return {
    id: id.toString('base64url'),
    clientData: Buffer.from(clientData).toString('base64url'),
    authenticatorData: data.toString('base64url'),
    signature: undefined,
  }
}

const { x = '', y = '' } = generateKeyPairSync('ec', { namedCurve: 'P-256' }).publicKey.export({
  format: 'jwk',
})
const [first, second] = [x, y].map((side) => Buffer.from(side, 'base64url')) as [Buffer, Buffer]
/**
 * The prefix has 10 bytes, so x is at 10 to 42 and, after three separating bytes, y is at 45 to
 * 77.
 */
const publicKey = [
  [0xa5, 1, 2, 3, 0x26, 0x20, 1, 0x21, 0x58, 0x20],
  first,
  [0x22, 0x58, 0x20],
  second,
]

test('reads the public key of a passkey with extensions', () => {
  // Follows the key without a gap. It must not matter, because `createdKey` reads nothing after
  // byte 77 of the key.
  const extensions = [0xa1, 0x6b, ...Buffer.from('credProtect'), 2]
  const key = createdKey(creation([...publicKey, extensions]), ORIGIN)
  expect(JSON.parse(key ?? '')).toMatchObject({ x, y })
})

test('a service at a public address accepts passkeys of that address only', async () => {
  const origin = 'https://app.example.test'
  const dataDir = mkdtempSync(join(tmpdir(), 'zelvian-'))
  const { app, db } = await createService({
    port: 8080,
    dataDir,
    distDir: join(dataDir, 'dist'),
    publicOrigin: origin,
  })
  const post = async (path: string, payload: object) => {
    const headers = { host: 'app.example.test', origin }
    const url = `/api/consumer/v1/consumer${path}`
    const { statusCode, body } = await app.inject({ method: 'POST', url, headers, payload })
    return { statusCode, ...JSON.parse(body) }
  }
  const email = 'ann@example.test'
  await post('/auth/email-otp', { email })
  const otp = mailbox(db).to(email)[0]?.code
  const { tempToken } = await post('/auth/verify-otp', { email, otp })
  const signUp = async (from: string) => {
    const { challenge } = await post('/passkey/options', { tempToken })
    return post('/passkey/create', creation(publicKey, { origin: from, challenge }))
  }
  // The refused attempt comes first, so the next one also shows that a refusal leaves `tempToken`
  // usable.
  expect(await signUp('http://localhost:8080')).toMatchObject({ code: 'BAD_PASSKEY' })
  expect(await signUp(origin)).toMatchObject({ statusCode: 200, token: expect.any(String) })

  // The development endpoints would reveal the sign-in codes of all users.
  const mails = await app.inject({ url: '/dev/mail', headers: { host: 'app.example.test' } })
  expect(mails.body).not.toContain(email)
  await app.close()
  rmSync(dataDir, { recursive: true })
})

test('rejects a deeply nested public key at once', () => {
  // Each list contains the previous one twice.
  const doubled = [0xd8, 0x33, 0x84, 0x81, 0xd8, 0xe1, 0xe0, 0x82, 0, 0xe0, 0x80]
  const first = [0xd8, 0x33, 0x84, 0x81, 0x82, 1, 2, 0x82, 0, 0xe0, 0x80]
  const before = process.cpuUsage()
  // Fully expanded, 24 doublings would give 2^24, or about 16.8 million, copies of the first list.
  // `createdKey` avoids this by comparing the first ten bytes with a fixed prefix instead of
  // decoding.
  const key = [first, ...Array(24).fill(doubled), [0xe0]]
  expect(createdKey(creation(key), ORIGIN)).toBeNull()
  // CPU time, unlike elapsed time, doesn't grow while other processes keep the machine busy.
  expect(process.cpuUsage(before).user).toBeLessThan(1_000_000) // microseconds
})
