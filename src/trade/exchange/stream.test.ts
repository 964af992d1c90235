/*
 * Drives openOsdexWs with a fake WebSocket and fake timers, so reconnect delays pass without real
 * waiting. Each constructed Socket adds itself to the shared sockets list, which lets the tests
 * count connection attempts and open, close or feed the newest one by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openOsdexWs } from './stream'

class Socket {
  readyState = 0
  sent: string[] = []
  onopen = () => {}
  onmessage = (_event: { data: string }) => {}
  onclose = () => {}
  constructor() {
    sockets.push(this)
  }
  send(frame: string) {
    this.sent.push(frame)
  }
  close() {
    this.readyState = 3
    this.onclose()
  }
  open() {
    this.readyState = 1
    this.onopen()
  }
}
let sockets: Socket[]
const last = () => sockets.at(-1) as Socket

beforeEach(() => {
  sockets = []
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', Socket)
})
afterEach(() => vi.useRealTimers())

test('reconnects with growing delays, which reset after a success, and stops when closed', () => {
  const stream = openOsdexWs('token')
  for (const wait of [1000, 2000, 4000, 8000, 16_000, 30_000, 30_000]) {
    const before = sockets.length
    last().close()
    // One millisecond before the delay ends there must be no new socket, and the next millisecond
    // must create it. This pins each delay exactly, including the cap at 30 seconds.
    vi.advanceTimersByTime(wait - 1)
    expect(sockets).toHaveLength(before)
    vi.advanceTimersByTime(1)
    expect(sockets).toHaveLength(before + 1)
  }
  last().open()
  expect([stream.connected(), last().sent]).toEqual([true, ['{"type":"auth","token":"token"}']])
  last().close()
  vi.advanceTimersByTime(1000)
  // Nine sockets: the first one, seven from the loop, and one that took only 1000 ms because the
  // successful open reset the delay.
  expect(sockets).toHaveLength(9)
  stream.close()
  vi.runAllTimers()
  expect([stream.connected(), sockets.length]).toEqual([false, 9])
})

test('forwards only mark prices and fills', () => {
  const updates: unknown[] = []
  const note = (news: unknown) => updates.push(news)
  openOsdexWs(null, { onMarks: note, onFill: note })
  last().open()
  expect(last().sent).toEqual([])
  for (const data of [
    'not json',
    'null',
    '{"type":"marks","data":{}}',
    '{"type":"fill"}',
    '{"type":"depth","data":[]}',
    '{"type":"marks","data":[{"symbol":"BTC","mark":"5","more":1}]}',
  ]) {
    last().onmessage({ data })
  }
  expect(updates).toEqual([[{ symbol: 'BTC', markPx: 5, indexPx: undefined, funding: undefined }]])
})
