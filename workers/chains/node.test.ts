/*
 * Runs rpc against a stubbed fetch to check which failures are retried, how often, and which error
 * comes out in the end. Fake timers skip the pauses, so the tests that use them must advance time
 * before awaiting an answer.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { NoAnswerError, rpc } from './node'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const found = JSON.stringify({ result: '0x1' })

test.each([
  [429, 'Slow down'],
  [200, '{"error":{"code":-32005,"message":"limit exceeded"}}'],
  [200, '{"error":{"code":-32090,"message":"Too many requests, reason: call rate limit"}}'],
  [403, '{"Success":false,"Error":"request rate exceeded the allowed_rps(3), suspended for 1s"}'],
])('a rate-limited request is retried: %i %s', async (status, text) => {
  vi.useFakeTimers()
  const node = vi.fn(async () => new Response(found))
  // Three busy answers use up the pauses of 500, 1500 and 4000 ms, so the fourth attempt is the
  // last.
  for (const _ of [1, 2, 3]) node.mockResolvedValueOnce(new Response(text, { status }))
  vi.stubGlobal('fetch', node)
  const answer = rpc('http://node', 'eth_chainId', [])
  await vi.runAllTimersAsync()
  expect(await answer).toBe('0x1')

  node.mockImplementation(async () => new Response(text, { status }))
  // The expectation is attached before time advances, or the rejection would go unhandled.
  const none = expect(rpc('http://node', 'eth_chainId', [])).rejects.toThrow(NoAnswerError)
  await vi.runAllTimersAsync()
  await none
})

test('a lost request is retried, and a lasting outage is reported soon', async () => {
  vi.useFakeTimers()
  const networkError = new TypeError('Failed to fetch')
  const badGateway = new Response('', { status: 502 })
  const node = vi.fn(async () => new Response(found))
  node.mockRejectedValueOnce(networkError).mockResolvedValueOnce(badGateway)
  vi.stubGlobal('fetch', node)
  const answer = rpc('http://node', 'eth_chainId', [])
  await vi.runAllTimersAsync()
  expect(await answer).toBe('0x1')

  node.mockRejectedValue(networkError)
  const none = expect(rpc('http://node', 'eth_chainId', [])).rejects.toThrow(NoAnswerError)
  // The two pauses add up to 300 + 1500 = 1800 ms, so the error must come within 2000.
  await vi.advanceTimersByTimeAsync(2000)
  await none
})

test('a rate limit inside a contract is not retried', async () => {
  // The word "reverted" keeps this message from counting as a rate limit of the node.
  const refusal = '{"error":{"code":3,"message":"execution reverted: rate limit exceeded"}}'
  vi.stubGlobal('fetch', async () => new Response(refusal))
  await expect(rpc('http://node', 'eth_call', [])).rejects.toThrow('reverted')
})
