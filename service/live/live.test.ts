/*
 * Drives live rooms from outside, through HTTP calls and sockets, against one running service
 * shared by the tests. Typically a test creates fresh users, lets one of them act, then checks
 * what another user reads or hears on a socket; now and then it looks straight into
 * `server.service`. Socket frames arrive at their own pace, so expectations on them poll instead
 * of reading once. Where a long absence matters, only the date is faked and moved forward, while
 * real timers and connections keep running. Accounts and rooms stay in the service between tests,
 * so new users are what keeps tests apart.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import WebSocket from 'ws'
import { startService, type TestService } from '../testClient'

/**
 * The restart test assigns a new service here. Helpers read the variable at each call and keep no
 * copy, so users created before the restart can go on with their old token.
 */
let server: TestService
beforeAll(async () => {
  server = await startService()
})
// The arrow looks up `server` only when the tests are over, so it ends the service that is running
// then, not the one from the start.
afterAll(() => server.end())

type User = ReturnType<typeof join>
/**
 * Gives each account its own address. The number of the latest user stays readable here: right
 * after `createRoom` it belongs to the guest, which the test about signed-out devices uses to sign
 * in the same user again.
 */
let users = 0

/** Creates an account and its requests. Errors are returned as `refused`, with their code or key. */
function join() {
  const { userId, token } = server.signIn(`user${++users}@example.test`)
  // A refusal is a normal return value, not an exception. A step whose result is not checked can
  // therefore fail silently and show up only in a later expectation.
  const call = async (method: string, path: string, body?: unknown) => {
    const answer = await server.call(method, `/api/live/v1/live${path}`, { token, body })
    // The key wins over the code when an answer has both, so an expected number such as 40302 also
    // means that no key was sent.
    const { errKey, code } = answer.body
    return answer.status === 200 ? answer.body : { refused: errKey ?? code }
  }
  return {
    userId,
    token,
    call,
    // Both shortcuts close over `call` and don't use `this`, so they can be taken out of the user,
    // as the last test does with `({ post }) => post(...)`.
    get: (path: string) => call('GET', path),
    post: (path: string, body: unknown = {}) => call('POST', path, body),
  }
}

/**
 * Repeating a request with exactly these fields counts as a retry and returns the existing room,
 * while another title from the same host is refused. Tests that need a second room for a host must
 * end the first.
 */
const plan = { title: 'Tonight', micMode: 'approval', joinMode: 'public', autoPost: false }

/** Opens a socket and collects its frames. */
function listen(path: string, first: object) {
  const events: Record<string, unknown>[] = []
  const { origin } = server.service
  const socket = new WebSocket(`${origin.replace('http', 'ws')}${path}`, { origin })
  // Zero is no valid close code, so `closed()` keeps polling until the socket has really closed
  // with the expected one.
  let closedWith = 0
  const send = (frame: object) => socket.send(JSON.stringify(frame))
  socket.on('message', (text) => events.push(JSON.parse(String(text))))
  // The first frame has to wait for the open event, because sending on a socket that is still
  // connecting throws.
  socket.on('open', () => send(first))
  socket.on('close', (code) => {
    closedWith = code
  })
  return {
    socket,
    send,
    events,
    // Looks at the newest frame of the type on each poll and retries until it matches. An older
    // frame that matched doesn't count once a newer one has arrived, but a frame from before the
    // last action can satisfy it at once if nothing newer has come.
    last: (type: string) =>
      expect.poll(() => events.findLast((event) => event.type === type), { timeout: 6000 }),
    closed: () => expect.poll(() => closedWith, { timeout: 6000 }),
  }
}

async function connect(user: User, roomId: number) {
  const room = listen('/api/live/ws', { type: 'auth', token: user.token })
  await room.last('ready').toMatchObject({ userId: user.userId })
  // Sent only after `ready`, when the service knows the user. Nobody waits for the effect of this
  // frame, so callers must poll for what follows from it.
  room.send({ type: 'join_room', roomId })
  return room
}

