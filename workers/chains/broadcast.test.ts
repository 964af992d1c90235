/*
 * Drives `broadcast` with stubbed node calls and checks its result and the states it reports. One
 * test moves a fake clock through the retries that go on after the hash is returned, the other
 * covers refusals.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { broadcast } from './broadcast'
import { NoAnswerError, NodeRefusedError } from './node'

afterEach(() => vi.useRealTimers())

const signed = { family: 'EVM', hash: '0xa', transaction: '0x' } as const

test('a payment without a response is sent again until a node has it', async () => {
  vi.useFakeTimers()
  const onStateChange = vi.fn()
  const send = vi.fn().mockRejectedValue(new NoAnswerError())
  const hasArrived = vi.fn().mockRejectedValue(new NoAnswerError())
  expect(await broadcast({ ensureInTime() {}, onStateChange }, signed, send, hasArrived)).toBe(
    '0xa',
  )
  // The first retry comes after 2 s: a second send, again without an answer, so no state is due.
  await vi.advanceTimersByTimeAsync(2000)
  expect(onStateChange).not.toHaveBeenCalled()
  // The node refuses it because it already has it.
  send.mockRejectedValue(new NodeRefusedError('already known'))
  hasArrived.mockResolvedValue(true)
  // The next retry, 5 s later, settles it. The remaining time shows that no fourth send follows.
  await vi.advanceTimersByTimeAsync(300_000)
  expect(onStateChange.mock.calls).toEqual([['0xa', 'sent']])
  expect(send).toHaveBeenCalledTimes(3)
})

test('a payment counts as refused if no node accepts it or the app has timed out', async () => {
  const onStateChange = vi.fn()
  const refuse = async () => {
    throw new NodeRefusedError('fee too low')
  }
  const late = () => {
    throw new Error('too late')
  }
  const absent = async () => false
  await expect(
    broadcast({ ensureInTime() {}, onStateChange }, signed, refuse, absent),
  ).rejects.toThrow('fee too low')
  // `late` throws before anything is sent, so `refuse` and `absent` are not called here.
  await expect(
    broadcast({ ensureInTime: late, onStateChange }, signed, refuse, absent),
  ).rejects.toThrow()
  expect(onStateChange.mock.calls).toEqual([
    ['0xa', 'refused'],
    ['0xa', 'refused'],
  ])
})
