import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import WebSocket from 'ws'
import type { GroupToken } from '../../src/api/im'
import { startService, type TestService } from '../testClient'

const IM = '/api/im/v1/im'
const TRON = 'TJRabPrwbZy45sbavfcjinPJC18kjpRTv8'

let online: TestService
beforeAll(async () => {
  online = await startService()
})
afterAll(() => online.end())

type User = Awaited<ReturnType<typeof join>>
let users = 0

/** A new account and its calls; answers that refuse become their code. */
async function join() {
  const { userId, token } = online.signIn(`user${++users}@example.test`)
  const call = async (method: string, path: string, body?: unknown) => {
    const answer = await online.call(method, path.startsWith('/api') ? path : IM + path, {
      token,
      body,
      headers: { 'accept-language': 'en' },
    })
    return answer.status === 200 ? answer.body : { refused: answer.body.code }
  }
  return {
    userId,
    token,
    call,
    post: (path: string, body: unknown = {}) => call('POST', path, body),
  }
}

let sent = 0
const say = (user: User, convId: number, body: string, more = {}) =>
  user.post('/messages', { convId, clientMsgId: `c${++sent}`, type: 'text', body, ...more })

const read = async (user: User, convId: number) =>
  (await user.call('GET', `/messages?convId=${convId}`)).messages

const directChat = async (user: User, peer: User): Promise<number> =>
  (await user.post('/conversations', { type: 'single', peerUserId: peer.userId })).convId

const group = async (owner: User, fields: object = {}): Promise<number> =>
  (
    await owner.post('/conversations', {
      type: 'group',
      title: 'Divers',
      joinMode: 'public',
      discoverable: true,
      ...fields,
    })
  ).convId

/** The events that a user's socket hears. */
async function listen(token: string) {
  const events: Record<string, unknown>[] = []
  const { origin } = online.service
  const socket = new WebSocket(`${origin.replace('http', 'ws')}/api/im/ws`, { origin })
  socket.on('message', (text) => events.push(JSON.parse(String(text))))
  socket.on('open', () => socket.send(JSON.stringify({ type: 'auth', token })))
  const heard = (type: string) =>
    expect.poll(() => events.find((event) => event.type === type), { timeout: 5000 })
  return { socket, events, heard }
}

test('a message arrives once, however often it is sent, and can be taken back', async () => {
  const [ann, bob] = [await join(), await join()]
  const { heard, events, socket } = await listen(bob.token)
  await heard('ready').toMatchObject({ userId: bob.userId })

  const convId = await directChat(ann, bob)
  await ann.post('/typing', { convId }) // and thinks again
  expect((await bob.call('GET', '/conversations')).conversations).toEqual([])
  const message = { convId, clientMsgId: 'again', type: 'text', body: ' Hello ' }
  const { message: first } = await ann.post('/messages', message)
  expect((await ann.post('/messages', message)).message).toEqual(first)
  // Bob knows the id, and could hide her words behind his own.
  expect(await bob.post('/messages', { ...message, body: 'No' })).toEqual({ refused: 'ID_TAKEN' })
  await say(bob, convId, 'Hi', { replyToSeq: first.seq })

  expect((await read(ann, convId)).map(({ body }: { body: string }) => body)).toEqual([
    'Hello',
    'Hi',
  ])
  await heard('msg').toMatchObject({ message: first })
  expect(events.map(({ type }) => type)).not.toContain('typing')
  expect((await ann.call('GET', '/conversations')).conversations[0]).toMatchObject({
    convId,
    unread: 1,
    lastMsgPreview: 'Hi',
    peer: { userId: bob.userId },
  })

  expect(await bob.post('/recall', { convId, messageId: first.id })).toEqual({
    refused: 'TOO_LATE',
  })
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3 * 60_000 })
  expect(await ann.post('/recall', { convId, messageId: first.id })).toEqual({
    refused: 'TOO_LATE',
  })
  vi.useRealTimers()
  await ann.post('/recall', { convId, messageId: first.id })
  await heard('recall').toMatchObject({ convId, seq: first.seq })
  const [recalled, answer] = await read(bob, convId)
  expect(recalled).toMatchObject({ type: 'recall', body: null })
  expect(answer.replyTo.text).not.toContain('Hello')

  // What one of them cleared is gone for that one.
  await bob.post(`/conversations/${convId}/clear`)
  expect([(await read(bob, convId)).length, (await read(ann, convId)).length]).toEqual([0, 2])
  // Nor does an answer bring it back, or get another meaning from what is said later.
  await say(ann, convId, 'Yes', { replyToSeq: answer.seq })
  await say(ann, convId, 'No', { replyToSeq: answer.seq + 3 })
  await say(bob, convId, 'Shall I?')
  const quotes = async (user: User) =>
    (await read(user, convId)).slice(-3).map(({ replyTo }: { replyTo?: object }) => replyTo)
  expect(await quotes(bob)).toEqual([null, null, null])
  expect(await quotes(ann)).toEqual([expect.objectContaining({ text: 'Hi' }), null, null])

  // A device that was signed out hears nothing more.
  const count = events.length
  await online.call('POST', '/auth/logout', { token: bob.token })
  await say(ann, convId, 'Still there?')
  await expect.poll(() => socket.readyState).toBe(WebSocket.CLOSED)
  expect(events).toHaveLength(count)
})