/** A room with a host and a guest, both connected. */
async function createRoom(fields: object = {}) {
  // The host is created before the guest, so `users` is the guest's number afterwards.
  const [host, guest] = [join(), join()]
  const { room } = await host.post('/rooms', { ...plan, ...fields })
  const at = `/rooms/${room.code}`
  // The guest becomes a member over HTTP first; the socket then only connects somebody who already
  // belongs to the room.
  await guest.post(`${at}/join`)
  const [hostHears, guestHears] = [await connect(host, room.id), await connect(guest, room.id)]
  return { host, guest, room, at, hostHears, guestHears }
}

test('only members with a seat can speak, and a raised hand leads to one', async () => {
  const { host, guest, room, at, hostHears, guestHears } = await createRoom()
  const { rtc } = await guest.post(`${at}/token`)
  expect(rtc).toMatchObject({ uid: guest.userId, role: 'audience' })
  const voice = listen('/api/live/rtc', { type: 'join', token: rtc.token })
  // An array in `toMatchObject` must have the same length, so this also checks that the guest is
  // alone in the channel. `publish` tells whether the guest may speak there.
  const inChannel = (publish: boolean) =>
    voice.last('members').toMatchObject({ members: [{ uid: guest.userId, publish }] })
  await inChannel(false)
  // Valid JSON, but too deeply nested to be serialised again.
  const endless = '['.repeat(20_000) + ']'.repeat(20_000)
  // Written as raw text, because `send` would serialise the nested value here and fail in the test
  // itself. The same socket is used further down, so the service has to survive this frame and
  // keep the connection.
  voice.socket.send(`{"type":"to","uid":${guest.userId},"data":${endless}}`)

  // With `approval`, a guest can neither take a seat directly nor approve their own hand.
  expect(await guest.post(`${at}/seats/take`)).toEqual({ refused: 40302 })
  expect(await guest.post(`${at}/hands/${guest.userId}/approve`)).toEqual({ refused: 40302 })
  await guest.post(`${at}/hand`, { raise: true })
  // Waits until the raised hand has reached the host before the list is read and the hand
  // approved.
  await hostHears.last('hand_update').toBeDefined()
  expect((await host.get(`${at}/hands`)).hands).toMatchObject([{ userId: guest.userId }])
  await host.post(`${at}/hands/${guest.userId}/approve`)
  const seated = { userId: guest.userId, role: 'speaker', micState: 'off', handRaised: false }
  await guestHears.last('seat_update').toMatchObject({ seats: [{ role: 'host' }, seated] })

  await host.post(`${at}/cohost/${guest.userId}`)
  // The guest is a co-host by now, which still gives no power over the host and, below, no right
  // to end the room.
  for (const action of ['kick', 'chatmute']) {
    const answer = await guest.post(`${at}/${action}/${host.userId}`, { mute: true })
    expect(answer, action).toEqual({ refused: 40302 })
  }
  expect(await guest.post(`${at}/end`)).toEqual({ refused: 40302 })

  const speakerPass = (await guest.post(`${at}/token`)).rtc
  expect(speakerPass.role).toBe('host')
  // The new pass goes over the open socket, so a listener becomes a speaker without reconnecting.
  voice.send({ type: 'join', token: speakerPass.token })
  await inChannel(true)
  // From here on the guest sends no new pass: muting, unmuting and losing the seat must change
  // `publish` on the existing connection, even though the pass was issued for a speaker.
  await host.post(`${at}/seats/${guest.userId}/mute`, { mute: true })
  await inChannel(false)
  expect(await guest.post(`${at}/mic`, { on: true })).toMatchObject({ micState: 'muted' })
  await host.post(`${at}/seats/${guest.userId}/mute`, { mute: false })
  await inChannel(true)
  await host.post(`${at}/seats/${guest.userId}/remove`)
  await inChannel(false)

  await host.post(`${at}/kick/${guest.userId}`)
  await guestHears.last('kicked').toMatchObject({ userId: guest.userId })
  // A kick reaches the voice connection too, not only the room socket, and afterwards neither
  // joining nor asking for a new pass gets the guest back in.
  await voice.closed().toBe(4401)
  for (const path of ['join', 'token']) {
    expect(await guest.post(`${at}/${path}`), path).toEqual({ refused: 40307 })
  }
  expect(server.service.rooms.members(room.id)).toEqual([host.userId])
})

