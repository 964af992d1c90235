import { afterEach, expect, test, vi } from 'vitest'
import { broadcast, once } from './broadcast'
import { NoAnswerError, NodeRefusedError } from './node'

afterEach(() => vi.useRealTimers())

const named = (hash: string) => ({ family: 'EVM', hash, transaction: '0x' }) as const

test('a payment whose answer was lost is sent again, never signed again until it is refused', async () => {
  vi.useFakeTimers()
  const send = vi.fn().mockRejectedValue(new NoAnswerError())
  const hasArrived = vi.fn().mockRejectedValue(new NoAnswerError())
  const pay = vi.fn(() => broadcast({ ensureInTime() {} }, named('0xa'), send, hasArrived))
  const request = { to: '0xb', amount: '0.2' }
  expect([await once(request, pay), await once(request, pay)]).toEqual(['0xa', '0xa'])
  // It did arrive, but the line is cut again before anybody can say so.
  send.mockRejectedValue(new NodeRefusedError('already known'))
  expect(await once(request, pay)).toBe('0xa')
  expect([pay.mock.calls.length, send.mock.calls.length]).toEqual([1, 3])

  hasArrived.mockResolvedValue(false)
  send.mockRejectedValue(new NodeRefusedError('fee too low'))
  await expect(once(request, pay)).rejects.toThrow('fee too low')
  expect(pay).toHaveBeenCalledTimes(2)
})

test('a node that refuses what it already has is no failure', async () => {
  const known = async () => {
    throw new NodeRefusedError('already known')
  }
  expect(await broadcast({ ensureInTime() {} }, named('0xc'), known, async () => true)).toBe('0xc')
})