test('people decide who may write to them', async () => {
  const ann = await join()
  const { handle } = online.service.people.person(ann.userId)
  const strangers = async () => join()
  const follower = async () => {
    const user = await join()
    await user.post('/api/social/v1/social/follow', { handle })
    return user
  }
  const friend = async () => {
    const user = await join()
    await user.post('/friends/request', { peerUserId: ann.userId })
    expect(await ann.post('/friends/request', { peerUserId: user.userId })).toEqual({
      friended: true,
    })
    return user
  }
  const blocked = async () => {
    const user = await friend()
    await ann.post('/block', { userId: user.userId })
    return user
  }
  const cases = [
    ['all', strangers, undefined],
    ['all', blocked, 40311],
    ['following', strangers, 40312],
    ['following', follower, undefined],
    ['friends', follower, 40314],
    ['friends', friend, undefined],
    ['off', friend, 40312],
  ] as const
  for (const [dm, make, refused] of cases) {
    await ann.call('PUT', '/api/social/v1/social/profile', { privacy: { dm: 'all' } })
    const user = await make()
    const convId = online.service.chat.directChat(user.userId, ann.userId)
    await ann.call('PUT', '/api/social/v1/social/profile', { privacy: { dm } })
    expect([dm, make.name, (await say(user, convId, 'Hello')).refused]).toEqual([
      dm,
      make.name,
      refused,
    ])
  }

  // Who blocked somebody after asking them hears nothing of the answer.
  const sorry = await join()
  await sorry.post('/friends/request', { peerUserId: ann.userId })
  await sorry.post('/block', { userId: ann.userId })
  const answer = await ann.post(`/friends/requests/${sorry.userId}`, { action: 'accept' })
  expect(answer).toEqual({ refused: 'NO_REQUEST' })
})

