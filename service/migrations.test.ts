/*
 * Checks that a database with an old schema keeps its rows when the service upgrades it. The test
 * starts the real service on a folder with old data, kills it once the schema begins to change,
 * and then starts it again on the same folder. It compares the row counts from before and after,
 * and finally uses migrated data through the service and its API.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Driver from 'libsql'
import { expect, test } from 'vitest'
import { secrets } from '../journeys/phones/legacyPhone.json'
import { startService } from './testClient'

const oldData = readFileSync(join(import.meta.dirname, './migrations.sql'), 'utf8')

test('data of an earlier version survives the migration, even if the process is killed during it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'former-'))
  const db = new Driver(join(folder, 'service.db'))
  db.exec(`pragma journal_mode = wal; ${oldData}`)
  const tables = db.prepare("select name, sql from sqlite_master where type = 'table'")
  // Lists the tables anew on each call, because the migration can add or remove some. A raw row is
  // an array with one value, which Number turns into the count.
  const rowsIn = () => {
    const names = (tables.all() as { name: string }[]).map(({ name }) => name)
    const count = (name: string) => db.prepare(`select count(*) from ${name}`).raw().get()
    return names.map((name) => [name, Number(count(name))] as const)
  }
  const before = rowsIn()

  const main = join(import.meta.dirname, 'main.ts')
  const env = { ...process.env, ZELVIAN_DATA: folder, PORT: '1' } // killed before it listens
  // Node runs the TypeScript file itself through the loader, so the kill signal hits the service
  // and not a wrapper around it.
  const killed = spawn(process.execPath, ['--import', 'tsx', main], { env, stdio: 'inherit' })
  const ended = once(killed, 'exit')
  const oldSchema = JSON.stringify(tables.all())
  // This connection sees only committed changes, so the loop ends after the first committed schema
  // change. Waiting for setImmediate lets other events run between the reads.
  while (JSON.stringify(tables.all()) === oldSchema) await new Promise(setImmediate)
  killed.kill('SIGKILL')
  await ended

  const server = await startService(folder)
  const after = new Map(rowsIn())
  const systemMessages = db.prepare(
    "select filled, aboutId from messages where senderId = 0 and type = 'system'",
  )
  // The other system message mentions a deleted account.
  expect(systemMessages.raw().all()).toEqual([['{"name":"@user537658556"}', 2]])
  db.close()
  for (const name of ['social_written', 'exchange_requests']) after.set(name, 1) // replaced
  // A missing table counts as 0 rows, so it is reported if it had any. Tables that grew pass.
  expect(before.filter(([name, rows]) => (after.get(name) ?? 0) < rows)).toEqual([['messages', 4]])

  // A phone repeats an order whose response was lost during the update.
  const order = { what: 'order', by: '0x1', name: 'order 1', asked: 'buy' }
  // The stored result comes back. If the callback ran again, the answer would be 'twice'.
  expect(server.service.once(order, () => ({ done: 'twice' }))).toEqual({ done: true })
  const other = { ...order, asked: 'sell' } // another order with the same ID
  expect(() => server.service.once(other, () => ({}))).toThrow('another request')

  // A request of old apps that are still installed.
  const { body } = await server.call('GET', '/api/rp/v1/rp/me/balances', {
    token: secrets.vx_consumer_token,
  })
  expect(body.heldUsd).toBeGreaterThan(1) // old apps need this to delete accounts
  await server.end()
})