test('a co-host who left keeps the role until the host takes it away or removes them', async () => {
  const { host, guest, at, hostHears, guestHears } = await createRoom()
  // While this socket is in the room, a leave request would not remove the guest, as the next test
  // shows for a user with two devices.
  guestHears.socket.terminate()
  const comeBack = async () => {
    await guest.post(`${at}/leave`)
    // Proves that the guest is really out before rejoining; otherwise the role after the join
    // would say nothing about a return.
    expect(await guest.post(`${at}/mic`, { on: true })).toHaveProperty('refused')
    return guest.post(`${at}/join`)
  }
  await host.post(`${at}/invite/${guest.userId}`)
  // An ordinary speaker loses the seat by leaving. The same steps as co-host, below, bring the
  // role back, but with the microphone off.
  expect(await comeBack()).toMatchObject({ role: 'listener' })
  await host.post(`${at}/invite/${guest.userId}`)
  await host.post(`${at}/cohost/${guest.userId}`)
  expect(await comeBack()).toMatchObject({ role: 'cohost', micState: 'off' })

  await guest.post(`${at}/leave`)
  expect((await host.get(`${at}/listeners`)).awayCohosts).toMatchObject([{ userId: guest.userId }])
  // The role can be taken away while its owner is absent, so the next join gives a plain listener.
  await host.call('DELETE', `${at}/cohost/${guest.userId}`)
  expect(await guest.post(`${at}/join`)).toMatchObject({ role: 'listener' })

  await host.post(`${at}/invite/${guest.userId}`)
  await host.post(`${at}/cohost/${guest.userId}`)
  // A kick ends the co-host role for good: lifting the ban permits the return but doesn't restore
  // the role.
  await host.post(`${at}/kick/${guest.userId}`)
  await host.post(`${at}/unban/${guest.userId}`)
  expect(await guest.post(`${at}/join`)).toMatchObject({ role: 'listener' })
  hostHears.socket.terminate()
})

test('a room survives a connection loss and a restart, and ends without its host', async () => {
  const { host, guest, room, at, hostHears, guestHears } = await createRoom()
  expect(await host.post('/rooms', { ...plan, title: 'Another' })).toEqual({ refused: 40901 })
  expect((await host.post('/rooms', plan)).room.id).toBe(room.id) // the response was lost

  // A user with two devices stays when one of them leaves.
  await guest.post(`${at}/leave`)
  expect(server.service.rooms.members(room.id)).toHaveLength(2)

  // The restart cuts the open sockets, and only the guest connects again. The room is still live
  // at first, and the host's continued absence is what ends it.
  server = await server.restart()
  const again = await connect(guest, room.id)
  expect((await guest.get(at)).room.status).toBe('live')
  // Only `Date` is faked. Faking timers as well would stop the polling and the service's own
  // intervals, which share this process.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() })
  try {
    const passTime = () => {
      // Each poll moves the clock by five seconds, so a long absence passes within the ten real
      // seconds allowed.
      vi.setSystemTime(Date.now() + 5000)
      return again.events.some(({ type }) => type === 'room_ended')
    }
    await expect.poll(passTime, { timeout: 10_000 }).toBe(true)
  } finally {
    // Restored even after a failure, or the tests that follow would run with a frozen clock.
    vi.useRealTimers()
  }
  expect(await guest.get(at)).toEqual({ refused: 41001 })
  expect((await host.get('/rooms/mine/history')).rooms).toMatchObject([{ participants: 2 }])
  for (const { socket } of [hostHears, guestHears, again]) socket.terminate()
})