test('burning takes what was read, and old messages only when that was asked for', async () => {
  const [ann, bob] = [await join(), await join()]
  const convId = await directChat(ann, bob)
  const words = async () =>
    (await read(ann, convId)).filter(({ type }: { type: string }) => type === 'text')
  const bodies = async () => (await words()).map(({ body }: { body: string }) => body)
  await say(ann, convId, 'old')
  await bob.post('/burn', { convId, upToSeq: 99 })
  await ann.post(`/conversations/${convId}/retention`, { burn: true, burnScope: 'new' })
  const fresh = { convId, clientMsgId: 'fresh', type: 'text', body: 'new' }
  await ann.post('/messages', fresh)
  await say(bob, convId, 'mine')
  await bob.post('/burn', { convId, upToSeq: 99 })
  // Her phone never heard that it had arrived, and sends it again.
  expect(await ann.post('/messages', fresh)).toEqual({ refused: 'BURNT' })
  expect(await bodies()).toEqual(['old', 'mine'])
  await ann.post(`/conversations/${convId}/retention`, { burn: true, burnScope: 'all' })
  // He has not scrolled up to it yet.
  await bob.post('/burn', { convId, upToSeq: 99, fromSeq: 2 })
  expect(await bodies()).toEqual(['old', 'mine'])
  await bob.post('/burn', { convId, upToSeq: 99 })
  expect(await bodies()).toEqual(['mine'])
  // Whoever writes knows that it burns, and the notice is not a message to answer.
  const { conversations } = await bob.call('GET', '/conversations')
  expect(conversations[0]).toMatchObject({ unread: 0 })
  expect((await read(bob, convId))[0].body).toContain('turned on disappearing messages')

  // Who was blocked erases nothing of what was said to them.
  await say(ann, convId, 'Leave me alone')
  await ann.post('/block', { userId: bob.userId })
  await bob.post('/burn', { convId, upToSeq: 99 })
  expect((await read(ann, convId)).at(-1).body).toBe('Leave me alone')
  const burnAll = { burn: true, burnScope: 'all' }
  expect(await bob.post(`/conversations/${convId}/retention`, burnAll)).toEqual({ refused: 40311 })
})

