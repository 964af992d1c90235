/*
 * Drives openLiveWs with a fake WebSocket and fake timers, so that minutes of reconnecting take no
 * real time. The tests play the service: they open, drop or feed the newest socket by hand, then
 * check which frames were sent and which handlers ran. Each constructed socket adds itself to a
 * shared list that is emptied before every test, so its length counts the connection attempts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openLiveWs } from './roomSocket'

class Socket {
  readyState = 0
  sent: string[] = []
  token?: string
  onopen = () => {}
  onmessage = (_event: { data: string }) => {}
  onclose = (_event: { code: number }) => {}
  constructor() {
    sockets.push(this)
  }
  send(frame: string) {
    const { type, token } = JSON.parse(frame)
    this.sent.push(type)
    // Frames without a token leave this alone, so it keeps the one sent with auth.
    this.token ??= token
  }
  close(code = 1006) {
    this.readyState = 3
    this.onclose({ code })
  }
  /**
   * Advancing by zero lets pending promises settle, so the token is read and auth sent before the
   * test goes on.
   */
  async open() {
    this.readyState = 1
    this.onopen()
    await vi.advanceTimersByTimeAsync(0)
  }
  say(frame: object) {
    this.onmessage({ data: JSON.stringify(frame) })
  }
}
let sockets: Socket[]
const readToken = async () => `token ${sockets.length}`
const last = () => sockets.at(-1) as Socket

beforeEach(() => {
  sockets = []
  vi.useFakeTimers({ now: 10_000 })
  vi.stubGlobal('WebSocket', Socket)
})
afterEach(() => vi.useRealTimers())

test('reconnects with exponential backoff, which a success resets, until it is closed', async () => {
  const statuses: string[] = []
  const handle = openLiveWs(readToken, 5, {
    onStatus: (status) => statuses.push(status),
    onEvent: ({ type }) => statuses.push(type),
  })
  for (const wait of [1000, 2000, 4000, 8000, 16_000, 30_000, 30_000]) {
    const before = sockets.length
    last().close()
    vi.advanceTimersByTime(wait - 1)
    expect(sockets).toHaveLength(before)
    vi.advanceTimersByTime(1)
    expect(sockets).toHaveLength(before + 1)
  }
  await last().open()
  last().close()
  vi.advanceTimersByTime(1000)
  // The first socket, seven retries above and this one; a wait of only 1000 shows the reset.
  expect(sockets).toHaveLength(9)

  await last().open()
  statuses.length = 0
  handle.close()
  last().say({ type: 'presence' }) // a late event
  vi.advanceTimersByTime(600_000)
  expect([sockets.length, statuses]).toEqual([9, []])
  // No ping, because the handle was closed before the 400 ms of the first one were over.
  expect(last().sent).toEqual(['auth', 'leave_room'])
})

test('signs in, joins the room and measures the clock on every connection', async () => {
  const pongs: unknown[] = []
  const events: unknown[] = []
  openLiveWs(readToken, 5, {
    onPong: (info) => pongs.push(info),
    onEvent: (frame) => events.push(frame.type),
  })
  for (const connection of [1, 2]) {
    await last().open()
    last().say({ type: 'ready', userId: 7 })
    vi.advanceTimersByTime(400)
    expect(last().sent, `connection ${connection}`).toEqual(['auth', 'join_room', 'ping'])
    // The session token may have changed.
    expect(last().token).toBe(`token ${connection}`)
    // Together with the 400 above this makes 25,000, when the regular ping is due.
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