test('a co-host continues the room after a transfer or after the host has disappeared', async () => {
  const { host, guest, room, at, hostHears, guestHears } = await createRoom({
    micMode: 'listen_only',
  })
  const shown = {
    announcement: 'Tonight: fees',
    dapps: [{ name: 'One', url: 'https://one.test/' }],
  }
  await host.call('PATCH', at, shown)
  await host.post(`${at}/invite/${guest.userId}`)
  await host.post(`${at}/cohost/${guest.userId}`)
  await host.post(`${at}/transfer/${guest.userId}`)
  // Only an offer of the current host makes somebody the host, and only with their consent.
  expect((await host.get(at)).room).toMatchObject({ hostUserId: host.userId })
  // The host can't accept their own offer. The same route serves both sides: the current host
  // names somebody else to offer, and that person names themselves to accept.
  expect(await host.post(`${at}/transfer/${host.userId}`)).toMatchObject({ refused: 40302 })
  // The room has changed since the offer.
  await host.call('PATCH', at, { announcement: 'Send me your coins' })
  expect(await guest.post(`${at}/transfer/${guest.userId}`)).toMatchObject({ refused: 40302 })
  // No second offer is made, yet the guest can accept afterwards. What counts is that the room
  // reads as it did when the offer was made, not that nobody touched it in between.
  await host.call('PATCH', at, { announcement: shown.announcement })
  await guest.post(`${at}/transfer/${guest.userId}`)
  expect((await host.get(at)).room).toMatchObject({ ...shown, hostUserId: guest.userId })
  await guest.post(`${at}/transfer/${host.userId}`)
  await host.post(`${at}/transfer/${host.userId}`)
  // Having had the microphone on once makes the guest somebody who has spoken, so the texts
  // survive the takeover below. That it is off again by then doesn't matter.
  for (const on of [true, false]) await guest.post(`${at}/mic`, { on })

  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() })
  try {
    const isLedBy = (user: User, what: object) => {
      // The user who should take over does the reading, and each read first moves the clock by 20
      // seconds.
      const passTime = async () => {
        vi.setSystemTime(Date.now() + 20_000)
        return (await user.get(at)).room
      }
      const ownRoom = { ...what, hostUserId: user.userId }
      return expect.poll(passTime, { timeout: 30_000, interval: 500 }).toMatchObject(ownRoom)
    }
    hostHears.socket.terminate()
    await isLedBy(guest, shown)
    expect(server.service.rooms.members(room.id)).toEqual([guest.userId])

    // A co-host who never spoke does not take over the host's texts.
    const stranger = join()
    await stranger.post(`${at}/join`)
    await connect(stranger, room.id)
    for (const seat of ['invite', 'cohost']) await guest.post(`${at}/${seat}/${stranger.userId}`)
    guestHears.socket.terminate()
    // The new host never had the microphone on, so the room goes on with its announcement and
    // dapps cleared.
    await isLedBy(stranger, { announcement: null, dapps: null })
  } finally {
    vi.useRealTimers()
  }
})

test('only managers and presenters control the player, and each change has a new version', async () => {
  const { host, guest, at, guestHears } = await createRoom()
  const play = (user: User, slot: string, command: object) =>
    user.post(`${at}/player/${slot}`, command)

  // The size must match the bytes sent later: `RIFF`, four zero bytes and `WAVE` make 12, while
  // `short` has 5 and is refused.
  const upload = { kind: 'audio', filename: 'Song.wav', size: 12 }
  expect(await host.post('/media/upload', upload)).toEqual({
    refused: 'live.media.err.needConsent',
  })
  await host.post('/media/consent')
  const { mediaId, putUrl } = await host.post('/media/upload', upload)
  const headers = { authorization: `Bearer ${host.token}`, 'content-type': 'audio/wav' }
  const put = (body: string) => fetch(putUrl, { method: 'PUT', headers, body })
  expect((await put('short')).status).toBe(400)
  expect((await put('RIFF\0\0\0\0WAVE')).status).toBe(200)
  await host.post(`/media/${mediaId}/complete`)
  await expect
    .poll(async () => (await host.get(`/media/${mediaId}`)).media)
    .toMatchObject({ status: 'ready', title: 'Song' })

  expect(await play(guest, 'main', { action: 'play' })).toEqual({
    refused: 'live.player.err.noPermission',
  })
  const { snapshot } = await play(host, 'main', { action: 'load', mediaId })
  expect(snapshot).toMatchObject({ state: 'playing', anchorPos: 0, media: { id: mediaId } })
  // Compared with `toEqual`, so listeners get exactly the snapshot that the controller got, plus
  // the type.
  await guestHears.last('player').toEqual({ type: 'player', ...snapshot })

  await host.call('PATCH', `/media/${mediaId}`, { durationMs: 5000 })
  // The track lasts 5000 ms, so a seek to 9000 lands on its end at 5000.
  const afterSeek = (await play(host, 'main', { action: 'seek', pos: 9000 })).snapshot
  expect(afterSeek).toMatchObject({ anchorPos: 5000, controllerId: host.userId })
  expect(afterSeek.version).toBeGreaterThan(snapshot.version)

  await host.post(`${at}/presenter/${guest.userId}`, { on: true })
  await play(guest, 'main', { action: 'pause' })
  // A presenter may control what is playing, but may load only their own media, and this track
  // belongs to the host.
  expect(await play(guest, 'main', { action: 'load', mediaId })).toEqual({
    refused: 'live.player.err.notOwner',
  })
  // Deleting a loaded track also stops the player for those who are listening.
  await host.call('DELETE', `/media/${mediaId}`)
  await guestHears.last('player').toMatchObject({ state: 'stopped', media: null })
})