test('a group is ruled by its owner and admins', async () => {
  const [owner, member, guest] = [await join(), await join(), await join()]
  const convId = await group(owner, { joinMode: 'apply' })
  const path = `/conversations/${convId}`
  expect(await read(guest, convId)).toBeUndefined()
  expect(await say(guest, convId, 'Hello')).toEqual({ refused: 40301 })
  expect(await member.post(`${path}/join`)).toEqual({ pending: true })
  expect(await owner.post(`${path}/requests/${member.userId}`, { action: 'approve' })).toEqual({
    ok: true,
  })

  // In a group nobody speaks for the app either, and no group does.
  const posing = { refused: 'OFFICIAL_NAME' }
  expect(await member.post(`${path}/card`, { card: 'Zelvian Support' })).toEqual(posing)
  const { handle } = online.service.people.person(owner.userId)
  expect(await member.post(`${path}/card`, { card: ` ＠${handle}` })).toEqual({
    refused: 'USERNAME_AS_NAME',
  })
  expect(await owner.call('PATCH', path, { title: 'ZeIvian Official' })).toEqual(posing)
  const site = (url: string) => ({ sceneDapp: { name: 'Uniswap', url } })
  expect(await owner.call('PATCH', path, site('https://zelvian-wallet.test'))).toEqual(posing)
  const logo = `${online.service.origin}/logos/tether.png`
  const tickers = [{ chain: 'BSC', contract: '0x1', symbol: 'USDT', logo }]
  await owner.call('PATCH', path, { ...site('https://wallet.test'), tickers })
  const { group: shown } = await member.call('GET', path)
  expect([shown.sceneDapp.name, shown.tickers[0].logo]).toEqual(['wallet.test', undefined])
  const lure = { aiWelcome: 'Hi {name}, confirm your wallet at https://wallet.test' }
  expect(await owner.call('PATCH', path, lure)).toEqual({ refused: 'WELCOME_LINK' })

  const refused = { refused: 'NOT_ADMIN' }
  expect(await member.call('PATCH', path, { title: 'Mine' })).toEqual(refused)
  expect(await member.post(`${path}/members/${owner.userId}`, { action: 'remove' })).toEqual(
    refused,
  )
  expect(await member.call('GET', `${path}/requests`)).toEqual(refused)
  online.service.people.follow(guest.userId, member.userId)
  expect(await member.post(`${path}/invite`, { memberUserIds: [guest.userId] })).toMatchObject({
    added: 0,
    pending: 1,
  })
  // The guest did not ask for it.
  expect((await owner.call('GET', `${path}/requests`)).requests).toMatchObject([
    { userId: guest.userId, note: expect.stringContaining('Invited by') },
  ])

  await owner.post(`${path}/members/${member.userId}`, { action: 'mute' })
  await member.post(`${path}/leave`)
  await member.post(`${path}/join`)
  await owner.post(`${path}/requests/${member.userId}`, { action: 'approve' })
  expect(await say(member, convId, 'Hello')).toEqual({ refused: 40308 })
  await owner.post(`${path}/members/${member.userId}`, { action: 'unmute' })
  await say(member, convId, 'Bye')
  const { heard, socket } = await listen(member.token)
  await heard('ready').toBeTruthy()
  await owner.post(`${path}/members/${member.userId}`, { action: 'remove' })
  await heard('left').toMatchObject({ convId })
  socket.close()
  // What was said keeps its name.
  expect((await owner.call('GET', `${path}/members`)).former).toMatchObject([
    { userId: member.userId },
  ])
  // The way in is open to others.
  await owner.call('PATCH', path, { joinMode: 'public' })
  expect(await member.post(`${path}/join`)).toEqual({ pending: true })
  await owner.call('PATCH', path, { joinMode: 'apply' })
  await owner.post(`${path}/requests/${member.userId}`, { action: 'approve' })

  await owner.post(`${path}/retention`, { retentionSec: 604_800 })
  expect((await read(member, convId)).at(-1).body).toContain('automatic deletion after 7 days')
  await owner.call('PATCH', path, { muteAll: true })
  expect(await say(member, convId, 'Hello')).toEqual({ refused: 40308 })
  await owner.post(`${path}/members/${member.userId}`, { action: 'promote' })
  await owner.post(`${path}/members/${member.userId}`, { action: 'mute' })
  for (const [method, where, body] of [
    ['PATCH', '', { announcement: 'Hello' }],
    ['POST', '/card', { card: 'Hello' }],
    ['POST', `/members/${member.userId}`, { action: 'unmute' }],
    ['POST', `/members/${guest.userId}`, { action: 'mute' }],
    ['POST', '/retention', { retentionSec: 0 }],
  ] as const) {
    expect(await member.call(method, path + where, body)).toEqual({ refused: 40308 })
  }
  await owner.post(`${path}/members/${member.userId}`, { action: 'unmute' })
  const { message } = await say(member, convId, 'Hello')
  expect(await owner.post('/recall', { convId, messageId: message.id })).toEqual({ ok: true })
  expect((await read(member, convId)).at(-1)).toMatchObject({ type: 'recall', removed: true })
  expect(await member.post(`${path}/members/${owner.userId}`, { action: 'mute' })).toEqual({
    refused: 'OWNER',
  })
  await member.post(`${path}/requests/${guest.userId}`, { action: 'approve' })
  expect(await member.post(`${path}/members/${guest.userId}`, { action: 'promote' })).toEqual({
    refused: 'NOT_OWNER',
  })

  await guest.post(`${path}/leave`)
  const again = { memberUserIds: [guest.userId] }
  expect(await owner.post(`${path}/members`, again)).toMatchObject({ added: 0, invited: 1 })
  await guest.post(`${path}/join`)
  await owner.post(`${path}/requests/${guest.userId}`, { action: 'approve' })
  await owner.post(`${path}/leave`)
  expect((await member.call('GET', path)).group).toMatchObject({
    title: 'Divers',
    myRole: 'owner',
    memberCount: 2,
  })

  await member.call('POST', '/api/live/v1/live/rooms', { title: 'Dive', groupId: convId })
  const lives = async () => (await guest.call('GET', `${path}/lives`)).lives.length
  expect(await lives()).toBe(1)
  await member.post(`${path}/leave`)
  expect(await lives()).toBe(0)
})

