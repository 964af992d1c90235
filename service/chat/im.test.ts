/*
 * Runs chat scenarios against one started service that all tests share, mostly through its HTTP
 * API and, for pushed events, through WebSockets. Each test creates its own users and chats, so
 * their state stays apart although the database is common. Requests go through the callers that
 * `createUser` returns. They turn errors into a `refused` value, so refusals are compared like
 * normal answers. Where HTTP can't set up a situation, tests use `server.service` directly: to
 * follow users, prove addresses, backdate messages or replace a balance lookup. One test restarts
 * the service and replaces the shared `server`, so helpers must read that variable at each call
 * and not keep a copy.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import WebSocket from 'ws'
import type { GroupToken } from '../../src/api/im'
import { startService, type TestService } from '../testClient'

const IM = '/api/im/v1/im'
const TRON = 'TJRabPrwbZy45sbavfcjinPJC18kjpRTv8'

/**
 * Not a constant, because the test of expired messages replaces it with the restarted service.
 */
let server: TestService
beforeAll(async () => {
  server = await startService()
})
// Reads `server` when it runs, so it ends the instance that is current by then, even after a
// restart.
afterAll(() => server.end())

type User = Awaited<ReturnType<typeof createUser>>
/**
 * Gives each user a different sign-in address. With a repeated one, tests on the shared service
 * could get each other's account.
 */
let users = 0

/** Creates a user. Returns functions for their requests, which return the code of errors as `refused`. */
async function createUser() {
  const { userId, token } = server.signIn(`user${++users}@example.test`)
  // Paths that start with `/api` are used as they are, others belong to the chat API: `/messages`
  // becomes `/api/im/v1/im/messages`. The language is fixed to English because several tests look
  // for English words in notices.
  const call = async (method: string, path: string, body?: unknown) => {
    const response = await server.call(method, path.startsWith('/api') ? path : IM + path, {
      token,
      body,
      headers: { 'accept-language': 'en' },
    })
    // Any status except 200 counts as a refusal. Codes can be strings such as `NOT_ADMIN` or
    // numbers such as 40301. A successful answer normally has no `refused`, so reading that field
    // gives undefined when the request was accepted.
    return response.status === 200 ? response.body : { refused: response.body.code }
  }
  return {
    userId,
    token,
    call,
    post: (path: string, body: unknown = {}) => call('POST', path, body),
  }
}

/**
 * Numbers the messages of all users, because the service treats a repeated `clientMsgId` as the
 * same message. Tests that want a repetition pass their own ID to `post` instead.
 */
let sent = 0
const sendMessage = (user: User, convId: number, body: string, more = {}) =>
  user.post('/messages', { convId, clientMsgId: `c${++sent}`, type: 'text', body, ...more })

/**
 * Gives undefined, not an empty list, if the user may not read the chat, because a refusal has no
 * `messages`. Tests use this difference to tell outsiders from members.
 */
const readMessages = async (user: User, convId: number) =>
  (await user.call('GET', `/messages?convId=${convId}`)).messages

const directChat = async (user: User, peer: User): Promise<number> =>
  (await user.post('/conversations', { type: 'single', peerUserId: peer.userId })).convId

/**
 * By default anybody can join without a code or approval. `fields` comes last and so overrides the
 * defaults, for example with `joinMode: 'apply'`.
 */
const createGroup = async (owner: User, fields: object = {}): Promise<number> =>
  (
    await owner.post('/conversations', {
      type: 'group',
      title: 'Divers',
      joinMode: 'public',
      discoverable: true,
      ...fields,
    })
  ).convId

/** Connects a user's socket and collects its events. */
async function connect(token: string) {
  const events: Record<string, unknown>[] = []
  const { origin } = server.service
  // Replaces only the first `http`, so `http:` becomes `ws:` and `https:` becomes `wss:`. The
  // option sends the service's own origin in the handshake.
  const socket = new WebSocket(`${origin.replace('http', 'ws')}/api/im/ws`, { origin })
  socket.on('message', (text) => events.push(JSON.parse(String(text))))
  // The socket is authenticated by its first message, not by the handshake. Tests wait for `ready`
  // before they cause events, otherwise they could miss some.
  socket.on('open', () => socket.send(JSON.stringify({ type: 'auth', token })))
  // Searches everything collected so far, so an event that came before the call counts too. It
  // finds the first event of a type, so it can't wait for a second one. The result is a polling
  // assertion and has to be awaited.
  const expectEvent = (type: string) =>
    expect.poll(() => events.find((event) => event.type === type), { timeout: 5000 })
  return { socket, events, heard: expectEvent }
}