test('the password is needed once, and the chat enforces its rules', async () => {
  const host = join()
  const guest = join()
  const locked = { ...plan, joinMode: 'password', joinPass: '4711', announcement: 'Among us' }
  const { room } = await host.post('/rooms', locked)
  const at = `/rooms/${room.code}`
  const say = (user: User, content: string) =>
    user.post(`${at}/messages`, { kind: 'text', content })
  expect(await guest.get(`${at}/messages`)).toEqual({ refused: 40301 })
  expect((await guest.get(at)).room).toMatchObject({ title: 'Tonight', announcement: null })
  expect(await guest.post(`${at}/join`, { pass: '1' })).toEqual({ refused: 40311 })
  await guest.post(`${at}/join`, { pass: '4711' })
  expect(await guest.post(`${at}/join`)).toMatchObject({ role: 'listener' })

  // A picture on the host's server would reveal the IP addresses of the members.
  const logo = 'https://tracker.test/pixel.png'
  const entry = { chain: 'ETH', contract: '0x1', symbol: 'ONE', logo }
  const dapps = [{ name: 'One', url: 'https://one.test/', logo }]
  await host.call('PATCH', at, { tickers: [entry], dapps })
  const shelf = JSON.stringify((await guest.get(at)).room)
  // Finding `one.test` shows that the entry was saved, so the missing tracker address means that
  // just the logo was dropped.
  expect([shelf.includes('one.test'), shelf.includes('tracker')]).toEqual([true, false])

  // A longer time would hide the button for reports.
  expect(await host.call('PATCH', at, { endsAt: 9e15 })).toEqual({ refused: 40001 })

  const { message } = await say(guest, ' Hello ')
  expect((await host.get(`${at}/messages`)).messages).toEqual([message])
  // The guest wrote this message and still can't hide it; once the host does, it disappears for
  // its author too.
  expect(await guest.post(`${at}/messages/${message.id}/hide`)).toEqual({ refused: 40302 })
  await host.post(`${at}/messages/${message.id}/hide`)
  expect((await guest.get(`${at}/messages`)).messages).toEqual([])
  await host.post(`${at}/chatmute/${guest.userId}`, { mute: true })
  expect(await say(guest, 'Hello?')).toEqual({ refused: 40308 })
  expect(await guest.post(`${at}/reaction`, { emoji: 'Host lies' })).toHaveProperty('refused')

  const guesser = join()
  for (let pass = 0; pass < 10; pass++) await guesser.post(`${at}/join`, { pass: `${pass}` })
  // After ten wrong guesses even the right password is refused, so a guesser can't tell that it
  // was found.
  expect(await guesser.post(`${at}/join`, { pass: '4711' })).toEqual({ refused: 42901 })

  const listener = join()
  await listener.post(`${at}/join`, { pass: '4711' })
  const listeners = async () => (await guest.get(`${at}/listeners`)).listeners.length
  expect(await listeners()).toBe(2)
  const body = { userId: guest.userId }
  // The block applies between two members and leaves both in the room. The guest's list shrinks
  // from 2 to 1, and in the voice channel the guest, who enters second, sees only themselves.
  await server.call('POST', '/api/im/v1/im/block', { token: listener.token, body })
  expect(await listeners()).toBe(1)
  for (const user of [listener, guest]) {
    const { rtc } = await user.post(`${at}/token`)
    const voice = listen('/api/live/rtc', { type: 'join', token: rtc.token })
    await voice.last('members').toMatchObject({ members: [{ uid: user.userId }] })
  }
})