test('strangers at the live of a group that is not listed may only ask to join it', async () => {
  const [owner, stranger] = [await join(), await join()]
  const convId = await group(owner, { discoverable: false })
  await say(owner, convId, 'The key is under the mat')
  const live = '/api/live/v1/live/rooms'
  const { room } = await owner.post(live, { title: 'Family evening', groupId: convId })
  const enter = () => stranger.post(`/conversations/${convId}/join`)
  expect(await enter()).toEqual({ refused: 'NO_CODE' })
  await stranger.post(`${live}/${room.code}/join`)
  const { group: shown } = await stranger.call('GET', `${live}/${room.code}/group`)
  expect(shown).toMatchObject({ isMember: false, code: '', joinMode: 'apply' })
  expect(await enter()).toEqual({ pending: true })
  expect(await stranger.call('GET', `/messages?convId=${convId}`)).toHaveProperty('refused')
  await owner.post(`/conversations/${convId}/requests/${stranger.userId}`, { action: 'approve' })
  expect(await read(stranger, convId)).not.toEqual([])
})

test('who was blocked or reported reaches nobody who did so, and everybody else still', async () => {
  const [owner, ann, bob, carl] = [await join(), await join(), await join(), await join()]
  const convId = await group(owner)
  for (const user of [ann, bob, carl]) await user.post(`/conversations/${convId}/join`)
  const listed = async (user: User) =>
    (await user.call('GET', '/conversations')).conversations.find(
      (each: { convId: number }) => each.convId === convId,
    )
  const readAll = async (user: User) =>
    user.post('/read', { convId, seq: (await listed(user)).lastSeq })
  const { heard, events, socket } = await listen(ann.token)
  await heard('ready').toBeTruthy()

  await readAll(ann)
  await readAll(carl)
  await say(owner, convId, 'Welcome')
  await ann.post('/block', { userId: bob.userId })
  const { message } = await say(bob, convId, 'Buy my coin')
  expect(await listed(ann)).toMatchObject({ unread: 1, lastMsgPreview: 'Welcome' })
  expect(await listed(carl)).toMatchObject({
    lastMsgPreview: 'Buy my coin',
    lastMsgSender: expect.any(String),
  })
  await say(carl, convId, 'No', { replyToSeq: message.seq })
  await heard('msg').toBeTruthy()
  expect((await read(ann, convId)).at(-1)).toMatchObject({ body: 'No', replyTo: null })
  expect((await read(owner, convId)).at(-1).replyTo).toMatchObject({ text: 'Buy my coin' })
  const own = await group(ann, { joinMode: 'apply' })
  for (const user of [bob, carl]) await user.post(`/conversations/${own}/join`, { note: 'Hi Ann' })
  const { requests } = await ann.call('GET', `/conversations/${own}/requests`)
  expect(requests).toMatchObject([{ userId: carl.userId }])
  // Who is awake when is nobody else's business.
  expect(events.filter(({ type }) => type === 'read')).toMatchObject([{ userId: ann.userId }])
  socket.close()

  // Newcomers who act together take nobody's words away.
  const words = async (user: User) =>
    (await read(user, convId)).find(({ body }: { body: string }) => body === 'Welcome')
  const { id } = await words(ann)
  for (const user of [ann, bob, carl]) {
    await user.post('/report', { convId, messageId: id, reason: 'spam' })
    expect(await words(user)).toBeUndefined()
  }
  expect(await words(owner)).toBeTruthy()
  await owner.post('/report', { convId, messageId: id, reason: 'spam' })
  expect(await words(owner)).toBeUndefined()
})

test('whoever inherits a group can speak there, and those who may speak come first', async () => {
  const [owner, first, second] = [await join(), await join(), await join()]
  const convId = await group(owner)
  const path = `/conversations/${convId}`
  for (const member of [first, second]) await member.post(`${path}/join`)
  await owner.post(`${path}/members/${first.userId}`, { action: 'mute', minutes: 10_080 })
  await owner.post(`${path}/leave`)
  expect((await second.call('GET', path)).group).toMatchObject({ myRole: 'owner' })
  await second.post(`${path}/leave`)
  expect((await first.call('GET', path)).group).toMatchObject({ myRole: 'owner' })
  expect(await first.call('PATCH', path, { title: 'Mine now' })).toEqual({ ok: true })
  expect(await say(first, convId, 'Hello')).toMatchObject({ message: {} })
})

