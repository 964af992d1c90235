/*
 * Sends POST requests to an app in memory and tells a replayed answer from a second run by a
 * shared counter: a handler adds one to it for each run and returns the new number. A promise that
 * the test resolves itself holds one request open.
 */
import fastify from 'fastify'
import { expect, test } from 'vitest'
import { answerRepeats } from './repeats'
import type { App } from './requests'

test('kept answers cannot fill the memory, and work under way is never done twice', async () => {
  const app: App = fastify()
  answerRepeats(app)
  let done = 0
  let finish = () => {}
  const slow = new Promise<void>((resolve) => {
    finish = resolve
  })
  // The padding makes each answer 1 MiB long. Number ignores the trailing spaces.
  app.post('/long', () => `${++done}`.padEnd(1024 * 1024))
  app.post('/slow', async () => {
    await slow
    return `${++done}`
  })
  const ask = async (url: string, id: string) => {
    const headers = { authorization: 'Bearer somebody', 'idempotency-key': id }
    return Number((await app.inject({ method: 'POST', url, headers })).payload)
  }

  const waiting = ask('/slow', 'a')
  expect(await ask('/long', 'first')).toBe(1)
  expect(await ask('/long', 'first')).toBe(1)
  for (let sent = 2; sent <= 20; sent += 1) expect(await ask('/long', `${sent}`)).toBe(sent)
  expect(await ask('/long', '20')).toBe(20)
  expect(await ask('/long', 'first')).toBe(21)
  const again = ask('/slow', 'a')
  finish()
  expect([await waiting, await again]).toEqual([22, 22])
})
