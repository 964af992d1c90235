/*
 * Runs the real store of `useLive` with its surroundings replaced: the service, the socket, the
 * voice engine, the player, the storage and the session. A test sets replies in `service.answers`,
 * calls an action or passes a frame to `receive`, and compares the state with what it expects.
 * Requests and device actions go into one shared `log`, so their order can be checked across
 * modules. The store is shared by the tests, and `afterEach` has to reset it.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { ApiError } from '../api/ApiError'
import type { Frame } from '../api/reconnectingSocket'
import { wait } from '../platform/durations'
import type { LiveSocketHandlers } from './store/roomSocket'
import { micNotice } from './store/speaking'
import type { LiveFields } from './store/state'
import { useLive } from './useLive'

/**
 * `vi.mock` is moved above the imports, so what its factories use must be created in `vi.hoisted`.
 * For the same reason zustand is imported dynamically here. A real store is needed because one
 * test changes the account and expects `useLive` to notice it.
 */
const session = await vi.hoisted(async () => {
  const { create } = await import('zustand')
  return create<{ user: { id: number } | null }>()(() => ({ user: { id: 1 } }))
})
vi.mock('../account/session', () => ({ useSession: session }))
/**
 * The only value in the mocked storage: reads of any key give `1` or null by this flag, and any
 * write sets it.
 */
const notice = vi.hoisted(() => ({ isRead: true }))
vi.mock('@react-native-async-storage/async-storage', () => ({
  default: {
    getItem: async () => (notice.isRead ? '1' : null),
    setItem: async () => {
      notice.isRead = true
    },
  },
}))
vi.mock('../api/sessionToken', () => ({ getToken: async () => 'token' }))

/** Requests to the service and actions on this device, in order. */
const log = vi.hoisted(() => [] as string[])
type Answers = Record<string, (...args: unknown[]) => unknown>
/**
 * An object around the answers, so that a test can replace them after the mock was made. They are
 * looked up at the time of each request.
 */
const service = vi.hoisted(() => ({ answers: {} as Answers }))
// The proxy offers a function for whatever name is asked for, so a new request needs no change
// here. Without an answer the request resolves to an empty object.
vi.mock('../api/live', () => {
  const call =
    (name: string) =>
    async (...args: unknown[]) => {
      // Arguments left undefined are not logged: joining without a password gives `join "A"`, and
      // with one `join "A" "1234"`.
      const defined = args.filter((value) => value !== undefined)
      // Logged before the answer is computed, so a refused request is in the log too.
      log.push([name, ...defined.map((value) => JSON.stringify(value))].join(' '))
      return (await service.answers[name]?.(...args)) ?? {}
    }
  return { Live: new Proxy({}, { get: (_, name: string) => call(name) }) }
})

/** A test can delay the moment from which the room hears this device. */
const voice = vi.hoisted(() => ({ heard: Promise.resolve() }))

/**
 * The handlers of the sockets opened in a test, oldest first. The last entry belongs to the newest
 * connection, and calling its handlers plays the part of the server.
 */
const sockets = vi.hoisted(() => [] as Required<LiveSocketHandlers>[])
vi.mock('./store/roomSocket', () => ({
  openLiveWs(_token: string, roomId: number, handlers: Required<LiveSocketHandlers>) {
    sockets.push(handlers)
    // Logs the number of the room and not its code, so closing the socket of room A reads `close
    // socket 65`.
    return { close: () => log.push(`close socket ${roomId}`) }
  },
}))
vi.mock('./player/player', () => ({
  applySnapshot: () => {},
  playerStart: () => {},
  // The context is also updated for other reasons; only updates that carry `onMic` are logged.
  playerUpdateCtx: ({ onMic }: { onMic?: boolean }) =>
    onMic !== undefined && log.push(`on mic ${onMic}`),
  playerStop: () => log.push('stop player'),
}))
vi.mock('./voice/voiceEngine', () => ({
  destroyLiveVoice: () => log.push('leave voice'),
  // Returns a new object on each call. It keeps no state, so tests see the voice engine only
  // through the log.
  getLiveVoice: () => ({
    stopScreen: () => log.push('stop capture'),
    join: ({ token }: { token: string }) => log.push(`voice ${token}`),
    renewToken: (token: string) => log.push(`voice renewed ${token}`),
    onMicFailure: () => {},
    // Read at the call, so a test must replace `voice.heard` before it opens the microphone.
    whenHeard: () => voice.heard,
    setSilent: (reason: string, on: boolean) => log.push(`silent, ${reason}: ${on}`),
  }),
}))
vi.mock('./guards/keepAlive', () => ({
  liveKeepAliveStart: () => {},
  liveKeepAliveStop: () => log.push('end notice'),
}))

