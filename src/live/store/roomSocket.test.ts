import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openLiveWs } from './roomSocket'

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
    this.sent.push(JSON.parse(frame).type)
  }
  close() {
    this.readyState = 3
    this.onclose()
  }
  open() {
    this.readyState = 1
    this.onopen()
  }
  say(frame: object) {
    this.onmessage({ data: JSON.stringify(frame) })
  }
}
let sockets: Socket[]
const last = () => sockets.at(-1) as Socket

beforeEach(() => {
  sockets = []
  vi.useFakeTimers({ now: 10_000 })
  vi.stubGlobal('WebSocket', Socket)
})
afterEach(() => vi.useRealTimers())

test('comes back ever more slowly, from the start after a success, and never once closed', () => {
  const statuses: string[] = []
  const handle = openLiveWs('token', 5, { onStatus: (status) => statuses.push(status) })
  for (const wait of [1000, 2000, 4000, 8000, 16_000, 30_000, 30_000]) {
    const before = sockets.length
    last().close()
    vi.advanceTimersByTime(wait - 1)
    expect(sockets).toHaveLength(before)
    vi.advanceTimersByTime(1)
    expect(sockets).toHaveLength(before + 1)
  }
  last().open()
  last().close()
  vi.advanceTimersByTime(1000)
  expect(sockets).toHaveLength(9)

  last().open()
  statuses.length = 0
  handle.close()
  vi.advanceTimersByTime(600_000)
  expect([sockets.length, statuses]).toEqual([9, []])
  expect(last().sent).toEqual(['auth', 'leave_room'])
})

test('signs in and joins again on every connection, and measures the clock', () => {
  const pongs: unknown[] = []
  const events: unknown[] = []
  openLiveWs('token', 5, {
    onPong: (info) => pongs.push(info),
    onEvent: (frame) => events.push(frame.type),
  })
  for (const connection of [1, 2]) {
    last().open()
    last().say({ type: 'ready', userId: 7 })
    vi.advanceTimersByTime(400)
    expect(last().sent, `connection ${connection}`).toEqual(['auth', 'join_room', 'ping'])
    vi.advanceTimersByTime(24_600)
    expect(last().sent).toHaveLength(4)
    last().close()
    vi.advanceTimersByTime(1000)
  }

  const now = Date.now()
  last().say({ type: 'pong', t: now - 30, serverTs: 99 })
  last().say({ type: 'pong', serverTs: 99 })
  last().onmessage({ data: 'no frame' })
  last().say({ nothing: true })
  last().say({ type: 'presence', count: 3 })
  expect(pongs).toEqual([
    { t: now - 30, serverTs: 99, rtt: 30 },
    { t: null, serverTs: 99, rtt: null },
  ])
  expect(events).toEqual(['presence'])
})
