/*
 * Starts the app on the saved state of an earlier version and checks that nothing is lost. The
 * service's database is filled from SQL before the world opens, and the phone gets its storage and
 * secrets from a JSON file before it starts. The test then makes a payment to a saved contact, and
 * restarts into a chat to look for the draft and the pending message.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import Driver from 'libsql'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { World } from '../harness'
import { NativePhone } from './NativePhone'

const read = (path: string) => readFileSync(join(import.meta.dirname, path), 'utf8')

const world = new World()
const ann = new NativePhone(world, 'android')

beforeAll(async () => {
  // The database is filled and closed before `world.open()`, so the service finds this data when
  // it starts.
  const db = new Driver(join(world.data, 'service.db'))
  db.exec(read('../../service/migrations.sql'))
  db.close()
  await world.open()
  // The replacements work on the raw text, so they also reach values inside nested strings.
  // `replace` changes only the first match, unlike `replaceAll` for the origin.
  const legacyState = read('./legacyPhone.json')
    .replaceAll('http://localhost:8080', world.origin)
    // After a day, the message would wait for a tap and the app would remind of the recovery code.
    .replace('2027-01-02T09:10:39.685Z', new Date().toISOString())
    .replace('1798880987899', String(Date.now()))
  const { storage, secrets } = JSON.parse(legacyState)
  ann.device.storage = new Map(Object.entries(storage))
  ann.device.secrets = new Map(Object.entries(secrets))
})
afterAll(async () => {
  await ann.end()
  await world.close()
})

test('after an update from the first version, the phone keeps its wallet, contacts, draft and unsent message', async () => {
  ann.start()
  await ann.tap('home-send')
  await ann.tap('Address Book')
  await ann.tap('Bob')
  await ann.type('send-amount', '0.1')
  await ann.tap('Review transfer')
  await ann.sees('Confirm with screen lock')
  expect(ann.text()).not.toContain("You didn't save this name")
  await ann.tap('Confirm with screen lock')
  await ann.sees('tx-confirmed')

  await ann.restart({ tap: { kind: 'im_message', convId: 2 } })
  await ann.sees('Are you there?')
  // The draft must still be in the input, not among the sent messages.
  expect((await ann.sees('chat-input')).props.text).toBe('See you')
  const authorization = `Bearer ${ann.device.secrets.get('vx_consumer_token')}`
  const received = async () => {
    const path = '/api/im/v1/im/messages?convId=2'
    const response = await fetch(world.origin + path, { headers: { authorization } })
    const { messages } = (await response.json()) as { messages: { body: string }[] }
    return messages.map(({ body }) => body)
  }
  // This asks the service, because the screen would also show a message that is still waiting. The
  // whole list is compared, so a missing or doubled message does not match.
  await expect.poll(received).toEqual(['Hello Bob', 'Are you there?'])
  expect(ann.errors).toEqual([])
})
