import fastify from 'fastify'
import { afterEach, expect, test, vi } from 'vitest'
import { replayResponses } from './replayResponses'
import type { App } from './requests'

afterEach(() => void vi.useRealTimers())

test('kept answers cannot fill the memory, and work under way is never done twice', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const app: App = fastify()
  replayResponses(app)
  let done = 0
  let finish = () => {}
  const slow = new Promise<void>((resolve) => {
    finish = resolve
  })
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
  vi.advanceTimersByTime(10 * 60_000)
  const again = ask('/slow', 'a')
  finish()
  expect([await waiting, await again]).toEqual([22, 22])
})

test('whoever was refused is heard anew', async () => {
  const app: App = fastify()
  replayResponses(app)
  let isFull = true
  app.post('/order', (_request, reply) => reply.code(isFull ? 400 : 200).send())
  const headers = { authorization: 'Bearer somebody', 'idempotency-key': 'a' }
  const ask = async () => (await app.inject({ method: 'POST', url: '/order', headers })).statusCode
  expect(await ask()).toBe(400)
  isFull = false
  expect(await ask()).toBe(200)
})