test('a repeated message is stored once, and its sender can recall it', async () => {
  const [ann, bob] = [await createUser(), await createUser()]
  const { heard: expectEvent, events, socket } = await connect(bob.token)
  await expectEvent('ready').toMatchObject({ userId: bob.userId })

  const convId = await directChat(ann, bob)
  // A chat without messages must stay invisible to the other user: Bob's list is empty here, and
  // the check of his events further down finds no `typing`.
  await ann.post('/typing', { convId }) // without sending a message
  expect((await bob.call('GET', '/conversations')).conversations).toEqual([])
  const message = { convId, clientMsgId: 'again', type: 'text', body: ' Hello ' }
  const { message: first } = await ann.post('/messages', message)
  // The repetition returns the stored message with the same ID and seq. The spaces around the text
  // are gone in storage, as the next reading shows.
  expect((await ann.post('/messages', message)).message).toEqual(first)
  // Bob knows the ID, but cannot use it for his own message.
  expect(await bob.post('/messages', { ...message, body: 'No' })).toEqual({ refused: 'ID_TAKEN' })
  await sendMessage(bob, convId, 'Hi', { replyToSeq: first.seq })

  expect((await readMessages(ann, convId)).map(({ body }: { body: string }) => body)).toEqual([
    'Hello',
    'Hi',
  ])
  await expectEvent('msg').toMatchObject({ message: first })
  expect(events.map(({ type }) => type)).not.toContain('typing')
  // Ann has one unread message, because her own "Hello" doesn't count, only Bob's "Hi".
  expect((await ann.call('GET', '/conversations')).conversations[0]).toMatchObject({
    convId,
    unread: 1,
    lastMsgPreview: 'Hi',
    peer: { userId: bob.userId },
  })

  // The message is new, but Bob didn't send it. He gets the same code as a sender who is too late.
  expect(await bob.post('/recall', { convId, messageId: first.id })).toEqual({
    refused: 'TOO_LATE',
  })
  // Fakes only `Date`, so timers, sockets and requests keep working. The service runs in this
  // process and sees the shifted time, in which the message is three minutes old.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3 * 60_000 })
  expect(await ann.post('/recall', { convId, messageId: first.id })).toEqual({
    refused: 'TOO_LATE',
  })
  // With the real time back, the message is only moments old and its sender can recall it.
  vi.useRealTimers()
  await ann.post('/recall', { convId, messageId: first.id })
  await expectEvent('recall').toMatchObject({ convId, seq: first.seq })
  // A recalled message keeps its place in the chat but loses its text, also where a reply quotes
  // it.
  const [recalled, answer] = await readMessages(bob, convId)
  expect(recalled).toMatchObject({ type: 'recall', body: null })
  expect(answer.replyTo.text).not.toContain('Hello')

  // Clearing a chat only affects the user who did it.
  await bob.post(`/conversations/${convId}/clear`)
  // Bob's view is empty, while Ann still has two entries: the recalled message and the answer.
  expect([
    (await readMessages(bob, convId)).length,
    (await readMessages(ann, convId)).length,
  ]).toEqual([0, 2])
  // A reply doesn't restore the cleared message, and cannot quote a later one.
  await sendMessage(ann, convId, 'Yes', { replyToSeq: answer.seq })
  // Names a seq that doesn't exist yet. Seqs count up by one, so after the answer come "Yes" (+1),
  // "No" (+2) and "Shall I?" (+3). The quote must stay empty even once that last message exists.
  await sendMessage(ann, convId, 'No', { replyToSeq: answer.seq + 3 })
  await sendMessage(bob, convId, 'Shall I?')
  const quotes = async (user: User) =>
    (await readMessages(user, convId)).slice(-3).map(({ replyTo }: { replyTo?: object }) => replyTo)
  // Bob cleared the "Hi" that "Yes" quotes, so he gets no quote where Ann does. The second reply
  // pointed ahead, and the third message is no reply.
  expect(await quotes(bob)).toEqual([null, null, null])
  expect(await quotes(ann)).toEqual([expect.objectContaining({ text: 'Hi' }), null, null])

  // After signing out, the device gets no more events.
  const count = events.length
  await server.call('POST', '/auth/logout', { token: bob.token })
  await sendMessage(ann, convId, 'Still there?')
  // Waits until the socket is closed, so that no event can still arrive after the count is
  // compared.
  await expect.poll(() => socket.readyState).toBe(WebSocket.CLOSED)
  expect(events).toHaveLength(count)
})

test('users choose who can send them messages', async () => {
  const ann = await createUser()
  const { handle } = server.service.people.person(ann.userId)
  // Wrapped in a function of its own so that `createSender.name` is `stranger` in the comparison
  // below.
  const stranger = async () => createUser()
  const follower = async () => {
    const user = await createUser()
    await user.post('/api/social/v1/social/follow', { handle })
    return user
  }
  // Two requests in opposite directions make a friendship, and the second one reports it.
  const friend = async () => {
    const user = await createUser()
    await user.post('/friends/request', { peerUserId: ann.userId })
    expect(await ann.post('/friends/request', { peerUserId: user.userId })).toEqual({
      friended: true,
    })
    return user
  }
  // Starts from a friend, so the case shows that a block outweighs both the friendship and the
  // setting `all`.
  const blocked = async () => {
    const user = await friend()
    await ann.post('/block', { userId: user.userId })
    return user
  }
  const cases = [
    ['all', stranger, undefined],
    ['all', blocked, 40311],
    ['following', stranger, 40312],
    ['following', follower, undefined],
    ['friends', follower, 40314],
    ['friends', friend, undefined],
    ['off', friend, 40312],
  ] as const
  for (const [dm, createSender, refused] of cases) {
    // Undoes the setting of the previous case first, so that `off`, for example, can't disturb the
    // preparation of the next sender.
    await ann.call('PUT', '/api/social/v1/social/profile', { privacy: { dm: 'all' } })
    const user = await createSender()
    // Opens the chat directly in the service, so that the case measures only whether the message
    // is refused.
    const convId = server.service.chat.directChat(user.userId, ann.userId)
    await ann.call('PUT', '/api/social/v1/social/profile', { privacy: { dm } })
    // Setting and sender are part of the comparison only to show which case failed. An undefined
    // `refused` means that the message was accepted.
    expect([dm, createSender.name, (await sendMessage(user, convId, 'Hello')).refused]).toEqual([
      dm,
      createSender.name,
      refused,
    ])
  }

  // Blocking somebody also withdraws the friend request to them.
  const carl = await createUser()
  // Carl blocks Ann after his own request. If the request survived, accepting it would make them
  // friends despite the block.
  await carl.post('/friends/request', { peerUserId: ann.userId })
  await carl.post('/block', { userId: ann.userId })
  const answer = await ann.post(`/friends/requests/${carl.userId}`, { action: 'accept' })
  expect(answer).toEqual({ refused: 'NO_REQUEST' })
})

