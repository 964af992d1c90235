/*
 * Drives the chat socket with a fake WebSocket and fake timers, so that waits of up to a minute
 * pass at once. The tests play the service by calling the handlers of the latest fake socket, then
 * check which sockets were opened and what reached the callbacks, which share one list to show
 * their order.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Frame } from '../../api/reconnectingSocket'
import { openImWs } from './openImWs'

class FakeSocket {
  static opened: FakeSocket[] = []
  /**
   * 1 is WebSocket.OPEN.
   */
  readyState = 1
  sent: { type: string }[] = []
  onopen = () => {}
  onclose = () => {}
  onmessage = (_: { data: string }) => {}
  constructor() {
    // Reconnecting creates a new instance, so the length of this list is the number of connection
    // attempts.
    FakeSocket.opened.push(this)
  }
  send = (frame: string) => void this.sent.push(JSON.parse(frame))
  close = vi.fn()
}

let received: (Frame | string | number)[]
const open = () =>
  openImWs('token', {
    onStatus: (status) => received.push(status),
    onReady: (userId) => received.push(userId),
    onEvent: (frame) => received.push(frame),
  })
const latest = () => FakeSocket.opened.at(-1) as FakeSocket

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', FakeSocket)
  FakeSocket.opened = []
  received = []
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('reconnects with exponential backoff, which a successful sign-in resets', () => {
  open()
  const waits = [1, 2, 4, 8, 16, 30, 30]
  for (const [failures, seconds] of waits.entries()) {
    // Every second attempt opens before it drops. The waits still grow, because only the ready
    // frame resets them, not the opening.
    if (failures % 2) latest().onopen()
    latest().onclose()
    vi.advanceTimersByTime(seconds * 1000 - 1)
    expect(FakeSocket.opened).toHaveLength(failures + 1)
    vi.advanceTimersByTime(1)
    expect(FakeSocket.opened).toHaveLength(failures + 2)
  }
  latest().onopen()
  latest().onmessage({ data: '{"type":"ready","userId":1}' })
  latest().onclose()
  vi.advanceTimersByTime(1000)
  // The first socket and seven reconnections make 8. The ninth after just one second proves that
  // the wait is back at its start.
  expect(FakeSocket.opened).toHaveLength(waits.length + 2)
})

test('every connection signs in, sends pings and passes on events', () => {
  open()
  latest().onopen()
  vi.advanceTimersByTime(25_000)
  latest().onmessage({ data: '{"type":"pong"}' })
  vi.advanceTimersByTime(25_000)
  expect(latest().sent).toEqual([
    { type: 'auth', token: 'token' },
    { type: 'ping' },
    { type: 'ping' },
  ])

  const typing = { type: 'typing', convId: 1 }
  for (const frame of [{ type: 'ready', userId: '42' }, { type: 'pong' }, typing, { convId: 1 }]) {
    latest().onmessage({ data: JSON.stringify(frame) })
  }
  latest().onmessage({ data: '<html>' })
  // Events are queued and passed on by a timer of zero length, so they arrive only once the timers
  // advance. The ready frame skips this queue.
  vi.advanceTimersByTime(0)
  expect(received).toEqual(['connecting', 'open', 42, typing])
})

test('a connection without responses to pings is replaced', () => {
  open()
  const dead = latest()
  dead.onopen()
  // Pings are 25 seconds apart, so this covers two of them and the first reconnection wait of one
  // second.
  vi.advanceTimersByTime(51_000)
  expect(FakeSocket.opened).toHaveLength(2)
  expect(dead.close).toHaveBeenCalled()
  expect([dead.onmessage, dead.onclose]).toEqual([null, null])
  expect(received).toEqual(['connecting', 'open', 'closed', 'connecting'])
})

test('a closed socket neither reconnects nor passes on late frames', () => {
  const socket = open()
  // The drop starts a wait for reconnection, which close must cancel. It also reports closed once
  // more, hence the second entry below.
  latest().onclose()
  socket.close()
  latest().onmessage({ data: '{"type":"msg"}' })
  vi.advanceTimersByTime(60_000)
  expect(FakeSocket.opened).toHaveLength(1)
  expect(received).toEqual(['connecting', 'closed', 'closed'])
})