/**
 * Equals the id in the mocked session above. The two must be changed together.
 */
const ME = 1
const HOST = 2
const live = () => useLive.getState()
/**
 * The id is the character code of the first letter: 65 for A and 66 for B.
 */
const room = (code: string) => ({
  id: code.charCodeAt(0),
  code,
  title: `Room ${code}`,
  hostUserId: HOST,
  status: 'live',
})
/**
 * The HTTP status is 403 in all cases, so tests that use this differ only by `code`. The throw
 * happens inside the asynchronous mock and reaches the store as a rejected promise.
 */
const refuseWith = (code: number) => () => {
  throw new ApiError('refused', 403, code)
}
const seat = (userId: number, role = 'speaker', micState = 'on') => ({ userId, role, micState })
/**
 * Goes to the newest socket. If none was opened, the frame is dropped without an error, so a test
 * has to join first.
 */
const receive = (frame: Frame) => sockets.at(-1)?.onEvent(frame)
/**
 * Fills the draft and sends it. The promise is returned, so a test can also look at the state
 * while the line is still on its way.
 */
const sendText = (text: string) => {
  live().write(text)
  return live().send()
}
/**
 * Gives requests that the store started without waiting for them the time to finish.
 */
const flush = () => wait(0)

// Built anew before each test, so replies replaced by one test do not reach the next. The default
// user is a listener in a room whose host has id 2.
beforeEach(() => {
  service.answers = {
    join: (code) => ({ room: room(String(code)), role: 'listener', micState: 'off' }),
    detail: (code) => ({
      room: room(String(code)),
      seats: [seat(HOST, 'host')],
      online: 2,
      myRole: 'listener',
    }),
  }
})
afterEach(() => {
  voice.heard = Promise.resolve()
  // Disposing writes to the log itself, so the log and the sockets are emptied after it.
  live().disposeSession()
  log.length = 0
  sockets.length = 0
})

/** Joins room A and opens its socket. */
async function inRoomA() {
  expect(await live().openRoom('A')).toBe(true)
  sockets.at(-1)?.onStatus('open')
  sockets.at(-1)?.onReady(ME)
  await flush()
  // Removes the entries of joining, so that tests see only what happens afterwards.
  log.length = 0
}