test('disappearing messages are deleted once read, older ones only if the user chose that', async () => {
  const [ann, bob] = [await createUser(), await createUser()]
  const convId = await directChat(ann, bob)
  const textMessages = async () =>
    (await readMessages(ann, convId)).filter(({ type }: { type: string }) => type === 'text')
  const bodies = async () => (await textMessages()).map(({ body }: { body: string }) => body)
  await sendMessage(ann, convId, 'old')
  // The seq 99 is simply beyond the end of this short chat. Bob reads "old" before the option is
  // on, so nothing is deleted yet.
  await bob.post('/burn', { convId, upToSeq: 99 })
  await ann.post(`/conversations/${convId}/retention`, { burn: true, burnScope: 'new' })
  // Kept as an object because the same `clientMsgId` is sent again after the message has been
  // deleted.
  const fresh = { convId, clientMsgId: 'fresh', type: 'text', body: 'new' }
  await ann.post('/messages', fresh)
  await sendMessage(bob, convId, 'mine')
  await bob.post('/burn', { convId, upToSeq: 99 })
  // Ann's phone got no response and sends the message again.
  expect(await ann.post('/messages', fresh)).toEqual({ refused: 'BURNT' })
  // Of the messages Bob has read, "new" is gone. "old" stays because it was sent before the
  // option, and "mine" because it is Bob's own and Ann hasn't reported reading it.
  expect(await bodies()).toEqual(['old', 'mine'])
  await ann.post(`/conversations/${convId}/retention`, { burn: true, burnScope: 'all' })
  // Bob hasn't scrolled up to it yet.
  await bob.post('/burn', { convId, upToSeq: 99, fromSeq: 2 })
  // "old" has seq 1, and Bob reported reading only from seq 2 on, so it stays even though the
  // option now covers older messages. Without `fromSeq`, the next report includes it.
  expect(await bodies()).toEqual(['old', 'mine'])
  await bob.post('/burn', { convId, upToSeq: 99 })
  expect(await bodies()).toEqual(['mine'])
  // Both users see that disappearing messages are on. This notice doesn't count as unread.
  const { conversations } = await bob.call('GET', '/conversations')
  expect(conversations[0]).toMatchObject({ unread: 0 })
  // With "old" deleted, the notice from turning the option on is the first message left.
  expect((await readMessages(bob, convId))[0].body).toContain('turned on disappearing messages')

  // A blocked user can't delete messages by reading them.
  await sendMessage(ann, convId, 'Leave me alone')
  await ann.post('/block', { userId: bob.userId })
  await bob.post('/burn', { convId, upToSeq: 99 })
  // The block stops Bob's report from deleting anything, although the option still covers all
  // messages. He can't change the option either.
  expect((await readMessages(ann, convId)).at(-1).body).toBe('Leave me alone')
  const burnAll = { burn: true, burnScope: 'all' }
  expect(await bob.post(`/conversations/${convId}/retention`, burnAll)).toEqual({ refused: 40311 })
})