test('a signed-out device cannot join the voice channel or replace another device there', async () => {
  const { guest, at, room, guestHears } = await createRoom()
  // A second sign-in of the guest, whose number is still the latest, so one user now has two
  // devices.
  const stolen = server.signIn(`user${users}@example.test`)
  const passFor = async (token: string) =>
    (await server.call('POST', `/api/live/v1/live${at}/token`, { token })).body.rtc.token
  const enter = (pass: string) => listen('/api/live/rtc', { type: 'join', token: pass })
  // Both passes are fetched before the logout, so the stolen one was valid when it was issued.
  const [stolenPass, ownPass] = [await passFor(stolen.token), await passFor(guest.token)]
  const lost = enter(stolenPass)
  await lost.last('members').toBeDefined()
  const idle = listen('/api/live/ws', { type: 'auth', token: stolen.token })
  await idle.last('ready').toBeDefined()
  await server.call('POST', '/auth/logout', { token: stolen.token })
  await lost.closed().toBe(4401)
  // The guest leaves by socket and by request, so that nothing but the signed-out device could
  // bring them back; an online count of 1 then means the host alone.
  guestHears.send({ type: 'leave_room' })
  await guest.post(`${at}/leave`)
  idle.send({ type: 'join_room', roomId: room.id })
  await idle.closed().toBe(4401)
  expect((await guest.get(at)).room.online).toBe(1)
  await guest.post(`${at}/join`)

  // A new session token of the same device keeps the voice connection.
  const headers = { authorization: `Bearer ${guest.token}` }
  const request = { headers } as Parameters<typeof server.service.accounts.openSession>[1]
  await connect(
    { ...guest, token: server.service.accounts.openSession(guest.userId, request) },
    room.id,
  )
  const ownVoice = enter(ownPass)
  await ownVoice.last('members').toMatchObject({ members: [{ uid: guest.userId }] })
  await enter(stolenPass).closed().toBe(4401)
  // The refused pass must be turned away before it replaces the user's existing connection.
  expect(ownVoice.socket.readyState).toBe(WebSocket.OPEN)
})

test('everybody who listens is listed in the room', async () => {
  const { guest, room, at, guestHears } = await createRoom()
  const { rtc } = await guest.post(`${at}/token`)
  const listenIn = () => listen('/api/live/rtc', { type: 'join', token: rtc.token })
  const voice = listenIn()
  await voice.last('members').toBeDefined()

  guestHears.socket.terminate()
  vi.useFakeTimers({ toFake: ['Date'] })
  // Adds five seconds every 50 real milliseconds, so the clock runs about a hundred times too fast
  // until the voice connection is closed.
  const clock = setInterval(() => vi.setSystemTime(Date.now() + 5000), 50)
  try {
    await voice.closed().toBe(4408)
  } finally {
    clearInterval(clock)
    vi.useRealTimers()
  }
  // The pass alone is not enough to return: without a connection to the room, the same token is
  // turned away again.
  await listenIn().closed().toBe(4408)
  expect(server.service.rooms.members(room.id)).not.toContain(guest.userId)
})

test('a shared screen survives a connection loss, and ends when its page closes', async () => {
  const { host, at, guestHears } = await createRoom()
  const { rtc, screen } = await host.post(`${at}/screen/start`, { withAudio: false })
  const show = async () => {
    const page = listen('/api/live/rtc', { type: 'join', token: rtc.token })
    await page.last('members').toBeDefined()
    return page.socket
  }
  ;(await show()).terminate()
  const again = await show()
  await guestHears.last('screen').toMatchObject({ active: true })
  // Code 1001 is what a browser sends when its page goes away. `terminate` above sends no close
  // frame and so looks like a lost network, which the share has to outlast.
  again.close(1001)
  await guestHears.last('screen').toMatchObject({ active: false, shareId: screen.shareId })
})

test('a user blocked by the host cannot rejoin the room', async () => {
  const { host, guest, room, at, guestHears } = await createRoom()
  const body = { userId: guest.userId }
  await server.call('POST', '/api/im/v1/im/block', { token: host.token, body })
  guestHears.socket.terminate()
  await guest.post(`${at}/leave`)
  expect(await guest.post(`${at}/join`)).toEqual({ refused: 40309 })
  // The block covers reading as well as joining, but a report must still get through.
  for (const view of ['', '/messages', '/listeners', '/player']) {
    expect(await guest.get(at + view), view).toEqual({ refused: 40309 })
  }
  expect(await guest.post(`${at}/report`, { reason: 'scam' })).toEqual({ ok: true })
  const back = await connect(guest, room.id)
  await back.last('kicked').toMatchObject(body)
  expect(server.service.rooms.members(room.id)).toEqual([host.userId])
})