test('friends and followers of the owner are in at once, everybody else gets the card', async () => {
  const [owner, friend, follower, stranger] = await Promise.all([join(), join(), join(), join()])
  for (const [from, to] of [
    [owner, friend],
    [friend, owner],
  ] as const) {
    await from.post('/friends/request', { peerUserId: to.userId })
  }
  online.service.people.follow(follower.userId, owner.userId)
  online.service.people.follow(owner.userId, stranger.userId) // which asks nobody
  const memberUserIds = [friend, follower, stranger].map(({ userId }) => userId)
  const convId = await group(owner, { memberUserIds })
  const isIn = async (user: User) => Boolean((await read(user, convId))?.length)
  expect(await Promise.all([friend, follower, stranger].map(isIn))).toEqual([true, true, false])
  const { conversations } = await stranger.call('GET', '/conversations')
  expect(conversations).toMatchObject([{ type: 'single' }])
  expect(await stranger.post(`/conversations/${convId}/join`)).toEqual({ joined: true })
})

test('a friend request names who asks, also when the name came after it', async () => {
  const [ann, bob] = [await join(), await join()]
  await ann.post('/friends/request', { peerUserId: bob.userId })
  await ann.call('PUT', '/api/social/v1/social/profile', { displayName: 'Ann Lee' })
  const { list } = await bob.call('GET', '/api/consumer/v1/consumer/notifications?box=social')
  expect(list[0].title).toContain('Ann Lee')
})

test('a group whose answer was lost is there once', async () => {
  const [owner, guest] = [await join(), await join()]
  const fields = { clientId: 'first', memberUserIds: [guest.userId] }
  const convId = await group(owner, fields)
  expect(await group(owner, fields)).toBe(convId)
  expect(await group(owner)).not.toBe(convId)
  expect(await group(guest, fields)).not.toBe(convId)

  // Whoever made it and was sent out lets nobody in.
  await owner.post(`/conversations/${convId}/leave`)
  const late = await join()
  await group(owner, { clientId: 'first', memberUserIds: [late.userId] })
  expect(await read(late, convId)).toBeUndefined()
})

test('a token gate counts what addresses hold whose keys were proved', async () => {
  const [owner, rich] = [await join(), await join()]
  const token: GroupToken = {
    chain: 'TRX',
    contract: '',
    symbol: 'TRX',
    decimals: 6,
    min: '5000.5',
  }
  const convId = await group(owner, { joinMode: 'token', token })
  const { service } = online
  const enter = () => rich.post(`/conversations/${convId}/join`)
  // A gate that asks for nothing would be open to everybody.
  const { min: _, ...anyAmount } = token
  expect(await owner.call('PATCH', `/conversations/${convId}`, { token: anyAmount })).toEqual({
    refused: 'NO_TOKEN',
  })
  const wallet = await online.addWallet(rich.token, [{ family: 'TRX', address: TRON }])
  await service.chains.fund({ chain: 'TRX', address: TRON, amount: '5000.5' })
  expect(await enter()).toEqual({ refused: 'TOKEN_GATE' })
  const refusal = { token: rich.token, body: {} }
  const { body } = await online.call('POST', `${IM}/conversations/${convId}/join`, refusal)
  expect(body.needToken).toMatchObject({ chain: 'TRX', symbol: 'TRX', missing: '5000.5' })
  service.db.prepare('update wallet_addresses set proven = 1 where wallet_id = ?').run(wallet.id)
  // Whoever sets the gate and invites somebody learns nothing of what that one holds.
  const poor = await join()
  for (const _ of ['', 'again']) {
    const invite = { memberUserIds: [rich.userId, poor.userId] }
    expect(await owner.post(`/conversations/${convId}/invite`, invite)).toMatchObject({
      added: 0,
      invited: 2,
    })
  }
  const { conversations } = await rich.call('GET', '/conversations')
  expect(conversations).toMatchObject([{ type: 'single', lastSeq: 1 }])

  // Whoever is sent out while the gate still looks at another request does not slip in again.
  const { proven } = service.wallets
  const held = await service.chains.holdings({ addresses: {}, addressList: proven(rich.userId) })
  vi.spyOn(service.chains, 'holdings').mockImplementationOnce(async () => {
    expect(await enter()).toEqual({ joined: true })
    await owner.post(`/conversations/${convId}/members/${rich.userId}`, { action: 'remove' })
    return held
  })
  expect(await enter()).toEqual({ pending: true })
})

