/*
 * Checks which responses replayResponses keeps, drops or refuses to keep, by sending requests with
 * repeated keys to an app in memory. In the first test the handlers return a shared counter, so an
 * old number means a replay and a new one means another run.
 */
import fastify from 'fastify'
import { afterEach, expect, test, vi } from 'vitest'
import { replayResponses } from './replayResponses'
import type { App } from './requests'

afterEach(() => void vi.useRealTimers())

test("stored responses don't fill the memory, and a pending action never runs twice", async () => {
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
  const sendRequest = async (url: string, id: string) => {
    const headers = { authorization: 'Bearer somebody', 'idempotency-key': id }
    return Number((await app.inject({ method: 'POST', url, headers })).payload)
  }

  const firstTry = sendRequest('/slow', 'a')
  expect(await sendRequest('/long', 'first')).toBe(1)
  expect(await sendRequest('/long', 'first')).toBe(1)
  // A stored response counts as 1,048,576 + 1000 characters, so 15 fit into the limit of
  // 16,777,216 and the 16th pushes out the oldest. 'first' is therefore gone after this loop,
  // while '20' remains.
  for (let sent = 2; sent <= 20; sent += 1) expect(await sendRequest('/long', `${sent}`)).toBe(sent)
  expect(await sendRequest('/long', '20')).toBe(20)
  expect(await sendRequest('/long', 'first')).toBe(21)
  // Far beyond the retention time, but its timer starts only when a response is complete.
  vi.advanceTimersByTime(10 * 60_000)
  const secondTry = sendRequest('/slow', 'a')
  finish()
  expect([await firstTry, await secondTry]).toEqual([22, 22])
})

test('a request that was refused can be repeated', async () => {
  const app: App = fastify()
  replayResponses(app)
  let isFull = true
  app.post('/order', (_request, reply) => reply.code(isFull ? 400 : 200).send())
  const headers = { authorization: 'Bearer somebody', 'idempotency-key': 'a' }
  const sendRequest = async () =>
    (await app.inject({ method: 'POST', url: '/order', headers })).statusCode
  expect(await sendRequest()).toBe(400)
  isFull = false
  expect(await sendRequest()).toBe(200)
})
