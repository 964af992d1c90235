/*
 * Checks the text inside the QR code and the polling of `followTransfer`. The polling tests use
 * fake timers, so half a minute passes at once. They collect the reported transfers in `updates`
 * and compare the whole list, so that one report too many fails as well.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { deviceCodeText, readDeviceCode } from '../../links/deviceCode'
import { followTransfer, type ReceiveAnswer, type Transfer } from './followTransfer'

const code = { sessionId: 'abc', receiverPub: 'k+/=', sasSalt: 's+/=' }

test('the QR code contains the data that the other device reads', () => {
  expect(deviceCodeText(code)).toBe('vxdl:{"s":"abc","p":"k+/=","salt":"s+/=","w":"2of3"}')
  expect(readDeviceCode(` ${deviceCodeText(code)}\n`)).toEqual(code)
  // The reader also accepts the three values joined by dots, in the order session, public key,
  // salt.
  expect(readDeviceCode('vxdl:abc.k+/=.s+/=')).toEqual(code)
})

test.each(['vxdl:{"s":"abc","p":"k"}', 'vxdl:{"s":"abc","p":', 'vxdl:abc.k', 'vxdl:', ''])(
  'a code like %j is incomplete',
  (text) => expect(() => readDeviceCode(text)).toThrow('二维码内容不完整'),
)

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const waiting = { status: 'waiting' }
const timeout = new Error('MPC 超时: deviceLinkReceive')

// Each row has a name, the answers in the order of the polls, and the expected updates. The second
// row contains four errors but never three in a row, because a good answer resets the count.
test.each<[string, (ReceiveAnswer | Error)[], object[]]>([
  [
    'ends with the keys',
    [{ state: 'waiting' }, { state: 'done', restored: [4, 5] }, { state: 'waiting' }],
    [waiting, { status: 'done', walletCount: 2 }],
  ],
  [
    'survives two lost answers in a row',
    [timeout, timeout, { state: 'waiting' }, timeout, timeout, { state: 'done' }],
    [waiting, { status: 'done', walletCount: 0 }],
  ],
  [
    'ends with the third',
    [timeout, timeout, timeout, { state: 'done' }],
    [{ status: 'failed', reason: expect.stringContaining('重新生成'), detail: timeout.message }],
  ],
  [
    'ends at once when the code has expired',
    [Object.assign(new Error('Gone'), { code: 'LINK_EXPIRED' }), { state: 'done' }],
    [{ status: 'failed', reason: 'Gone' }],
  ],
])('a transfer %s', async (_, answers, expected) => {
  const updates: Transfer[] = []
  const ask = async () => {
    // Once the row's answers are used up, the transfer looks as if it were still waiting.
    const answer = answers.shift() ?? { state: 'waiting' }
    if (answer instanceof Error) throw answer
    return answer
  }
  const stop = followTransfer(ask, (transfer) => updates.push(transfer))
  // With 3 seconds before each poll, this leaves time for more than the six answers of the longest
  // row.
  await vi.advanceTimersByTimeAsync(30_000)
  stop()
  expect(updates).toEqual(expected)
})

test('polling never overlaps, and late responses are ignored', async () => {
  const updates: Transfer[] = []
  let answer = (_: ReceiveAnswer) => {}
  const ask = vi.fn(() => new Promise<ReceiveAnswer>((resolve) => (answer = resolve)))
  const stop = followTransfer(ask, (transfer) => updates.push(transfer))
  await vi.advanceTimersByTimeAsync(12_000)
  // Four polls would fit into 12 seconds, but the first one is still unanswered and holds back the
  // rest.
  expect(ask).toHaveBeenCalledTimes(1)
  stop()
  // Arrives after `stop`, so even the final state must not be reported.
  answer({ state: 'done' })
  await vi.advanceTimersByTimeAsync(12_000)
  expect(updates).toEqual([])
})