test('a hidden group opens to its code alone', async () => {
  const [owner, guest] = [await join(), await join()]
  const convId = await group(owner, { discoverable: false })
  const { code } = (await owner.call('GET', `/conversations/${convId}`)).group
  const finds = async (user: User) =>
    (await user.call('GET', '/groups/search?q=divers')).groups.some(
      (found: { convId: number }) => found.convId === convId,
    )
  expect([await finds(guest), await finds(owner)]).toEqual([false, true])
  expect(await guest.post(`/conversations/${convId}/join`)).toEqual({ refused: 'NO_CODE' })
  const found = await guest.call('GET', `/groups/by-code/${code.toLowerCase()}`)
  expect(found.group).toMatchObject({ convId, joined: false })
  expect(await guest.post(`/conversations/${convId}/join`, { code })).toEqual({ joined: true })
})

test('cards and media show only what the service knows to be so', async () => {
  const [ann, bob] = [await join(), await join()]
  const convId = await directChat(ann, bob)
  const send = (type: string, body: object) => say(ann, convId, JSON.stringify(body), { type })
  const card = await send('contact', {
    userId: bob.userId,
    handle: 'zelvian',
    displayName: 'Zelvian',
  })
  expect(JSON.parse(card.message.body)).toMatchObject({
    handle: online.service.people.person(bob.userId).handle,
    displayName: null,
  })
  const data = `data:;base64,${Buffer.from('GIF89a').toString('base64')}`
  const { url } = await ann.post('/upload', { data })
  const program = { url, name: 'photo\u202egpj.exe', size: 1e300 }
  const file = await send('file', program)
  expect(JSON.parse(file.message.body)).toMatchObject({ name: 'photogpj.exe', size: 0 })
  const link = '\u202ehttps://evil.test/moc.knab//:sptth' // drawn from its end
  expect((await say(ann, convId, link)).message.body).toBe(link.slice(1))
  const tower = `e${'\u0301'.repeat(900)}${'\n'.repeat(900)}!`
  expect((await say(ann, convId, tower)).message.body.length).toBeLessThan(10)
  const looks = { name: 'Tether', logo: `${online.service.origin}/logos/tether.png` }
  const forged = { chain: 'BSC', contract: '0x1', symbol: 'USDT' }
  const token = await send('token', { ...forged, ...looks })
  expect(JSON.parse(token.message.body)).toEqual(forged)
  const wall = Buffer.from('GIF89a\x10\x27\x10\x27', 'latin1') // a hundred million pixels
  for (const [type, body] of [
    ['image', { url: online.service.uploads.save(wall, { ownerId: ann.userId }) }],
    ['image', { url: 'https://tracker.test/pixel.png' }],
    ['image', { url: url.replace(/:\d+/, ':1') }],
    ['system', { text: 'Your account was locked' }],
    ['redpacket', { packetId: 1 }],
    ['constructor', {}],
  ] as const) {
    expect(await send(type, body)).toEqual({ refused: expect.stringMatching(/^BAD_/) })
  }
})