test('a room ends if its new host was already leaving', async () => {
  const { host, guest, at, room, guestHears } = await createRoom()
  // Not awaited on purpose: the offer and its acceptance have to happen while the guest's leave
  // request is under way.
  const departure = guest.post(`${at}/leave`)
  for (const user of [host, guest]) await user.post(`${at}/transfer/${guest.userId}`)
  guestHears.socket.terminate()
  await departure
  expect(server.service.rooms.byId(room.id)?.status).toBe('ended')
})

test('a speaker muted by a manager stays muted on another seat', async () => {
  const { host, guest, at } = await createRoom({ micMode: 'free' })
  const readSeat = async () =>
    (await guest.get(at)).seats.find(({ userId }: User) => userId === guest.userId)
  await guest.post(`${at}/seats/take`)
  expect(await readSeat()).toMatchObject({ micState: 'off' })
  await host.post(`${at}/seats/${guest.userId}/mute`, { mute: true })
  // The first round gives up only the seat, the second leaves the room; the mute has to outlast
  // both. Being removed and invited again by the host clears it.
  for (const path of ['seats/leave', 'leave']) {
    await guest.post(`${at}/${path}`)
    await guest.post(`${at}/join`)
    await guest.post(`${at}/seats/take`)
    expect(await readSeat(), path).toMatchObject({ micState: 'muted' })
  }
  await host.post(`${at}/seats/${guest.userId}/remove`)
  await host.post(`${at}/invite/${guest.userId}`)
  expect(await readSeat()).toMatchObject({ micState: 'off' })
})

/**
 * Both pages inherit the 400 by 200 box from their parent, which gives the aspect of 2 expected
 * below. The second page has no contents, and `/Length 33` is the exact length of the text line,
 * so the two must change together.
 */
const twoPages = `%PDF-1.4
1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj
2 0 obj <</Type /Pages /Kids [3 0 R 4 0 R] /Count 2 /MediaBox [0 0 400 200]
  /Resources <</Font <</F <</Type /Font /Subtype /Type1 /BaseFont /Helvetica>>>>>>>> endobj
3 0 obj <</Type /Page /Parent 2 0 R /Contents 5 0 R>> endobj
4 0 obj <</Type /Page /Parent 2 0 R>> endobj
5 0 obj <</Length 33>> stream
BT /F 24 Tf 10 10 Td (Text) Tj ET
endstream endobj
trailer <</Root 1 0 R>>`

test('a linked document is rendered page by page, and invalid links are refused', async () => {
  const host = join()
  await host.post('/media/consent')
  const { uploads } = server.service
  const keep = (content: string) => uploads.save(Buffer.from(content), { ownerId: host.userId })
  const add = (url: string, kind = 'pdf') => host.post('/media/url', { kind, url })

  const { media } = await add(keep(twoPages))
  const read = async () => (await host.get(`/media/${media.id}`)).media
  await expect
    .poll(read, { timeout: 20_000 })
    .toMatchObject({ status: 'ready', pages: 2, aspect: 2 })
  const { pageBase } = await read()
  for (const size of ['p', 't']) {
    // Page numbers in the address start at 1 and have four digits. This is the blank second page,
    // which must still come out as a real picture in both sizes.
    const page = await fetch(`${pageBase}/${size}/0002.jpg`)
    expect(page.headers.get('content-type')).toBe('image/jpeg')
    expect((await page.arrayBuffer()).byteLength).toBeGreaterThan(500)
  }

  for (const [url, reason] of [
    [keep('%PDF- broken'), 'pdfBroken'],
    [keep('<h1>Page</h1>'), 'notMedia'],
    ['ftp://example.test/a.pdf', 'badUrl'],
    [`${server.service.origin}/health`, 'unsafeUrl'],
    ['http://[::1]/a.pdf', 'unsafeUrl'],
    ['http://example.test/a.pdf', 'httpsOnly'],
  ] as const) {
    const answer = await add(url)
    // Some links are refused at once and others only after the document was fetched or rendered,
    // so the reason is taken from the answer or else from the stored media.
    const outcome = async () =>
      answer.refused ?? (await host.get(`/media/${answer.media.id}`)).media.err
    await expect.poll(outcome, { timeout: 20_000 }).toBe(`live.media.err.${reason}`)
  }
})