describe('entering and leaving', () => {
  // Four codes have an answer of their own, and 50000 stands for the rest, which give `false`. In
  // each case there is a single request, without a second try or a `leave`.
  test.each([
    [40311, 'need_pass'],
    [40307, 'kicked'],
    [41001, 'ended'],
    [40401, 'not_found'],
    [50000, false],
  ])('a join refused with %d answers %s and holds no room', async (code, entry) => {
    service.answers.join = refuseWith(code)
    expect([await live().openRoom('A', '1234'), live().room]).toEqual([entry, null])
    expect(log).toEqual(['join "A" "1234"'])
  })

  // The state of the socket decides. After `closed` the room is joined anew and the old socket is
  // closed, but the voice connection is kept, so the sound need not be interrupted.
  test('a connected room is not joined again, a disconnected one is', async () => {
    await inRoomA()
    expect([await live().openRoom('A'), log]).toEqual([true, []])
    sockets.at(-1)?.onStatus('closed')
    expect(await live().openRoom('A')).toBe(true)
    expect(log).toContain('join "A"')
    expect(log).toContain('close socket 65')
    expect(log).not.toContain('leave voice')
  })

  test('the previous room is left after another one was joined', async () => {
    await inRoomA()
    const { join = () => {} } = service.answers
    service.answers.join = refuseWith(40311)
    expect(await live().openRoom('B')).toBe('need_pass')
    // Names a room that is not the current one and must change nothing. `splice(0)` returns the
    // log and empties it in one step, so the next check starts from zero.
    await live().leaveRoom('B')
    expect([live().room?.code, log.splice(0)]).toEqual(['A', ['join "B"']])

    service.answers.join = join
    await live().openRoom('B')
    // The new room is joined before the old one is given up; in the other order, a refusal would
    // leave the user in no room. Only the first six entries are compared, because entering B goes
    // on logging.
    expect(log.slice(0, 6)).toEqual([
      'join "B"',
      'close socket 65',
      'stop player',
      'leave voice',
      'end notice',
      'leave "A"',
    ])
    expect(live()).toMatchObject({ room: { code: 'B' } })
  })

  test('a user refused by another room keeps speaking and sharing in the current one', async () => {
    await inRoomA()
    receive({ type: 'seat_update', seats: [seat(ME, 'speaker', 'off')] })
    await live().toggleMic(true)
    const speaking = { micState: 'on', myScreen: { shareId: 3, startedAt: 0 } } as const
    // Set directly, to have a share without going through its start. The same object serves as the
    // expectation below.
    useLive.setState(speaking)
    service.answers.join = refuseWith(40311)
    await live().openRoom('B')
    expect(live()).toMatchObject({ room: { code: 'A' }, myRole: 'speaker', ...speaking })
  })

  test('a user who leaves while joining is not in the room', async () => {
    // Keeps the request to join open until the test calls `respond`. The user leaves in between,
    // so the late answer must not bring the room back. The service has already let the user in,
    // hence the expected `leave "A"` at the end.
    let respond = (_joined: unknown) => {}
    service.answers.join = () => new Promise((resolve) => (respond = resolve))
    const entry = live().openRoom('A')
    await flush()
    live().disposeSession()
    respond({ room: room('A') })
    expect([await entry, live().room, sockets]).toEqual([false, null, []])
    expect(log.at(-1)).toBe('leave "A"')
  })

  test('a new room is joined at once; a refusal has a reason', async () => {
    const plan = { title: 'T', micMode: 'free', joinMode: 'public', autoPost: false } as const
    service.answers.create = refuseWith(40901)
    expect((await live().createRoom(plan)).error).toMatch('已有一个正在直播的房间')
    service.answers.create = () => ({ room: room('N') })
    expect([await live().createRoom(plan), live().room?.code]).toEqual([{ code: 'N' }, 'N'])
  })

  // Opening an own room asks first while the notice is unread, and the microphone stays off until
  // the answer. Creating a room opens it without a question, although the notice is set to unread
  // again.
  test('the host of a new room speaks at once, the host of a scheduled one after the notice', async () => {
    notice.isRead = false
    service.answers.create = () => ({ room: room('N') })
    service.answers.join = () => ({ room: room('N'), role: 'host', micState: 'on' })
    service.answers.detail = () => ({ room: room('N'), myRole: 'host' })
    service.answers.mic = (_, on) => ({ micState: on ? 'on' : 'off' })
    await live().openOwnRoom('N')
    await flush()
    expect([live().micState, live().question]).toEqual(['off', 'start'])
    await live().answerQuestion(true)
    expect([live().micState, log.at(-1)]).toEqual(['on', 'mic "N" true'])

    notice.isRead = false
    await live().createRoom({ title: 'T', micMode: 'free', joinMode: 'public', autoPost: false })
    await flush()
    expect([live().micState, live().question]).toEqual(['on', null])
  })

  test('a new room is not given up for the one before a reload', async () => {
    // Fake timers let the test pass through the waiting times of rejoining. The first attempts for
    // A fail during one second; then joining works again while the creation of B still takes
    // three. Ten seconds cover both. B must win, with no request to leave or end a room.
    vi.useFakeTimers()
    const { join = () => {} } = service.answers
    service.answers.join = refuseWith(50000)
    const rejoined = live().rejoinRoom('A')
    await vi.advanceTimersByTimeAsync(1000)
    service.answers.join = join
    service.answers.create = () => wait(3000).then(() => ({ room: room('B') }))
    const created = live().createRoom({ title: 'Room B' } as never)
    await vi.advanceTimersByTimeAsync(10_000)
    // Real timers return before the last wait and before `afterEach`, which would otherwise run on
    // the fake clock.
    vi.useRealTimers()
    await Promise.all([rejoined, created])
    expect(live().room?.code).toBe('B')
    expect(log.filter((line) => /^(end|leave) "/.test(line))).toEqual([])
  })

  test('a new account has no data of the previous one', async () => {
    await inRoomA()
    useLive.setState({ upcoming: [{ id: 1, hostUserId: 1, title: 'Mine', scheduledAt: 1 }] })
    session.setState({ user: { id: 9 } })
    expect(live()).toMatchObject({ room: null, myId: null, upcoming: [] })
    // Restores the user for the tests that follow, since the session is shared as well.
    session.setState({ user: { id: ME } })
  })
})

describe('events from the socket', () => {
  // The lines come from the host, so they are never taken for own ones.
  const line = (id: number) => ({ id, userId: HOST, kind: 'text', content: `line ${id}` })

  test.each<[string, Partial<LiveFields>, Frame, object]>([
    ['presence', {}, { type: 'presence', count: '12' }, { online: 12 }],
    [
      'a changed setting',
      {},
      { type: 'room_update', room: { title: 'New' } },
      { room: { code: 'A', title: 'New' } },
    ],
    ['the user was removed', {}, { type: 'kicked', userId: ME }, { kicked: true }],
    ['another user was removed', {}, { type: 'kicked', userId: HOST }, { kicked: false }],
    [
      'the user was muted in the chat',
      {},
      { type: 'chat_mute', userId: ME, muted: 1 },
      { iChatMuted: true },
    ],
    [
      'a hidden line',
      { messages: [line(1), line(2)] as never },
      { type: 'message_hide', messageId: '1' },
      { messages: [{ id: 2 }] },
    ],
    ['an own reaction', {}, { type: 'reaction', userId: ME, emoji: 'x' }, { reactions: [] }],
    ['the end of the room', {}, { type: 'room_ended' }, { ended: true }],
    [
      'a share that ended',
      { screen: { active: true, shareId: 4 } },
      { type: 'screen', active: false, shareId: 4 },
      { screen: null },
    ],
    [
      'an old player state',
      { player: { main: { version: 5 } as never, bgm: null } },
      { type: 'player', slot: 'main', version: 4 },
      { player: { main: { version: 5 } } },
    ],
    [
      'a new player state',
      { player: { main: { version: 5 } as never, bgm: null } },
      { type: 'player', slot: 'main', version: 5, state: 'paused' },
      { player: { main: { state: 'paused' } } },
    ],
    [
      'an unknown player slot',
      {},
      { type: 'player', slot: '__proto__', version: 5 },
      { player: { main: null, bgm: null } },
    ],
  ])('%s', async (_, before, frame, after) => {
    await inRoomA()
    // Done after joining, so that entering the room cannot overwrite these fields.
    useLive.setState(before)
    receive(frame)
    expect(live()).toMatchObject(after)
  })

  // The user's own seat in the list sets the role and the microphone, and a list without that seat
  // makes a listener. Both changes ask for a new token. The raised hands are loaded only for the
  // cohost.
  test('role and microphone follow the seat', async () => {
    await inRoomA()
    receive({ type: 'seat_update', seats: [seat(HOST, 'host'), seat(ME, 'cohost', 'muted')] })
    expect(live()).toMatchObject({ myRole: 'cohost', micState: 'muted' })
    expect(log).toEqual(['token "A"', 'on mic true', 'hands "A"'])
    log.length = 0
    receive({ type: 'seat_update', seats: [seat(HOST, 'host')] })
    expect(live()).toMatchObject({ myRole: 'listener', micState: 'off' })
    expect(log).toEqual(['token "A"', 'on mic false'])
  })

  test('the voice channel follows the seat', async () => {
    const access = (token: string, role: string) => ({ channel: 'c', token, uid: ME, role })
    service.answers.join = () => ({
      room: room('A'),
      role: 'listener',
      rtc: access('1', 'audience'),
    })
    service.answers.token = () => ({ rtc: access('2', 'host') })
    await live().openRoom('A')
    sockets.at(-1)?.onReady(ME)
    await flush()
    // Hides the outer `voice` within this test. It empties the whole log, including the lines it
    // filters out, so each call shows only the voice entries since the last one.
    const voice = () => log.splice(0).filter((line) => /^(voice|silent)/.test(line))
    expect(voice()).toEqual(['silent, listener: true', 'voice 1'])
    receive({ type: 'seat_update', seats: [seat(ME)] })
    await flush()
    // The token is renewed and the channel joined again with it. The reason `listener` for silence
    // ends here, but `off` ends only when the user opens the microphone.
    expect(voice()).toEqual(['silent, listener: false', 'voice renewed 2', 'voice 2'])
    await live().toggleMic(true)
    expect(voice()).toEqual(['silent, off: false'])
    receive({ type: 'seat_update', seats: [seat(ME, 'speaker', 'muted')] })
    expect(voice()).toEqual(['silent, off: true'])
  })

  // After the failure the user has a seat but still the listener's token. The next `onReady` loads
  // the details, finds the seat and asks for the token again. Once the role of the token fits, the
  // same list of seats causes no further request.
  test('a speaker whose token failed to load gets it with the next news of the seats', async () => {
    const access = (role: string) => ({ rtc: { channel: 'c', token: role, uid: ME, role } })
    service.answers.join = () => ({ room: room('A'), role: 'listener', ...access('audience') })
    await inRoomA()
    service.answers.token = refuseWith(50000)
    receive({ type: 'seat_update', seats: [seat(ME)] })
    await flush()
    service.answers.token = () => access('host')
    service.answers.detail = () => ({ room: room('A'), seats: [seat(ME)] })
    sockets.at(-1)?.onReady(ME)
    await flush()
    expect(live().rtc?.role).toBe('host')
    log.length = 0
    receive({ type: 'seat_update', seats: [seat(ME)] })
    expect(log).toEqual([])
  })

  test('a share ends only by its own event, with the reason', async () => {
    await inRoomA()
    useLive.setState({ myScreen: { shareId: 4, startedAt: 0 }, screenNotice: null })
    // The id 5 belongs to another share, so the user's own share with id 4 goes on. The event with
    // id 4 stops the capture and turns its reason into a text.
    receive({ type: 'screen', active: false, shareId: 5, reason: 'timeout' })
    expect(live().myScreen).not.toBeNull()
    receive({ type: 'screen', active: false, shareId: 4, reason: 'timeout' })
    expect(live()).toMatchObject({
      myScreen: null,
      screenNotice: '屏幕分享已达最长时长,已自动结束',
    })
    expect(log).toContain('stop capture')
  })

  test('missed events are loaded after a reconnect', async () => {
    await inRoomA()
    // Stand for what happened while the socket was closed. They must be fetched at `onReady`,
    // since no frame brings them.
    service.answers.messages = () => ({ messages: [line(8)] })
    service.answers.detail = () => ({ room: room('A'), seats: [seat(ME)], online: 5 })
    const socket = sockets.at(-1)
    socket?.onStatus('closed')
    socket?.onStatus('open')
    socket?.onReady(ME)
    await flush()
    expect(log).toContain('player "A"')
    expect(live()).toMatchObject({ online: 5, myRole: 'speaker', messages: [{ id: 8 }] })

    // A user removed during the gap got no `kicked` frame, and learns it from the refused request
    // for the details.
    service.answers.detail = refuseWith(40307)
    socket?.onReady(ME)
    await flush()
    expect(live().kicked).toBe(true)
  })
})

describe('actions', () => {
  // The second entry of each row creates a situation in which the service believes that the
  // microphone is on. The test then sends that news and expects the microphone to stay closed: a
  // report from the service alone must not open it.
  test.each<[string, () => Promise<unknown>]>([
    [
      'the request for "off" failed',
      async () => {
        await live().toggleMic(true)
        service.answers.mic = () => {
          // The answer replaces itself before it throws, so only the first request fails. Two
          // entries in the log show that turning off was tried again.
          service.answers.mic = () => ({ micState: 'off' })
          throw new Error('no network')
        }
        await live().toggleMic(false)
        expect(log.filter((line) => line === 'mic "A" false')).toHaveLength(2)
      },
    ],
    [
      'the response to "on" arrived after "off"',
      async () => {
        // Answers after 5 ms, so the response to `on` is still open when the user turns the
        // microphone off. The last request must be the one for `off`, or the others would go on
        // seeing an open microphone.
        service.answers.mic = (_, on) =>
          new Promise((resolve) => setTimeout(resolve, 5, { micState: on ? 'on' : 'off' }))
        const slow = live().toggleMic(true)
        await flush()
        await Promise.all([slow, live().toggleMic(false)])
        expect(log.at(-1)).toBe('mic "A" false')
      },
    ],
    [
      'a manager muted it before the response to "on"',
      async () => {
        service.answers.mic = async () => {
          // The frame arrives while the request is running, so the response `on` is older than the
          // muting and must not undo it.
          receive({ type: 'seat_update', seats: [seat(ME, 'speaker', 'muted')] })
          return { micState: 'on' }
        }
        await live().toggleMic(true)
      },
    ],
    ['a manager gave the user a seat', async () => {}],
    [
      'the connection was lost and joined again',
      async () => {
        service.answers.join = () => ({ room: room('A'), role: 'speaker', micState: 'on' })
        sockets.at(-1)?.onStatus('closed')
        await live().openRoom('A')
      },
    ],
    [
      'it was on on another device, or before a reload',
      async () => {
        // Without the session the store no longer knows the microphone as its own. Joining then
        // reports `on`, and the store has to turn it off at the service too.
        live().disposeSession()
        service.answers.join = () => ({ room: room('A'), role: 'speaker', micState: 'on' })
        await live().openRoom('A')
        expect([live().micState, log.at(-1)]).toEqual(['off', 'mic "A" false'])
      },
    ],
  ])('the microphone stays off although the service says "on": %s', async (_, happen) => {
    await inRoomA()
    receive({ type: 'seat_update', seats: [seat(ME, 'speaker', 'off')] })
    await happen()
    receive({ type: 'seat_update', seats: [seat(ME, 'speaker', 'on')] })
    expect(live().micState).toBe('off')
  })

  // The same change, a hand that is no longer raised, has three causes, and only the host's
  // refusal may produce a notice.
  test.each<[string, () => unknown, string[]]>([
    [
      'by the host',
      () => receive({ type: 'seat_update', seats: [] }),
      ['主持人放下了你的手,这次先不上麦'],
    ],
    [
      'by myself',
      async () => {
        await live().raiseHand(false)
        receive({ type: 'seat_update', seats: [] })
      },
      [],
    ],
    [
      'because of a seat',
      () => receive({ type: 'seat_update', seats: [seat(ME, 'speaker', 'off')] }),
      [],
    ],
  ])('a lowered hand is reported only if the host rejected it: %s', async (_, lower, defined) => {
    await inRoomA()
    await live().raiseHand(true)
    receive({ type: 'seat_update', seats: [{ ...seat(ME, 'listener', 'off'), handRaised: true }] })
    const notices: (string | null)[] = []
    // Compares the state before and after each change, as `micNotice` expects. Most changes give
    // null, which is filtered out before the check.
    const stop = useLive.subscribe((now, before) => notices.push(micNotice(now, before)))
    await lower()
    stop()
    expect(notices.filter(Boolean)).toEqual(defined)
  })

  // The reload holds seats of version 1 and finishes after the microphone was opened with version
  // 2, so its `off` must be ignored. The frame with version 3 is newer and closes the microphone.
  test('an outdated response does not close the microphone', async () => {
    const seats = (micState: string) => [seat(ME, 'host', micState)]
    await inRoomA()
    receive({ type: 'seat_update', seats: seats('off'), seatsVersion: 1 })
    let respond = () => {}
    service.answers.detail = () =>
      new Promise((resolve) => {
        respond = () => resolve({ room: room('A'), seats: seats('off'), seatsVersion: 1 })
      })
    service.answers.mic = () => ({ micState: 'on', seatsVersion: 2 })
    const reload = live().refreshDetail()
    await live().toggleMic(true)
    respond()
    await reload
    expect(live().micState).toBe('on')
    receive({ type: 'seat_update', seats: seats('off'), seatsVersion: 3 })
    expect(live().micState).toBe('off')
  })

  test('the others see an open microphone only when they can hear it', async () => {
    await inRoomA()
    receive({ type: 'seat_update', seats: [seat(ME, 'speaker', 'off')] })
    let connect = () => {}
    // As long as this promise is open, the device is not yet heard. The user sees `on` at once,
    // but the request that tells the others must wait for `connect`.
    voice.heard = new Promise((resolve) => (connect = resolve))
    const opening = live().toggleMic(true)
    await flush()
    expect([live().micState, log.filter((line) => /^mic/.test(line))]).toEqual(['on', []])
    connect()
    await opening
    expect(log.at(-1)).toBe('mic "A" true')
  })

  test('taking a seat opens the microphone', async () => {
    await inRoomA()
    // The seat arrives as a frame during the request. In contrast to a seat given by a manager,
    // the user asked for this one, so the microphone opens.
    service.answers.takeSeat = () => receive({ type: 'seat_update', seats: [seat(ME)] })
    await live().takeSeat()
    expect(live()).toMatchObject({ myRole: 'speaker', micState: 'on' })
  })

  // Here the wish to start is the user's own action, so the microphone opens although joining
  // alone would leave it closed.
  test('starting a scheduled room opens the microphone', async () => {
    service.answers.startSchedule = () => ({ code: 'A' })
    service.answers.join = () => ({ room: room('A'), role: 'host', micState: 'on' })
    service.answers.detail = () => ({ room: room('A'), myRole: 'host' })
    service.answers.mic = (_, on) => ({ micState: on ? 'on' : 'off' })
    expect(await live().startSchedule(3)).toEqual({ code: 'A' })
    await flush()
    expect([live().micState, log.at(-1)]).toEqual(['on', 'mic "A" true'])
  })

  test('a refused microphone is off again; a muted one sends no request', async () => {
    await inRoomA()
    service.answers.mic = refuseWith(40300)
    const request = live().toggleMic(true)
    // Checked before the request is awaited: the state changes at once and is taken back when the
    // service refuses. For a muted user `toggleMic` answers false and must not send anything.
    expect(live().micState).toBe('on')
    await expect(request).rejects.toThrow('refused')
    expect(live().micState).toBe('off')
    log.length = 0
    useLive.setState({ micState: 'muted' })
    expect([await live().toggleMic(true), live().micState, log]).toEqual([false, 'muted', []])
  })

  test('a failed line is marked, and newer lines stay below it', async () => {
    await inRoomA()
    service.answers.sendMessage = () => {
      throw new Error('no network')
    }
    receive({ type: 'message', message: { id: 7, userId: HOST, kind: 'text', content: 'hi' } })
    await sendText('  hello ')
    await sendText('   ')
    receive({ type: 'message', message: { id: 8, userId: HOST, kind: 'text', content: 'bye' } })
    const [, failed, newer] = live().messages
    expect(failed).toMatchObject({ content: 'hello', pending: false, failed: true })
    expect(newer).toMatchObject({ id: 8 })
  })

  // A refusal by the service differs from a lost connection: the line is removed instead of being
  // marked as failed. Its text goes before what was typed meanwhile, so `hello` and `and` become
  // `hello and`.
  test('a refused line goes back into the draft, before newer text', async () => {
    await inRoomA()
    service.answers.sendMessage = refuseWith(42901)
    const sending = sendText('hello')
    live().write('and')
    await expect(sending).rejects.toThrow('refused')
    expect(live()).toMatchObject({ messages: [], draft: 'hello and' })
  })

  test('a line whose response was lost appears once', async () => {
    await inRoomA()
    service.answers.sendMessage = (_, sent) => {
      // The service returns the id chosen by the client as `clientKey`. By it the store recognises
      // the line as the one it is sending, so the later error neither doubles it nor marks it as
      // failed.
      const { clientId: clientKey } = sent as { clientId: string }
      const message = { id: 5, userId: ME, kind: 'text', content: 'hello', clientKey }
      receive({ type: 'message', message })
      throw new Error('no network')
    }
    await sendText('hello')
    expect(live().messages).toMatchObject([{ id: 5, pending: false, failed: false }])
  })

  test('only one reaction is sent in 700 ms', async () => {
    await inRoomA()
    const now = vi.spyOn(Date, 'now')
    // The second tap comes 500 ms after the first and is dropped. The third comes 800 ms after the
    // first and is sent, although only 300 ms have passed since the dropped one: the time counts
    // from the last reaction sent.
    for (const at of [10_000, 10_500, 10_800]) {
      now.mockReturnValue(at)
      await live().sendReaction('x')
    }
    now.mockRestore()
    expect(log).toHaveLength(2)
  })

  // A key from the service is used as it is, whatever the status. Without one, 429 has its own
  // text and 500 gets the general one. The command answers false and does not throw.
  test.each([
    [{ errKey: 'live.player.err.noPerm', status: 403 }, 'live.player.err.noPerm'],
    [{ errKey: undefined, status: 429 }, 'live.player.err.tooFast'],
    [{ errKey: undefined, status: 500 }, 'live.player.err.generic'],
  ])('a player command refused with %j sets the error %s', async ({ errKey, status }, key) => {
    await inRoomA()
    service.answers.playerCmd = () => {
      throw Object.assign(new ApiError('refused', status), { errKey })
    }
    expect([await live().playerCmd('main', { action: 'play' }), live().playerErr]).toEqual([
      false,
      key,
    ])
  })
})