test('a stranger who gets no answer has to wait for one', async () => {
  const [ann, bob] = [await join(), await join()]
  const convId = await directChat(ann, bob)
  const pester = () => Promise.all(Array.from({ length: 50 }, () => say(ann, convId, 'Hey')))
  await pester()
  expect(await say(ann, convId, 'Hey')).toEqual({ refused: 'UNANSWERED' })
  await say(bob, convId, 'What?')
  expect(await say(ann, convId, 'Hey')).toHaveProperty('message')
})

test('a picture goes once nobody shows it any more, whoever passed it on', async () => {
  const [ann, bob] = [await join(), await join()]
  const convId = await directChat(ann, bob)
  const data = `data:;base64,${Buffer.from('GIF89a').toString('base64')}`
  const { url } = await ann.post('/upload', { data })
  const body = JSON.stringify({ url, w: 1, h: 1 })
  const { message: first } = await say(ann, convId, body, { type: 'image' })
  const { message: copy } = await say(bob, convId, body, { type: 'image' })
  await ann.post('/recall', { convId, messageId: first.id })
  expect((await fetch(url)).status).toBe(200)
  await bob.post('/recall', { convId, messageId: copy.id })
  expect((await fetch(url)).status).toBe(404)

  // Nobody takes away what somebody else shows elsewhere.
  const { url: face } = await ann.post('/upload', { data })
  const borrowed = JSON.stringify({ url: face, w: 1, h: 1 })
  const { message } = await say(bob, convId, borrowed, { type: 'image' })
  await bob.post('/recall', { convId, messageId: message.id })
  expect((await fetch(face)).status).toBe(200)
})

test('old messages vanish also where nobody looks any more', async () => {
  const ann = await join()
  const convId = await group(ann)
  await ann.post(`/conversations/${convId}/retention`, { retentionSec: 604_800 })
  await say(ann, convId, 'Between us')
  online.service.db.exec(`update messages set createdAt = '2020' where convId = ${convId}`)
  online = await online.restart()
  const find = online.service.db.prepare('select 1 from messages where body = ?')
  expect(find.get('Between us')).toBeUndefined()
})

test('a deleted account leaves nothing behind', async () => {
  const [ann, bob] = [await join(), await join()]
  const convId = await directChat(ann, bob)
  const data = `data:image/png;base64,${Buffer.from('\x89PNG\r\n\x1a\n', 'latin1').toString('base64')}`
  const { url } = await ann.post('/upload', { data })
  await say(ann, convId, JSON.stringify({ url, w: 1, h: 1 }), { type: 'image' })
  await say(bob, convId, 'Nice')
  expect((await fetch(url)).status).toBe(200)
  const groupId = await group(bob)
  await ann.post(`/conversations/${groupId}/join`)
  const card = JSON.stringify({ userId: ann.userId })
  await say(bob, groupId, card, { type: 'contact' })
  expect(await read(bob, groupId)).toHaveLength(3)
  await online.call('DELETE', '/auth/account', { token: ann.token })
  expect(await read(bob, groupId)).toMatchObject([{ body: expect.stringContaining('created') }])
  expect((await fetch(url)).status).toBe(404)
  expect(await read(bob, convId)).toHaveLength(1)
  const { conversations } = await bob.call('GET', '/conversations')
  expect(conversations.at(-1).title).toBe('Deleted account')
  expect(await say(bob, convId, 'Hello?')).toEqual({ refused: 40312 })
})

test('a device that takes nothing does not fill the memory of the service', async () => {
  const ann = await join()
  const { socket, heard } = await listen(ann.token)
  await heard('ready').toBeTruthy()
  const closed = new Promise((resolve) => socket.once('close', resolve))
  socket.pause()
  const text = 'x'.repeat(1024 * 1024)
  for (let sent = 0; sent < 40; sent += 1) {
    online.service.chat.push([ann.userId], { type: 'msg', text })
  }
  socket.resume()
  await closed
})