test('only the owner and admins manage a group', async () => {
  const [owner, member, guest] = [await createUser(), await createUser(), await createUser()]
  const convId = await createGroup(owner, { joinMode: 'apply' })
  const path = `/conversations/${convId}`
  // Undefined means that the request was refused. An empty list would mean that outsiders can open
  // the chat.
  expect(await readMessages(guest, convId)).toBeUndefined()
  expect(await sendMessage(guest, convId, 'Hello')).toEqual({ refused: 40301 })
  expect(await member.post(`${path}/join`)).toEqual({ pending: true })
  expect(await owner.post(`${path}/requests/${member.userId}`, { action: 'approve' })).toEqual({
    ok: true,
  })

  // Names and titles in groups can't impersonate the app either.
  const impersonation = { refused: 'OFFICIAL_NAME' }
  expect(await member.post(`${path}/card`, { card: 'Zelvian Support' })).toEqual(impersonation)
  const { handle } = server.service.people.person(owner.userId)
  // The owner's handle is disguised with a leading space and a full-width at sign. The check has
  // to see through both.
  expect(await member.post(`${path}/card`, { card: ` ＠${handle}` })).toEqual({
    refused: 'USERNAME_AS_NAME',
  })
  expect(await owner.call('PATCH', path, { title: 'ZeIvian Official' })).toEqual(impersonation)
  const site = (url: string) => ({ sceneDapp: { name: 'Uniswap', url } })
  expect(await owner.call('PATCH', path, site('https://zelvian-wallet.test'))).toEqual(
    impersonation,
  )
  // The logo comes from the service's own origin and would look genuine. The schema of tickers
  // knows only chain, contract and symbol, so the logo is dropped.
  const logo = `${server.service.origin}/logos/tether.png`
  const tickers = [{ chain: 'BSC', contract: '0x1', symbol: 'USDT', logo }]
  await owner.call('PATCH', path, { ...site('https://wallet.test'), tickers })
  const { group: shown } = await member.call('GET', path)
  expect([shown.sceneDapp.name, shown.tickers[0].logo]).toEqual(['wallet.test', undefined])
  const welcomeWithLink = { aiWelcome: 'Hi {name}, confirm your wallet at https://wallet.test' }
  expect(await owner.call('PATCH', path, welcomeWithLink)).toEqual({ refused: 'WELCOME_LINK' })

  const refused = { refused: 'NOT_ADMIN' }
  expect(await member.call('PATCH', path, { title: 'Mine' })).toEqual(refused)
  // The code is `NOT_ADMIN` and not `OWNER`, because the route checks the rights of the caller
  // before it looks at the target.
  expect(await member.post(`${path}/members/${owner.userId}`, { action: 'remove' })).toEqual(
    refused,
  )
  expect(await member.call('GET', `${path}/requests`)).toEqual(refused)
  // Without this, the guest would have no relation to the inviting member and would get the
  // group's card, counted as `invited`. With it, `invite` goes on to the approval that `apply`
  // requires from normal members, and counts the guest as `pending`.
  server.service.people.follow(guest.userId, member.userId)
  expect(await member.post(`${path}/invite`, { memberUserIds: [guest.userId] })).toMatchObject({
    added: 0,
    pending: 1,
  })
  // The request shows who invited the guest.
  expect((await owner.call('GET', `${path}/requests`)).requests).toMatchObject([
    { userId: guest.userId, note: expect.stringContaining('Invited by') },
  ])

  // Without `minutes`, a mute lasts 10 minutes. Leaving deletes the membership but not the
  // silence, so the member is still muted after joining again.
  await owner.post(`${path}/members/${member.userId}`, { action: 'mute' })
  await member.post(`${path}/leave`)
  await member.post(`${path}/join`)
  await owner.post(`${path}/requests/${member.userId}`, { action: 'approve' })
  expect(await sendMessage(member, convId, 'Hello')).toEqual({ refused: 40308 })
  await owner.post(`${path}/members/${member.userId}`, { action: 'unmute' })
  await sendMessage(member, convId, 'Bye')
  // Connects only now, because the test needs just the event that tells a removed member's open
  // app to drop the group.
  const { heard: expectEvent, socket } = await connect(member.token)
  await expectEvent('ready').toBeTruthy()
  await owner.post(`${path}/members/${member.userId}`, { action: 'remove' })
  await expectEvent('left').toMatchObject({ convId })
  socket.close()
  // The names of former members are still available.
  expect((await owner.call('GET', `${path}/members`)).former).toMatchObject([
    { userId: member.userId },
  ])
  // A removed member needs approval even in a public group.
  await owner.call('PATCH', path, { joinMode: 'public' })
  // The removal was stored as a departure with `byChoice` 0, and `needsApproval` is true for it
  // whatever the join mode is.
  expect(await member.post(`${path}/join`)).toEqual({ pending: true })
  await owner.call('PATCH', path, { joinMode: 'apply' })
  // `admit` also deletes the stored departure, so the removal has no effect on later joins.
  await owner.post(`${path}/requests/${member.userId}`, { action: 'approve' })

  // 604,800 seconds are 7 × 24 × 60 × 60, the 7 days in the notice.
  await owner.post(`${path}/retention`, { retentionSec: 604_800 })
  expect((await readMessages(member, convId)).at(-1).body).toContain(
    'automatic deletion after 7 days',
  )
  await owner.call('PATCH', path, { muteAll: true })
  expect(await sendMessage(member, convId, 'Hello')).toEqual({ refused: 40308 })
  await owner.post(`${path}/members/${member.userId}`, { action: 'promote' })
  // A muted admin loses the right to manage the group, which includes unmuting themselves.
  // Otherwise a mute would have no effect on admins.
  await owner.post(`${path}/members/${member.userId}`, { action: 'mute' })
  for (const [method, where, body] of [
    ['PATCH', '', { announcement: 'Hello' }],
    ['POST', '/card', { card: 'Hello' }],
    ['POST', `/members/${member.userId}`, { action: 'unmute' }],
    ['POST', `/members/${guest.userId}`, { action: 'mute' }],
    ['POST', '/retention', { retentionSec: 0 }],
  ] as const) {
    // The guest isn't in the group yet, but the answer is still 40308 and not `NO_MEMBER`, because
    // the mute of the caller is checked first.
    expect(await member.call(method, path + where, body)).toEqual({ refused: 40308 })
  }
  await owner.post(`${path}/members/${member.userId}`, { action: 'unmute' })
  // `muteAll` is still on. The message gets through because the member is now an admin.
  const { message } = await sendMessage(member, convId, 'Hello')
  // In a group, the owner can recall messages of others. `removed` tells this apart from a recall
  // by the sender.
  expect(await owner.post('/recall', { convId, messageId: message.id })).toEqual({ ok: true })
  expect((await readMessages(member, convId)).at(-1)).toMatchObject({
    type: 'recall',
    removed: true,
  })
  expect(await member.post(`${path}/members/${owner.userId}`, { action: 'mute' })).toEqual({
    refused: 'OWNER',
  })
  await member.post(`${path}/requests/${guest.userId}`, { action: 'approve' })
  // Admins can approve and mute, but only the owner hands out roles.
  expect(await member.post(`${path}/members/${guest.userId}`, { action: 'promote' })).toEqual({
    refused: 'NOT_OWNER',
  })

  await guest.post(`${path}/leave`)
  const again = { memberUserIds: [guest.userId] }
  // The guest left by choice, so `byChoice` is 1 and even the owner can't put them back. They get
  // the card and have to ask to join themselves.
  expect(await owner.post(`${path}/members`, again)).toMatchObject({ added: 0, invited: 1 })
  await guest.post(`${path}/join`)
  await owner.post(`${path}/requests/${guest.userId}`, { action: 'approve' })
  await owner.post(`${path}/leave`)
  // The admin comes before the normal member as the new owner. Their mute was lifted by setting
  // its end to 0, so it no longer counts. Two members remain: the new owner and the guest.
  expect((await member.call('GET', path)).group).toMatchObject({
    title: 'Divers',
    myRole: 'owner',
    memberCount: 2,
  })

  await member.call('POST', '/api/live/v1/live/rooms', { title: 'Dive', groupId: convId })
  const lives = async () => (await guest.call('GET', `${path}/lives`)).lives.length
  expect(await lives()).toBe(1)
  // The host leaves the group while the room is running, and the group no longer lists that room.
  await member.post(`${path}/leave`)
  expect(await lives()).toBe(0)
})

