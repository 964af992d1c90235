import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Driver from 'libsql'
import { expect, test } from 'vitest'
import { secrets } from '../journeys/phones/legacyPhone.json'
import { startService } from './testClient'

const formerData = readFileSync(join(import.meta.dirname, './migrations.sql'), 'utf8')

test('data of an earlier version survive the first start, also when that is killed midway', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'former-'))
  const db = new Driver(join(folder, 'service.db'))
  db.exec(`pragma journal_mode = wal; ${formerData}`)
  const tables = db.prepare("select name, sql from sqlite_master where type = 'table'")
  const rowsIn = () => {
    const names = (tables.all() as { name: string }[]).map(({ name }) => name)
    const count = (name: string) => db.prepare(`select count(*) from ${name}`).raw().get()
    return names.map((name) => [name, Number(count(name))] as const)
  }
  const before = rowsIn()

  const main = join(import.meta.dirname, 'main.ts')
  const env = { ...process.env, ZELVIAN_DATA: folder, PORT: '1' } // it never gets so far as to listen
  const killed = spawn(process.execPath, ['--import', 'tsx', main], { env, stdio: 'inherit' })
  const ended = once(killed, 'exit')
  const former = JSON.stringify(tables.all())
  while (JSON.stringify(tables.all()) === former) await new Promise(setImmediate)
  killed.kill('SIGKILL')
  await ended

  const online = await startService(folder)
  const after = new Map(rowsIn())
  const systemMessages = db.prepare(
    "select filled, aboutId from messages where senderId = 0 and type = 'system'",
  )
  // The other message names a deleted account.
  expect(systemMessages.raw().all()).toEqual([['{"name":"@user537658556"}', 2]])
  db.close()
  for (const name of ['social_written', 'exchange_requests']) after.set(name, 1) // replaced
  expect(before.filter(([name, rows]) => (after.get(name) ?? 0) < rows)).toEqual([['messages', 4]])

  // Its answer was lost in the update: the phone sends it again.
  const order = { what: 'order', by: '0x1', name: 'order 1', asked: 'buy' }
  expect(online.service.once(order, () => ({ done: 'twice' }))).toEqual({ done: true })
  const other = { ...order, asked: 'sell' } // whose sender must not take it for done
  expect(() => online.service.once(other, () => ({}))).toThrow('another request')

  // What phones asked for that still have the app of that time.
  const { body } = await online.call('GET', '/api/rp/v1/rp/me/balances', {
    token: secrets.vx_consumer_token,
  })
  expect(body.heldUsd).toBeGreaterThan(1) // or no account can be deleted
  await online.end()
})
