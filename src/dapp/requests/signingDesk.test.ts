/*
 * Drives a desk from createSigningDesk through whole requests: ask for a signature, answer the
 * sheet that is open, and check what the page gets back. Fake timers stand in for the time that a
 * sheet may wait. Each test opens its own desk, so no sheet carries over from one to the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createSigningDesk } from './signingDesk'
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
 * Turns a rejection into text at once, so a request that fails before the test awaits it is not an
 * unhandled rejection.
 */
const settled = (promise: Promise<unknown>) =>
  promise.catch((error: Error) => `Error: ${error.message}`)

function open() {
  const { desk, sign } = createSigningDesk()
  return {
    shown: () => desk.getState().open,
    ask: (title: string, run?: () => Promise<string>) =>
      settled(sign('site.example', () => request(title, run))),
    sign,
  }
}

test('one signature at a time, whatever becomes of it', async () => {
  const { shown, ask, sign } = open()
  const first = ask('first')
  expect(await ask('second')).toBe('Error: 钱包正在处理上一个签名，请稍候')
  expect(shown()?.request.title).toBe('first')
  shown()?.answer(true)
  expect(await first).toBe('first')

  const unreadable = sign('site.example', () => Promise.reject(new Error('unreadable')))
  expect(await settled(unreadable)).toBe('Error: unreadable')

  const third = ask('third')
  // Lets pending promises run, so the sheet is open before it is answered. Without this, shown()
  // could still be null and the answer would be lost.
  await vi.advanceTimersByTimeAsync(0)
  shown()?.answer(false)
  expect(await third).toBe('Error: 用户拒绝')
  expect(shown()).toBeNull()
})

test('a forgotten sheet gives way and its page hears of it', async () => {
  const { shown, ask } = open()
  const forgotten = ask('forgotten')
  await vi.advanceTimersByTimeAsync(89_999)
  expect(await ask('early')).toMatch('Error')
  // One more millisecond makes 90,000, and the next request may take the place of the sheet.
  await vi.advanceTimersByTimeAsync(1)
  const next = ask('next')
  expect(await forgotten).toBe('Error: 用户拒绝')
  expect(shown()?.request.title).toBe('next')
  shown()?.answer(true)
  expect(await next).toBe('next')
})

test('nothing gives way while the wallet signs', async () => {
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
  shown()?.answer(false) // too late
  expect(await ask('other')).toMatch('Error')
  expect(shown()?.request.title).toBe('slow')
  finish('signature')
  expect(await slow).toBe('signature')
})