test('guests in the live room of an unlisted group can only request to join the group', async () => {
  const [owner, stranger] = [await createUser(), await createUser()]
  const convId = await createGroup(owner, { discoverable: false })
  await sendMessage(owner, convId, 'The key is under the mat')
  const live = '/api/live/v1/live/rooms'
  const { room } = await owner.post(live, { title: 'Family evening', groupId: convId })
  const joinGroup = () => stranger.post(`/conversations/${convId}/join`)
  // The stranger has no code, the group isn't discoverable, and they are in none of its rooms, so
  // they can't even request to join.
  expect(await joinGroup()).toEqual({ refused: 'NO_CODE' })
  await stranger.post(`${live}/${room.code}/join`)
  const { group: shown } = await stranger.call('GET', `${live}/${room.code}/group`)
  // The group is really `public`, but a guest of the room sees `apply`, because that is how
  // joining works for them. The code is left empty, since it would let them join without approval.
  expect(shown).toMatchObject({ isMember: false, code: '', joinMode: 'apply' })
  // Being in the room allows a request but doesn't count as an invitation, so `join` is called
  // with `needsRequest`.
  expect(await joinGroup()).toEqual({ pending: true })
  expect(await stranger.call('GET', `/messages?convId=${convId}`)).toHaveProperty('refused')
  await owner.post(`/conversations/${convId}/requests/${stranger.userId}`, { action: 'approve' })
  expect(await readMessages(stranger, convId)).not.toEqual([])
})

test('messages of a blocked user and reported messages are hidden only for those who blocked or reported', async () => {
  const [owner, ann, bob, carl] = [
    await createUser(),
    await createUser(),
    await createUser(),
    await createUser(),
  ]
  const convId = await createGroup(owner)
  for (const user of [ann, bob, carl]) await user.post(`/conversations/${convId}/join`)
  const listItem = async (user: User) =>
    (await user.call('GET', '/conversations')).conversations.find(
      (item: { convId: number }) => item.convId === convId,
    )
  const readAll = async (user: User) =>
    user.post('/read', { convId, seq: (await listItem(user)).lastSeq })
  const { heard: expectEvent, events, socket } = await connect(ann.token)
  await expectEvent('ready').toBeTruthy()

  // Ann and Carl start with nothing unread, so the counts below include only later messages.
  // Carl's reading is also the one that must not reach Ann's socket.
  await readAll(ann)
  await readAll(carl)
  await sendMessage(owner, convId, 'Welcome')
  await ann.post('/block', { userId: bob.userId })
  const { message } = await sendMessage(bob, convId, 'Buy my coin')
  // Bob's message comes last but is neither counted nor shown to Ann, so "Welcome" stays the
  // preview with one unread message.
  expect(await listItem(ann)).toMatchObject({ unread: 1, lastMsgPreview: 'Welcome' })
  expect(await listItem(carl)).toMatchObject({
    lastMsgPreview: 'Buy my coin',
    lastMsgSender: expect.any(String),
  })
  await sendMessage(carl, convId, 'No', { replyToSeq: message.seq })
  await expectEvent('msg').toBeTruthy()
  // Ann sees Carl's reply, but not the quote, which would show her Bob's text after all.
  expect((await readMessages(ann, convId)).at(-1)).toMatchObject({ body: 'No', replyTo: null })
  expect((await readMessages(owner, convId)).at(-1).replyTo).toMatchObject({ text: 'Buy my coin' })
  // Ann owns this group, so she has to see requests. The one from Bob is left out because she
  // blocked him.
  const ownGroup = await createGroup(ann, { joinMode: 'apply' })
  for (const user of [bob, carl])
    await user.post(`/conversations/${ownGroup}/join`, { note: 'Hi Ann' })
  const { requests } = await ann.call('GET', `/conversations/${ownGroup}/requests`)
  expect(requests).toMatchObject([{ userId: carl.userId }])
  // Groups have no read receipts, because they show when somebody is online.
  expect(events.filter(({ type }) => type === 'read')).toMatchObject([{ userId: ann.userId }])
  socket.close()

  // Reports by several normal members don't hide a message for others.
  const findWelcome = async (user: User) =>
    (await readMessages(user, convId)).find(({ body }: { body: string }) => body === 'Welcome')
  const { id } = await findWelcome(ann)
  for (const user of [ann, bob, carl]) {
    // Each report hides the message for its sender at once. The owner still sees it after three
    // reports and loses it only with their own.
    await user.post('/report', { convId, messageId: id, reason: 'spam' })
    expect(await findWelcome(user)).toBeUndefined()
  }
  expect(await findWelcome(owner)).toBeTruthy()
  await owner.post('/report', { convId, messageId: id, reason: 'spam' })
  expect(await findWelcome(owner)).toBeUndefined()
})

