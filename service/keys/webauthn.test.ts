import { createHash, generateKeyPairSync } from 'node:crypto'
import { expect, test } from 'vitest'
import { createdKey } from './webauthn'

const ORIGIN = 'http://localhost:8080'

/** What the service makes of a new passkey with such a key. */
function read(...key: (Buffer | number[])[]) {
  const id = Buffer.from('one')
  const clientData = JSON.stringify({ type: 'webauthn.create', origin: ORIGIN })
  const rest = [0x05, ...Array(20).fill(0), 0, id.length]
  const site = createHash('sha256').update('localhost').digest()
  const data = Buffer.concat([site, Buffer.from(rest), id, ...key.map((part) => Buffer.from(part))])
  const answer = {
    id: id.toString('base64url'),
    clientData: Buffer.from(clientData).toString('base64url'),
    authenticatorData: data.toString('base64url'),
    signature: undefined,
  }
  return createdKey(answer, ORIGIN)
}

test('a security key may tell more of a passkey than its public key', () => {
  const { x = '', y = '' } = generateKeyPairSync('ec', { namedCurve: 'P-256' }).publicKey.export({
    format: 'jwk',
  })
  const [first, second] = [x, y].map((side) => Buffer.from(side, 'base64url')) as [Buffer, Buffer]
  const start = [0xa5, 1, 2, 3, 0x26, 0x20, 1, 0x21, 0x58, 0x20]
  const more = [0xa1, 0x6b, ...Buffer.from('credProtect'), 2]
  const key = read(start, first, [0x22, 0x58, 0x20], second, more)
  expect(JSON.parse(key ?? '')).toMatchObject({ x, y })
})

test('no passkey keeps the service busy', () => {
  // Each of these lists holds the one before it twice.
  const doubled = [0xd8, 0x33, 0x84, 0x81, 0xd8, 0xe1, 0xe0, 0x82, 0, 0xe0, 0x80]
  const first = [0xd8, 0x33, 0x84, 0x81, 0x82, 1, 2, 0x82, 0, 0xe0, 0x80]
  const began = performance.now()
  expect(read(first, ...Array(24).fill(doubled), [0xe0])).toBeNull()
  expect(performance.now() - began).toBeLessThan(100)
})
