/*
 * Drives a queue from createSigningQueue the way pages and the user do: sign opens a sheet, shown
 * reads it from the store, and its answer lets run go ahead or rejects the request. Each call of
 * open makes a new queue with one page, whose abort signal is shared by the requests made through
 * it. Fake timers move the clock past the 90 seconds after which an unanswered sheet gives way.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Terms } from '../../../workers/chains/terms'
import { KeyPageError } from '../../../workers/failures'
import { CHANGED, createSigningQueue } from './signingQueue'
import type { SignRequest } from './signRequest'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const request = (title: string, run = async () => title): SignRequest => ({
  title,
  rows: [],
  kind: 'sign',
  run,
})

/**
 * Handles a rejection right away, because some tests await the result only after other steps.
 */
const settled = (promise: Promise<unknown>) =>
  promise.catch((error: Error) => `Error: ${error.message}`)

function open() {
  const { queue, sign: signFor } = createSigningQueue()
  const page = new AbortController()
  // A prepare that rejects never reaches confirm, so no sheet opens for it.
  const sign = (prepare: () => SignRequest | Promise<SignRequest>, tab = '1') =>
    signFor({ signal: page.signal, tab }, 'site.example', async (confirm) =>
      confirm(await prepare()),
    )
  return {
    shown: () => queue.getState().open,
    ask: (title: string, run?: () => Promise<string>) => settled(sign(() => request(title, run))),
    sign,
    leave: () => page.abort(),
  }
}

test('only one signature is processed at a time', async () => {
  const { shown, ask, sign } = open()
  const first = ask('first')
  expect(await ask('second')).toBe('Error: 钱包正在处理上一个签名，请稍候')
  expect(shown()?.request.title).toBe('first')
  shown()?.answer(true)
  expect(await first).toBe('first')

  const unreadable = sign(() => Promise.reject(new Error('unreadable')))
  expect(await settled(unreadable)).toBe('Error: unreadable')

  const third = ask('third')
  await vi.advanceTimersByTimeAsync(0)
  shown()?.answer(false)
  expect(await third).toBe('Error: 用户拒绝')
  expect(shown()).toBeNull()
})

test('an unanswered sheet is rejected after a while', async () => {
  const { shown, ask } = open()
  const forgotten = ask('forgotten')
  await vi.advanceTimersByTimeAsync(89_999)
  expect(await ask('early')).toMatch('Error')
  // No timer closes the sheet. The next call of sign finds it 90,000 ms old and answers it with
  // false.
  await vi.advanceTimersByTimeAsync(1)
  const next = ask('next')
  expect(await forgotten).toBe('Error: 用户拒绝')
  expect(shown()?.request.title).toBe('next')
  shown()?.answer(true)
  expect(await next).toBe('next')
})

test('the sheet of a hidden tab is rejected at once', async () => {
  const { shown, ask, sign } = open()
  const behind = ask('behind')
  await vi.advanceTimersByTimeAsync(0)
  // A different tab is enough to refuse the first sheet, although no time has passed.
  void sign(() => request('shown'), '2')
  expect(await behind).toBe('Error: 用户拒绝')
  expect(shown()?.request.title).toBe('shown')
})

test('a running signature is not interrupted', async () => {
  const { shown, ask } = open()
  let finish = (_signature: string) => {}
  const slow = ask(
    'slow',
    () =>
      new Promise((resolve) => {
        finish = resolve
      }),
  )
  await vi.advanceTimersByTimeAsync(0)
  shown()?.answer(true)
  await vi.advanceTimersByTimeAsync(170_000)
  // Confirming put a copy with the status 'signing' into the store, so answer no longer finds its
  // own object there and does nothing.
  shown()?.answer(false) // too late
  expect(await ask('other')).toMatch('Error')
  expect(shown()?.request.title).toBe('slow')
  finish('signature')
  expect(await slow).toBe('signature')
})

test('a closed page closes its sheet, but not a running signature', async () => {
  const { shown, ask, leave } = open()
  const signing = ask('signing')
  await vi.advanceTimersByTimeAsync(0)
  shown()?.answer(true)
  leave()
  expect(await signing).toBe('signing')
  // The signal is aborted already, so the queue refuses without opening a sheet.
  expect(await ask('late')).toBe('Error: 用户拒绝')

  const other = open()
  const otherAnswer = other.ask('asked')
  await vi.advanceTimersByTimeAsync(0)
  other.leave()
  expect(await otherAnswer).toBe('Error: 用户拒绝')
  expect(other.shown()).toBeNull()
})

test('a changed result has to be confirmed again', async () => {
  const { shown, sign } = open()
  const seen = { changes: [{ units: '-5' }], recipients: [], risks: [] }
  const worse = { ...seen, changes: [{ units: '-9' }] }
  // The first sheet allows a payment of 5, so run throws with the worse result. The second sheet
  // shows that result, its terms allow 9, and run signs.
  const run = vi.fn(async ({ pays }: Terms) => {
    if (pays[0]?.units !== '9') throw new KeyPageError('NOT_AGREED', '', { simulation: worse })
    return 'signed'
  })
  const transaction = { chain: 'ETH', simulation: Promise.resolve(seen) }
  const answer = sign(() => ({ ...request('pay'), transaction, run }))
  await vi.waitUntil(shown)
  shown()?.answer(true)
  await vi.waitUntil(() => shown()?.request.risks?.includes(CHANGED))
  expect(await shown()?.request.transaction?.simulation).toBe(worse)
  // The second run has to wait for a new answer from the user.
  expect(run).toHaveBeenCalledOnce()
  shown()?.answer(true)
  expect(await answer).toBe('signed')
})