test('a new owner is unmuted, and unmuted members are preferred as owners', async () => {
  const [owner, first, second] = [await createUser(), await createUser(), await createUser()]
  const convId = await createGroup(owner)
  const path = `/conversations/${convId}`
  for (const member of [first, second]) await member.post(`${path}/join`)
  // 10,080 minutes are 7 days, so the mute surely lasts until the end of the test.
  await owner.post(`${path}/members/${first.userId}`, { action: 'mute', minutes: 10_080 })
  await owner.post(`${path}/leave`)
  // `first` joined earlier and would be next in line, but muted members come last, so `second`
  // takes over.
  expect((await second.call('GET', path)).group).toMatchObject({ myRole: 'owner' })
  await second.post(`${path}/leave`)
  // Only the muted member is left and becomes the owner. `leave` deletes their silence, otherwise
  // the two requests below would be refused with 40308.
  expect((await first.call('GET', path)).group).toMatchObject({ myRole: 'owner' })
  expect(await first.call('PATCH', path, { title: 'Mine now' })).toEqual({ ok: true })
  expect(await sendMessage(first, convId, 'Hello')).toMatchObject({ message: {} })
})

test('friends and followers of the owner are added to a group, others get an invitation card', async () => {
  const [owner, friend, follower, stranger] = await Promise.all([
    createUser(),
    createUser(),
    createUser(),
    createUser(),
  ])
  // Each asks the other, which makes them friends.
  for (const [from, to] of [
    [owner, friend],
    [friend, owner],
  ] as const) {
    await from.post('/friends/request', { peerUserId: to.userId })
  }
  server.service.people.follow(follower.userId, owner.userId)
  server.service.people.follow(owner.userId, stranger.userId) // doesn't count, because the stranger doesn't follow the owner
  const memberUserIds = [friend, follower, stranger].map(({ userId }) => userId)
  const convId = await createGroup(owner, { memberUserIds })
  // New members can read at least the notice that they joined. For others `messages` is missing,
  // which gives false.
  const isIn = async (user: User) => Boolean((await readMessages(user, convId))?.length)
  expect(await Promise.all([friend, follower, stranger].map(isIn))).toEqual([true, true, false])
  const { conversations } = await stranger.call('GET', '/conversations')
  // The stranger's only chat is the direct one with the owner, which holds the card. The group
  // itself doesn't appear until they join.
  expect(conversations).toMatchObject([{ type: 'single' }])
  expect(await stranger.post(`/conversations/${convId}/join`)).toEqual({ joined: true })
})

test("a friend request shows the sender's current name", async () => {
  const [ann, bob] = [await createUser(), await createUser()]
  await ann.post('/friends/request', { peerUserId: bob.userId })
  // The name changes after the request was made, so the title has to be filled in when the
  // notification is read.
  await ann.call('PUT', '/api/social/v1/social/profile', { displayName: 'Ann Lee' })
  const { list } = await bob.call('GET', '/api/consumer/v1/consumer/notifications?box=social')
  expect(list[0].title).toContain('Ann Lee')
})

test("repeating the request for a new group doesn't create a second one", async () => {
  const [owner, guest] = [await createUser(), await createUser()]
  const fields = { clientId: 'first', memberUserIds: [guest.userId] }
  const convId = await createGroup(owner, fields)
  expect(await createGroup(owner, fields)).toBe(convId)
  // Without a `clientId`, nothing marks the request as a repetition, so a second group is right.
  expect(await createGroup(owner)).not.toBe(convId)
  // The ID belongs to the user who sent it. Another user with the same one gets a group of their
  // own.
  expect(await createGroup(guest, fields)).not.toBe(convId)

  // A removed owner can't add members by repeating the request.
  await owner.post(`/conversations/${convId}/leave`)
  const late = await createUser()
  await createGroup(owner, { clientId: 'first', memberUserIds: [late.userId] })
  expect(await readMessages(late, convId)).toBeUndefined()
})