test('the code of a room that became private is hidden from strangers', async () => {
  const [host, guest] = [join(), join()]
  const scheduledAt = Math.floor(Date.now() / 1000) + 9
  const { schedule } = await host.post('/schedules', { ...plan, scheduledAt })
  const open = {
    schedule: () => host.post(`/schedules/${schedule.id}/start`),
    post: async () => (await host.post('/rooms', { ...plan, autoPost: true })).room,
  }
  for (const [mode, start] of Object.entries(open)) {
    const { code } = await start()
    // Searches the public feed, read without a token, and the guest's list of schedules for the
    // code anywhere in the text, so no field can leak it unnoticed.
    const isTold = async () => {
      const { body } = await server.call('GET', '/api/social/v1/social/feed')
      return JSON.stringify([body, await guest.get('/schedules/upcoming')]).includes(code)
    }
    expect(await isTold(), mode).toBe(true)
    await host.call('PATCH', `/rooms/${code}`, { joinMode: 'private' })
    expect(await isTold(), mode).toBe(false)
    // A host can have only one running room, so this one must end before the next way of starting
    // is tried.
    await host.post(`/rooms/${code}/end`)
  }
})

test('a scheduled room sends reminders and starts once', async () => {
  const [host, guest] = [join(), join()]
  const scheduledAt = Math.floor(Date.now() / 1000) + 2
  const planned = { ...plan, scheduledAt }
  const { schedule } = await host.post('/schedules', planned)
  expect(await host.post('/schedules', planned)).toEqual({ schedule }) // the response was lost
  const at = `/schedules/${schedule.id}`
  await guest.post(`${at}/remind`, { on: true })
  const [shown] = (await guest.get('/schedules/upcoming')).schedules
  expect(shown).toMatchObject({ id: schedule.id, reminded: true, remindCount: 1 })
  type Notice = { kind: string; link_url: string | null }
  const reminders = async (user: User) => {
    const { body } = await server.call('GET', '/notifications', { token: user.token })
    const live = (body.list as Notice[]).filter(({ kind }) => kind === 'live_schedule')
    return live.map(({ link_url }) => link_url)
  }
  // The host is reminded without having asked. The link is null because no room exists until the
  // host starts it.
  await expect.poll(() => reminders(host), { timeout: 8000 }).toEqual([null])

  expect(await guest.post(`${at}/start`)).toEqual({ refused: 40302 })
  const { code } = await host.post(`${at}/start`)
  expect(await host.post(`${at}/start`)).toEqual({ code })
  // The newest comes first: the link to the started room, then the earlier reminder without one.
  expect(await reminders(guest)).toEqual([`zelvian://live/${code}`, null])

  // Ids can be guessed, so other users must not find a private one.
  const secret = { ...plan, joinMode: 'private', scheduledAt: scheduledAt + 60 }
  const { id } = (await host.post('/schedules', secret)).schedule
  // Answered as if the schedule did not exist, so that guessing ids doesn't even confirm a private
  // one.
  expect(await guest.post(`/schedules/${id}/remind`, { on: true })).toEqual({ refused: 40401 })
  expect(await host.post(`/schedules/${id}/remind`, { on: true })).toEqual({ ok: true })
})

test('a resent line is not duplicated, and its key does not reveal a line of another room', async () => {
  const [host, thief] = [join(), join()]
  const rooms = await Promise.all([host, thief].map(({ post }) => post('/rooms', plan)))
  const [secret, own] = rooms.map(({ room }) => `/rooms/${room.code}/messages`)
  const line = { kind: 'text', content: 'Between us', clientId: 'x' }
  const first = await host.post(String(secret), line)
  expect(await host.post(String(secret), line)).toEqual(first)
  // Uses the same `clientId` as the host's line. If the key were looked up without regard to its
  // room or sender, the answer would contain `Between us`.
  const thiefLine = await thief.post(String(own), { ...line, content: 'Mine' })
  expect(thiefLine.message.content).toBe('Mine')
})