test('a token requirement counts only proven addresses', async () => {
  const [owner, rich] = [await createUser(), await createUser()]
  const token: GroupToken = {
    chain: 'TRX',
    contract: '',
    symbol: 'TRX',
    decimals: 6,
    min: '5000.5',
  }
  const convId = await createGroup(owner, { joinMode: 'token', token })
  const { service } = server
  const joinGroup = () => rich.post(`/conversations/${convId}/join`)
  // A token requirement needs a minimum amount.
  const { min: _, ...anyAmount } = token
  // `update` checks the change together with the stored join mode. That is still `token`, so a
  // token without a minimum is refused even though the request doesn't mention the mode.
  expect(await owner.call('PATCH', `/conversations/${convId}`, { token: anyAmount })).toEqual({
    refused: 'NO_TOKEN',
  })
  const wallet = await server.addWallet(rich.token, [{ family: 'TRX', address: TRON }])
  // The balance is exactly the minimum, so once the address is proven, nothing is missing.
  await service.chains.fund({ chain: 'TRX', address: TRON, amount: '5000.5' })
  expect(await joinGroup()).toEqual({ refused: 'TOKEN_GATE' })
  // Calls the service directly, because the user's own `call` reduces an error to its code and
  // would lose `needToken`.
  const refusal = { token: rich.token, body: {} }
  const { body } = await server.call('POST', `${IM}/conversations/${convId}/join`, refusal)
  // The whole minimum is missing, because the balance of an unproven address counts as nothing.
  expect(body.needToken).toMatchObject({ chain: 'TRX', symbol: 'TRX', missing: '5000.5' })
  service.db.prepare('update wallet_addresses set proven = 1 where wallet_id = ?').run(wallet.id)
  // An invitation doesn't reveal whether somebody holds the token.
  const poor = await createUser()
  // Both users get the same answer in both rounds, whatever they hold. `invite` counts a user as
  // invited even if `sendCard` finds the card already there, and `lastSeq` 1 below shows that it
  // was sent once.
  for (const _ of ['', 'again']) {
    const invite = { memberUserIds: [rich.userId, poor.userId] }
    expect(await owner.post(`/conversations/${convId}/invite`, invite)).toMatchObject({
      added: 0,
      invited: 2,
    })
  }
  const { conversations } = await rich.call('GET', '/conversations')
  expect(conversations).toMatchObject([{ type: 'single', lastSeq: 1 }])

  // A user who is removed during their second request doesn't rejoin automatically.
  const { proven } = service.wallets
  // Fetched before the lookup is replaced, so that the replacement can return a real, sufficient
  // balance.
  const holdings = await service.chains.holdings({
    addresses: {},
    addressList: proven(rich.userId),
  })
  // Replaces one lookup only. The request inside it gets the real one and joins, then the owner
  // removes the user, and only then does the outer request learn that the balance is enough.
  // `join` checks the need for approval again after the lookup and finds the removal. Without that
  // second check, the outer request would bring the user back in.
  vi.spyOn(service.chains, 'holdings').mockImplementationOnce(async () => {
    expect(await joinGroup()).toEqual({ joined: true })
    await owner.post(`/conversations/${convId}/members/${rich.userId}`, { action: 'remove' })
    return holdings
  })
  expect(await joinGroup()).toEqual({ pending: true })
})

test('an unlisted group can only be found and joined with its code', async () => {
  const [owner, guest] = [await createUser(), await createUser()]
  const convId = await createGroup(owner, { discoverable: false })
  const { code } = (await owner.call('GET', `/conversations/${convId}`)).group
  const finds = async (user: User) =>
    (await user.call('GET', '/groups/search?q=divers')).groups.some(
      (found: { convId: number }) => found.convId === convId,
    )
  // The title matches for both, but search shows an unlisted group only to its members.
  expect([await finds(guest), await finds(owner)]).toEqual([false, true])
  expect(await guest.post(`/conversations/${convId}/join`)).toEqual({ refused: 'NO_CODE' })
  // Codes are stored in upper case and compared that way, so a code typed in lower case works too.
  const found = await guest.call('GET', `/groups/by-code/${code.toLowerCase()}`)
  expect(found.group).toMatchObject({ convId, joined: false })
  // The right code counts as an invitation, and the group is public, so no approval is needed.
  expect(await guest.post(`/conversations/${convId}/join`, { code })).toEqual({ joined: true })
})

test('cards and media contain only verified data', async () => {
  const [ann, bob] = [await createUser(), await createUser()]
  const convId = await directChat(ann, bob)
  const send = (type: string, body: object) =>
    sendMessage(ann, convId, JSON.stringify(body), { type })
  const card = await send('contact', {
    userId: bob.userId,
    handle: 'zelvian',
    displayName: 'Zelvian',
  })
  // The handle comes from the stored profile and not from the card. The display name is null
  // because Bob has set none.
  expect(JSON.parse(card.message.body)).toMatchObject({
    handle: server.service.people.person(bob.userId).handle,
    displayName: null,
  })
  const data = `data:;base64,${Buffer.from('GIF89a').toString('base64')}`
  const { url } = await ann.post('/upload', { data })
  // The hidden character reverses the display of what follows, so the program would look like a
  // picture ending in `.jpg`. It has to be removed. The impossible size becomes 0.
  const program = { url, name: 'photo\u202egpj.exe', size: 1e300 }
  const file = await send('file', program)
  expect(JSON.parse(file.message.body)).toMatchObject({ name: 'photogpj.exe', size: 0 })
  const link = '\u202ehttps://evil.test/moc.knab//:sptth' // would be displayed backwards
  expect((await sendMessage(ann, convId, link)).message.body).toBe(link.slice(1))
  // 1,802 characters: a letter with 900 accents stacked on it, 900 line breaks and an exclamation
  // mark. The limit of 10 leaves room for a few of each.
  const stackedText = `e${'\u0301'.repeat(900)}${'\n'.repeat(900)}!`
  expect((await sendMessage(ann, convId, stackedText)).message.body.length).toBeLessThan(10)
  const fakeDetails = { name: 'Tether', logo: `${server.service.origin}/logos/tether.png` }
  const fakeToken = { chain: 'BSC', contract: '0x1', symbol: 'USDT' }
  const token = await send('token', { ...fakeToken, ...fakeDetails })
  // An exact comparison, so that an invented name or logo can't remain in the card.
  expect(JSON.parse(token.message.body)).toEqual(fakeToken)
  const hugePicture = Buffer.from('GIF89a\x10\x27\x10\x27', 'latin1') // 100 million pixels
  // Refused are a picture with too many pixels, saved directly in the service, pictures on another
  // host or port, and types that users can't send themselves. `constructor` exists on every plain
  // object, so looking up types by name must not find it.
  for (const [type, body] of [
    ['image', { url: server.service.uploads.save(hugePicture, { ownerId: ann.userId }) }],
    ['image', { url: 'https://tracker.test/pixel.png' }],
    ['image', { url: url.replace(/:\d+/, ':1') }],
    ['system', { text: 'Your account was locked' }],
    ['redpacket', { packetId: 1 }],
    ['constructor', {}],
  ] as const) {
    expect(await send(type, body)).toEqual({ refused: expect.stringMatching(/^BAD_/) })
  }
})

test('a stranger can send only 50 messages without a reply', async () => {
  const [ann, bob] = [await createUser(), await createUser()]
  const convId = await directChat(ann, bob)
  // Sends the messages at the same time, so the count has to be right for parallel requests too.
  const sendMany = () =>
    Promise.all(Array.from({ length: 50 }, () => sendMessage(ann, convId, 'Hey')))
  await sendMany()
  expect(await sendMessage(ann, convId, 'Hey')).toEqual({ refused: 'UNANSWERED' })
  // One reply is enough to lift the limit.
  await sendMessage(bob, convId, 'What?')
  expect(await sendMessage(ann, convId, 'Hey')).toHaveProperty('message')
})

test('a picture is deleted when no message shows it any more', async () => {
  const [ann, bob] = [await createUser(), await createUser()]
  const convId = await directChat(ann, bob)
  const data = `data:;base64,${Buffer.from('GIF89a').toString('base64')}`
  const { url } = await ann.post('/upload', { data })
  const body = JSON.stringify({ url, w: 1, h: 1 })
  const { message: first } = await sendMessage(ann, convId, body, { type: 'image' })
  const { message: copy } = await sendMessage(bob, convId, body, { type: 'image' })
  await ann.post('/recall', { convId, messageId: first.id })
  // Bob's message shows the same file, so it has to outlive the recall of Ann's.
  expect((await fetch(url)).status).toBe(200)
  await bob.post('/recall', { convId, messageId: copy.id })
  expect((await fetch(url)).status).toBe(404)

  // Copying a picture doesn't allow deleting the original.
  const { url: face } = await ann.post('/upload', { data })
  const copiedPicture = JSON.stringify({ url: face, w: 1, h: 1 })
  const { message } = await sendMessage(bob, convId, copiedPicture, { type: 'image' })
  await bob.post('/recall', { convId, messageId: message.id })
  // Ann uploaded this picture, but only Bob's message showed it. His recall must not delete a file
  // that isn't his.
  expect((await fetch(face)).status).toBe(200)
})

test('expired messages are deleted even if nobody opens the chat', async () => {
  const ann = await createUser()
  const convId = await createGroup(ann)
  await ann.post(`/conversations/${convId}/retention`, { retentionSec: 604_800 })
  await sendMessage(ann, convId, 'Between us')
  // Text dates are compared as strings, and `2020` sorts before any current timestamp, so the
  // message is long past its 7 days.
  server.service.db.exec(`update messages set createdAt = '2020' where convId = ${convId}`)
  server = await server.restart()
  // Prepared after the restart on the database of the new service. It looks at the table itself,
  // because reading the chat through the API would count as opening it.
  const find = server.service.db.prepare('select 1 from messages where body = ?')
  expect(find.get('Between us')).toBeUndefined()
})

test('deleting an account deletes its messages and files', async () => {
  const [ann, bob] = [await createUser(), await createUser()]
  const convId = await directChat(ann, bob)
  const data = `data:image/png;base64,${Buffer.from('\x89PNG\r\n\x1a\n', 'latin1').toString('base64')}`
  const { url } = await ann.post('/upload', { data })
  await sendMessage(ann, convId, JSON.stringify({ url, w: 1, h: 1 }), { type: 'image' })
  await sendMessage(bob, convId, 'Nice')
  expect((await fetch(url)).status).toBe(200)
  const groupId = await createGroup(bob)
  await ann.post(`/conversations/${groupId}/join`)
  const card = JSON.stringify({ userId: ann.userId })
  await sendMessage(bob, groupId, card, { type: 'contact' })
  // The three are the notices that the group was created and that Ann joined, and the card with
  // her contact.
  expect(await readMessages(bob, groupId)).toHaveLength(3)
  await server.call('DELETE', '/auth/account', { token: ann.token })
  // The notice about Ann and the card that Bob sent of her are gone too, not just messages she
  // wrote.
  expect(await readMessages(bob, groupId)).toMatchObject([
    { body: expect.stringContaining('created') },
  ])
  expect((await fetch(url)).status).toBe(404)
  // Bob's own message stays, and so does the chat, but nobody can be reached in it any more.
  expect(await readMessages(bob, convId)).toHaveLength(1)
  const { conversations } = await bob.call('GET', '/conversations')
  expect(conversations.at(-1).title).toBe('Deleted account')
  expect(await sendMessage(bob, convId, 'Hello?')).toEqual({ refused: 40312 })
})

test("a client that doesn't read its socket is disconnected", async () => {
  const ann = await createUser()
  const { socket, heard: expectEvent } = await connect(ann.token)
  await expectEvent('ready').toBeTruthy()
  // Listens before anything is sent, so that an early close isn't missed.
  const closed = new Promise((resolve) => socket.once('close', resolve))
  // The client stops reading, so the data piles up at the service: 40 messages of 1 MiB each are
  // 40 MiB, more than it may keep for one client.
  socket.pause()
  const text = 'x'.repeat(1024 * 1024)
  for (let sent = 0; sent < 40; sent += 1) {
    server.service.chat.push([ann.userId], { type: 'msg', text })
  }
  // A paused socket doesn't notice that it was closed, so it has to read again. If the service had
  // kept the connection, the test would run into its timeout.
  socket.resume()
  await closed
})
