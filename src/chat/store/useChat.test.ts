/*
 * Runs the real chat store against a scripted service: `fetch`, the socket, the device storage,
 * the session and the token are replaced, while sending, queueing, merging and retrying are the
 * store's own code. A test puts handlers into `responses`, acts through `chat()` or the callbacks
 * of a fake socket, and then compares the store's state and the recorded `requests`. The store and
 * the fakes live as long as the module. `beforeEach` renews the store, the sockets, the requests
 * and the responses, but not the saved texts in `unsent`, the token or the signed-in user, so a
 * test that changes those affects the ones after it.
 */
import { afterAll, afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { notifySessionChange } from '../../api/sessionGuard'
import { setToken } from '../../api/transport'
import { wait } from '../../platform/durations'
import { type ChatMessage, type Conversation, mapConv, mapMsg } from './records'
import { useChat } from './useChat'

/**
 * Vitest moves `vi.mock` calls above the imports, so whatever a mock factory uses right away has
 * to be created in `vi.hoisted`. No static import is ready at that point, hence the dynamic import
 * of zustand. It is a real store so that code subscribed to the session notices when a test calls
 * `setState`.
 */
const session = await vi.hoisted(async () => {
  const { create } = await import('zustand')
  return create<{ user: { id: number } | null }>()(() => ({ user: { id: 1 } }))
})
vi.mock('../../account/session', () => ({ useSession: session }))

/** Reads the cached conversation list; a test can delay it. */
let readCache = async (): Promise<string | null> => null
/**
 * Takes everything that is written to the device storage, whatever its key. Only keys containing
 * "unsent" are read back from it; every other read goes to `readCache`. A cached conversation list
 * therefore lands here too, but is never returned from here.
 */
const unsent = vi.hoisted(() => new Map<string, string>())
vi.mock('@react-native-async-storage/async-storage', () => ({
  default: {
    getItem: async (key: string) =>
      key.includes('unsent') ? (unsent.get(key) ?? null) : readCache(),
    setItem: async (key: string, text: string) => void unsent.set(key, text),
  },
}))

type Callbacks = Parameters<typeof import('./openImWs').openImWs>[1]
/**
 * One entry for each socket that the store opens, in order. No connection exists: a test plays the
 * service by calling `callbacks` of an entry. The array is emptied by setting its length, because
 * the mock holds on to this same array.
 */
const sockets = vi.hoisted(() => [] as { token: string; callbacks: Callbacks; close: () => void }[])
vi.mock('./openImWs', () => ({
  openImWs(token: string, callbacks: Callbacks) {
    const socket = { token, callbacks, close: vi.fn(), connected: () => true }
    sockets.push(socket)
    return socket
  },
}))

/**
 * The mock reads the variable at each call, so assigning a new value is enough to act as another
 * sign-in.
 */
let token = 'token-1'
vi.mock('../../api/sessionToken', () => ({
  getToken: async () => token,
  storeToken: async () => {},
}))

/**
 * `status` becomes the HTTP status and is 200 if left out. The whole object, `status` included, is
 * also the JSON body.
 */
type Reply = { status?: number; [field: string]: unknown }
/** The service's responses, by method and end of path; null means no connection. */
let responses: Record<string, (body: Record<string, unknown>) => Reply | null | Promise<Reply>>
let requests: { call: string; body: Record<string, unknown> }[]

/**
 * Has to match the user id in `session` above, since the store falls back to the session's user
 * while its own `myId` is null.
 */
const ANN = 1
const BOB = 2
const conv = (fields: Partial<Conversation> = {}) =>
  ({ ...mapConv({ convId: 7, type: 'single', lastSeq: 3 }), ...fields }) as Conversation
/**
 * The id is the position plus 100, so that a mix-up of the two shows up: the message at position 4
 * has the id 104, which is what a recall must send.
 */
const stored = (seq: number, fields: object = {}) => ({
  id: 100 + seq,
  convId: 7,
  seq,
  senderId: BOB,
  type: 'text' as const,
  body: `words ${seq}`,
  createdAt: `2027-01-01T10:00:${String(seq).padStart(2, '0')}Z`,
  ...fields,
})
const chat = () => useChat.getState()
const messages = () => chat().msgs[7] ?? []
/**
 * Writes the state directly, without a request. It replaces the conversation list and all held
 * messages, not just those of chat 7, and the list then has one chat whose `lastSeq` is 3.
 */
const showMessages = (...messages: ReturnType<typeof stored>[]) =>
  useChat.setState({ myId: ANN, conversations: [conv()], msgs: { 7: messages.map(mapMsg) } })
const callsTo = (call: string) =>
  requests.filter((each) => each.call === call).map(({ body }) => body)

beforeEach(() => {
  // Ends the session of the previous test first. Work still under way there holds a scope of the
  // old session, so its late changes no longer reach the store that is reset next.
  notifySessionChange()
  chat().reset()
  void setToken(token) // forgets a pending read of the previous test
  sockets.length = 0
  requests = []
  // Continues after the `lastSeq` of `conv()`: the first message sent in a test gets position 4
  // and the id 104, the next one 5 and 105. A test that wraps this handler shares the counter.
  let seq = 3
  responses = {
    'POST messages': ({ clientMsgId, type, body }) => ({
      message: stored(++seq, { senderId: ANN, clientMsgId, type, body }),
    }),
  }
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    // Stands for a file picked in a browser that no longer exists. It fails before the request is
    // recorded, so it does not count as a call to the service.
    if (url.startsWith('blob:')) throw new TypeError('no such file')
    const path = new URL(url).pathname.replace('/api/im/v1/im/', '')
    const call = `${init.method} ${path}`
    const query = Object.fromEntries(new URL(url).searchParams)
    // Without a JSON text as its body, a request is recorded with its query parameters. These are
    // strings, which is why handlers convert values such as `limit` with `Number`.
    const body = typeof init.body === 'string' ? JSON.parse(init.body) : query
    requests.push({ call, body })
    // There are three outcomes. A handler's object is the response; a handler's null turns into
    // the network error below; a call without a handler gets an empty object with status 200. The
    // `in` check tells the last two apart, so background requests that a test does not care about
    // succeed.
    const response = (await responses[call]?.(body)) ?? (call in responses ? null : {})
    if (!response) throw new TypeError('no network')
    return new Response(JSON.stringify(response), { status: response.status ?? 200 })
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})
afterAll(() => chat().reset()) // otherwise retries would go on during other test files

describe('sending', () => {
  test('a sent message appears at once and gets its position from the service', async () => {
    showMessages(stored(3))
    const quoted = { seq: 3, text: 'words 3', sender: 'Bob' }
    // Not awaited yet: the store adds the message before its first pause, so the pending copy can
    // be checked on the next line. Of the mentions, the second 5 is a duplicate, 0 is the
    // assistant and 1 is Ann herself, which leaves 5 and 9.
    const sending = chat().send(7, '  hello ', quoted, undefined, [5, 5, 0, ANN, 9])
    expect(messages().at(-1)).toMatchObject({ body: 'hello', pending: true, senderId: ANN })
    await sending
    expect(callsTo('POST messages')).toMatchObject([
      { body: 'hello', replyToSeq: 3, mentions: [5, 9] },
    ])
    expect(messages()).toHaveLength(2)
    expect(messages()[1]).toMatchObject({ seq: 4, pending: false })
    expect(chat().conversations[0]).toMatchObject({
      lastSeq: 4,
      lastMsgPreview: 'hello',
      unread: 0,
    })
    await chat().send(7, '   ')
    expect(messages()).toHaveLength(2)
  })

  // Both codes are among those that mean a refusal, but only 40314 sets `friendsOnly`. The text
  // may vanish because this is its first attempt and the caller gets the reason; a picture or a
  // repeated message would stay.
  test.each([
    [40314, 'add her first', true],
    [40308, 'you are muted', false],
  ])(
    'a text refused with %i disappears, and the reason is returned',
    async (code, message, friendsOnly) => {
      showMessages()
      responses['POST messages'] = () => ({ status: 403, code, message })
      expect(await chat().send(7, 'hello')).toEqual({ refused: message, friendsOnly })
      expect(messages()).toEqual([])
    },
  )

  test('a failed message is sent again once, even after several taps', async () => {
    showMessages()
    const send = responses['POST messages']
    responses['POST messages'] = () => null
    const quoted = { seq: 3, text: 'words 3', sender: null }
    await chat().send(7, 'hello', quoted, undefined, [9])
    const [copy] = messages() as [ChatMessage]
    expect(copy).toMatchObject({ failed: true, pending: false })

    if (send) responses['POST messages'] = send
    // The first call swaps the failed copy for a pending one before it pauses. The second finds
    // nothing failed and answers 'sent' without a request. Two posts remain, the lost one and one
    // retry, and they must be equal: the same client id lets the service recognise a message it
    // already has.
    await Promise.all([chat().retry(7, copy.clientMsgId), chat().retry(7, copy.clientMsgId)])
    const [first, second, ...more] = callsTo('POST messages')
    expect(second).toEqual(first)
    expect(more).toEqual([])
    expect(messages()).toHaveLength(1)
    expect(messages()[0]).toMatchObject({ seq: 4, pending: false })
  })

  test('a message that arrived is not marked as failed if the response is lost', async () => {
    showMessages()
    await chat().initWs()
    responses['POST messages'] = ({ clientMsgId }) => {
      const message = stored(4, { clientMsgId, senderId: ANN })
      // The socket delivers the message before the request fails. The copy with this client id
      // then has a position, and by that `fail` recognises that it arrived: it only ends the
      // pending state and schedules no mark or reason.
      sockets[0]?.callbacks.onEvent({ type: 'msg', message })
      return null
    }
    await chat().send(7, 'hello')
    expect(messages()).toHaveLength(1)
    expect(messages()[0]).toMatchObject({ seq: 4, pending: false })
    expect(messages()[0]?.failed).toBeFalsy()
  })

  test('a disappeared message does not come back with a late response', async () => {
    showMessages()
    await chat().initWs()
    responses['POST messages'] = ({ clientMsgId }) => {
      const message = stored(4, { clientMsgId, senderId: ANN })
      sockets[0]?.callbacks.onEvent({ type: 'msg', message })
      // The message is removed before its own response comes. `deliver` has to compare position 4
      // with `goneUpTo` of the chat, or adding the response would bring the text back.
      sockets[0]?.callbacks.onEvent({ type: 'burn', convId: 7, upToSeq: 4, by: BOB })
      return { message }
    }
    expect(await chat().send(7, 'The code is 1234')).toBe('sent')
    expect(messages()).toEqual([])
  })

  test('a card is retried with the same id if the response is lost', async () => {
    showMessages()
    const send = responses['POST messages']
    responses['POST messages'] = () => {
      // Puts the normal handler back before failing, so exactly one response is lost and the
      // second attempt goes through.
      if (send) responses['POST messages'] = send
      return null
    }
    expect(await chat().sendCard(7, 'live', { code: 'abc' })).toEqual({ ok: true })
    const [first, second] = callsTo('POST messages')
    expect(second).toEqual(first)
  })

  test('a forwarded recording is not uploaded again', async () => {
    showMessages()
    // Written without spaces because forwarding parses the body and serialises it again; only this
    // compact form comes out as the same string. The https address makes `storedBody` return it
    // untouched, on the retry as well.
    const body = '{"url":"https://files.example/a.m4a","dur":3}'
    responses['POST messages'] = () => null
    await chat().forwardMessage(7, mapMsg(stored(1, { type: 'voice', body })))
    await chat().retry(7, messages()[0]?.clientMsgId ?? '')
    expect(callsTo('POST messages').map((sent) => sent.body)).toEqual([body, body])
    expect(requests.every(({ call }) => !call.includes('upload'))).toBe(true)
  })

  test('a picture is uploaded first, and stays with a reason if it is refused', async () => {
    vi.spyOn(console, 'debug').mockImplementation(() => {})
    showMessages()
    responses['POST upload'] = () => ({ url: 'https://files.example/p.png' })
    responses['POST messages'] = () => ({ status: 403, code: 40314, message: '仅限好友' })
    await chat().sendImage(7, 'data:image/png;base64,AA==', 30, 20)
    const sent = callsTo('POST messages')[0]?.body
    expect(JSON.parse(String(sent))).toEqual({ url: 'https://files.example/p.png', w: 30, h: 20 })
    expect(messages()[0]).toMatchObject({ failed: true, failReason: expect.any(String) })
  })
})

describe('message order', () => {
  const bodies = () => callsTo('POST messages').map(({ body }) => body)

  test('is kept after a slow request or picture, but texts do not wait for files', async () => {
    vi.useFakeTimers()
    showMessages()
    const send = responses['POST messages']
    responses['POST upload'] = async ({ kind }) => {
      // Only the upload of a file passes a `kind`, so the file takes 10 seconds and the picture 2.
      // The picture is within the 3 seconds that later messages wait for it and keeps its place.
      // The file has no waiting time, lets 'Look at this' pass and is posted last, still before
      // the 12 seconds below are over.
      await wait(kind ? 10_000 : 2000)
      return { url: 'https://files.example/p.png' }
    }
    responses['POST messages'] = async (message) => {
      if (message.body === 'Shall I send 5 ETH?') await wait(1500)
      return send?.(message) as Reply
    }
    const sending = [
      chat().send(7, 'Shall I send 5 ETH?'),
      chat().send(7, 'No, wait'),
      chat().sendImage(7, 'data:image/png;base64,AA==', 30, 20),
      chat().sendFile(7, 'data:application/pdf;base64,AA==', { name: 'contract.pdf' }),
      chat().send(7, 'Look at this'),
    ]
    await vi.advanceTimersByTimeAsync(12_000)
    expect(await Promise.all(sending)).toEqual(sending.map(() => 'sent'))
    expect(messages().map(({ type, body }) => (type === 'text' ? body : type))).toEqual([
      'Shall I send 5 ETH?',
      'No, wait',
      'image',
      'Look at this',
      'file',
    ])
  })

  test('is kept when a picture and texts are resent after a connection loss', async () => {
    showMessages()
    await chat().initWs()
    const send = responses['POST messages']
    responses['POST upload'] = () => ({ url: 'https://files.example/p.png' })
    responses['POST messages'] = () => null
    await Promise.all([
      chat().sendImage(7, 'data:image/png;base64,AA==', 30, 20),
      chat().send(7, 'Buy the one above'),
      chat().send(7, 'Sell everything'),
    ])
    expect(messages().map(({ failed }) => failed)).toEqual([true, true, true])
    chat().discard(7, messages()[2]?.clientMsgId ?? '')
    if (send) responses['POST messages'] = send
    chat().catchUp()
    await vi.waitFor(() => expect(messages().map(({ seq }) => seq)).toEqual([4, 5]))
    expect(messages()).toMatchObject([{ type: 'image' }, { body: 'Buy the one above' }])
    // The failed picture keeps the body with its uploaded address, not the data URL, so the resend
    // skips the upload.
    expect(callsTo('POST upload')).toHaveLength(1)
  })

  test('a message deleted while sending delays no others, and is recalled if it arrives', async () => {
    vi.useFakeTimers()
    showMessages()
    responses['POST upload'] = () => new Promise<Reply>(() => {})
    const sending = [
      chat().sendImage(7, 'data:x', 3, 2),
      chat().send(7, 'Sell'),
      chat().send(7, 'Hi'),
    ]
    const send = responses['POST messages']
    responses['POST messages'] = async (message) => {
      // Deletes the text while its request is running. The service has accepted it as 104 by then,
      // so dropping the local copy is not enough and a recall must follow. The picture below is
      // different: it was never posted and needs none.
      if (message.body === 'Sell') chat().discard(7, String(message.clientMsgId))
      return send?.(message) as Reply
    }
    chat().discard(7, messages()[0]?.clientMsgId ?? '')
    // Far less than the 3 seconds that texts would wait for the picture. They can only be out by
    // now because deleting the picture ended that wait.
    await vi.advanceTimersByTimeAsync(100)
    expect(await Promise.all(sending)).toEqual(['failed', 'failed', 'sent'])
    expect(messages()).toMatchObject([{ body: 'Hi', seq: 5 }])
    expect(callsTo('POST recall')).toEqual([{ convId: 7, messageId: 104 }])
  })

  test('a picture that cannot be uploaded delays no texts, and fails with a reason', async () => {
    vi.useFakeTimers()
    showMessages()
    responses['POST upload'] = () => ({ status: 503 })
    const sending = [chat().sendImage(7, 'data:x', 3, 2), chat().send(7, 'Hello')]
    await vi.advanceTimersByTimeAsync(9000)
    expect(await Promise.all(sending)).toEqual(['failed', 'sent'])
    // The first refusal of the upload leaves no reason, so the message is still resent
    // automatically. On a repeated attempt `deliver` turns the same error into a final one, and
    // its text becomes the reason.
    chat().resend()
    await vi.advanceTimersByTimeAsync(9000)
    expect(messages()).toMatchObject([
      { body: 'Hello', seq: 4 },
      { failReason: expect.any(String) },
    ])
  })

  test('is kept when the connection fails: failed messages go out before newer ones', async () => {
    showMessages()
    await chat().initWs()
    const send = responses['POST messages']
    responses['POST messages'] = () => null
    const sending = [chat().send(7, 'one'), chat().send(7, 'two')]
    expect(await Promise.all(sending)).toEqual(['failed', 'failed'])
    // 'two' was waiting behind 'one' and failed with it, without a request of its own. Had it been
    // posted, it could have arrived ahead of 'one'.
    expect(bodies()).toEqual(['one'])

    if (send) responses['POST messages'] = send
    await chat().sendContact(7, { userId: BOB })
    await chat().send(7, 'three')
    expect(bodies()).toEqual(['one', 'one', 'two', expect.stringContaining('userId'), 'three'])

    responses['POST messages'] = () => null
    await chat().send(7, 'read and burnt')
    // Status 410 means that the message had arrived and is gone again. It counts as sent, so the
    // copy is removed instead of being marked as failed.
    responses['POST messages'] = () => ({ status: 410 })
    chat().resend()
    await vi.waitFor(() => expect(messages().at(-1)?.body).toBe('three'))

    responses['POST messages'] = () => null
    await chat().send(7, 'four')
    // The service may refuse a message that it would have accepted earlier.
    responses['POST messages'] = () => ({ status: 403, code: 40308, message: 'muted' })
    // A ready socket also triggers the resend. Nobody awaits this attempt, so unlike a new text
    // the refused one has to stay in the chat and carry the reason itself.
    sockets[0]?.callbacks.onReady(ANN)
    await vi.waitFor(() => expect(messages().at(-1)).toMatchObject({ failReason: 'muted' }))
    expect(messages().at(-1)).toMatchObject({ body: 'four', failed: true })
  })
})

describe('events from the socket', () => {
  const receive = (frame: { type: string; [field: string]: unknown }) =>
    sockets[0]?.callbacks.onEvent(frame)
  // Runs after the outer `beforeEach`, which has emptied `sockets`, so `receive` always talks to
  // the socket opened here. Bob wrote messages 1 and 3, Ann wrote 2.
  beforeEach(async () => {
    await chat().initWs()
    showMessages(...[1, 2, 3].map((seq) => stored(seq, { senderId: seq === 2 ? ANN : BOB })))
  })

  test.each([
    [
      'a message moves the chat to the top',
      { type: 'msg', message: stored(4) },
      { unread: 1, lastSeq: 4 },
    ],
    [
      'an own message is not unread',
      { type: 'msg', message: stored(4, { senderId: ANN }) },
      { unread: 0, lastSeq: 4 },
    ],
    // The loaded list already includes the message.
    [
      'a message included in the loaded list counts once',
      { type: 'msg', message: stored(3) },
      { unread: 0, lastSeq: 3 },
    ],
    [
      'a file is shown by its tag',
      { type: 'msg', message: stored(4, { type: 'file', body: '{}' }) },
      { lastMsgPreview: '[文件]' },
    ],
  ])('%s', (_, frame, expected) => {
    // Chat 7 starts in second place, so the expected order proves that the event moved it up.
    useChat.setState({ conversations: [conv({ convId: 8 }), conv()] })
    receive(frame)
    expect(chat().conversations.map(({ convId }) => convId)).toEqual([7, 8])
    expect(chat().conversations[0]).toMatchObject(expected)
  })

  test('a recalled message disappears from the list before it is reloaded', async () => {
    useChat.setState({ conversations: [conv({ lastMsgPreview: 'The code is 1234', unread: 1 })] })
    const quote = { seq: 3, text: 'The code is 1234', sender: null }
    showMessages(stored(3), stored(4, { replyTo: quote }))
    responses['GET conversations'] = () => ({ conversations: [conv({ lastSeq: 4 })] })
    receive({ type: 'recall', convId: 7, seq: 4 })
    receive({ type: 'recall', convId: 7, seq: 3 })
    // Checked right after the event, without waiting: the recalled text must be gone before the
    // new list can arrive.
    expect(chat().conversations[0]?.lastMsgPreview).toBe('[消息已撤回]')
    expect(messages()[1]?.replyTo).toBeNull()
    await vi.waitFor(() => expect(chat().conversations[0]).toMatchObject({ unread: 0, lastSeq: 4 }))
  })

  test('recalled and hidden messages lose their text, disappearing ones are removed', () => {
    // The ids are strings here on purpose: the store has to convert them, or it would find neither
    // the chat nor the message.
    receive({ type: 'recall', convId: '7', seq: '1' })
    receive({ type: 'hide', convId: 7, seq: 3 })
    expect(messages()[0]).toMatchObject({ type: 'recall', body: null })
    expect(messages()[2]).toMatchObject({ moderated: true, body: null })
    // Only messages written since the setting was turned on …
    receive({ type: 'burn', convId: 7, upToSeq: 2, afterSeq: 2, by: ANN })
    expect(messages()).toHaveLength(3)
    // … by other people, and read by Ann, are removed.
    receive({ type: 'burn', convId: 7, upToSeq: 2, by: ANN })
    expect(messages().map(({ seq }) => seq)).toEqual([2, 3])
    // Red packets stay.
    receive({ type: 'msg', message: stored(4, { type: 'redpacket', body: '{}' }) })
    receive({ type: 'burn', convId: 7, upToSeq: 4, by: ANN })
    expect(messages().map(({ seq }) => seq)).toEqual([2, 4])
  })

  test('reading on another device clears the count only at the last message, and receipts never go back', () => {
    useChat.setState({ conversations: [conv({ unread: 2 })] })
    receive({ type: 'read', convId: 7, userId: ANN, seq: 2 })
    // Position 2 lies before the chat's `lastSeq` of 3, so something is still unread there and the
    // count stays as it is.
    expect(chat().totalUnread()).toBe(2)
    receive({ type: 'read', convId: 7, userId: ANN, seq: 3 })
    expect(chat().totalUnread()).toBe(0)
    receive({ type: 'read', convId: 7, userId: BOB, seq: 3 })
    receive({ type: 'read', convId: 7, userId: BOB, seq: 1 })
    expect(chat().peerRead[7]?.[BOB]).toBe(3)
  })

  test('messages of blocked people in a group change neither preview nor count', () => {
    useChat.setState({
      blockedIds: [BOB],
      conversations: [conv({ type: 'group', lastMsgPreview: 'Hi' })],
    })
    receive({ type: 'msg', message: stored(4) })
    receive({ type: 'typing', convId: 7, userId: BOB })
    expect(chat().conversations[0]).toMatchObject({ unread: 0, lastMsgPreview: 'Hi' })
    expect(chat().typing[7] ?? []).toEqual([])
  })

  test('only seen messages are marked as read, and the receipt is retried', async () => {
    showMessages(stored(1), stored(2), stored(3))
    useChat.setState({ conversations: [conv({ unread: 3, lastSeq: 3 })] })
    responses['POST read'] = () => null
    // The receipt fails, yet the count drops at once from 3 to 1, since only message 3 lies after
    // position 2. The first `catchUp` repeats the receipt; the second has nothing left to send.
    await chat().markRead(7, 2)
    expect(chat().totalUnread()).toBe(1)
    responses['POST read'] = () => ({})
    chat().catchUp()
    await vi.waitFor(() => expect(callsTo('POST read')).toHaveLength(2))
    chat().catchUp()
    expect(callsTo('POST read')).toEqual([2, 2].map((seq) => ({ convId: 7, seq })))
  })

  test('the typing notice ends four seconds after the last event', () => {
    vi.useFakeTimers()
    receive({ type: 'typing', convId: 7, userId: BOB })
    vi.advanceTimersByTime(3000)
    receive({ type: 'typing', convId: 7, userId: BOB })
    // The second event restarts the four seconds. At this point 6999 ms have passed since the
    // first event, but only 3999 since the second.
    vi.advanceTimersByTime(3999)
    expect(chat().typing[7]).toEqual([BOB])
    vi.advanceTimersByTime(1)
    expect(chat().typing[7]).toEqual([])
  })
})

test('a slow read of the cached list does not replace the loaded one', async () => {
  responses['GET conversations'] = () => ({ conversations: [conv({ title: 'new' })] })
  readCache = async () => {
    // Loads the new list while the cache is still being read, so the old list arrives last.
    await chat().loadConversations()
    return JSON.stringify([conv({ title: 'old' })])
  }
  await chat().hydrate()
  expect(chat().conversations).toMatchObject([{ title: 'new' }])
})

test('changes during a load of the list are kept', async () => {
  showMessages(stored(3))
  useChat.setState({ conversations: [conv({ convId: 8 }), conv({ unread: 1 })] })
  responses['GET conversations'] = async () => {
    await chat().markRead(7, 3)
    await chat().send(8, 'newer')
    // This answer knows neither change. Chat 8 is at position 4 here but 3 in the answer, so the
    // local entry wins and moves to the front. Chat 7 is at 3 in both, so the local entry with its
    // cleared count replaces the listed one.
    return { conversations: [conv({ unread: 1, title: 'Bob' }), conv({ convId: 8 })] }
  }
  responses['POST messages'] = () => ({ message: stored(4, { convId: 8, body: 'newer' }) })
  await chat().loadConversations()
  expect(chat().conversations).toMatchObject([
    { convId: 8, lastMsgPreview: 'newer' },
    { convId: 7, unread: 0 },
  ])
})

test('messages deleted while the device was offline are removed from all pages', async () => {
  const all = Array.from({ length: 120 }, (_, i) => stored(i + 1))
  showMessages(...all)
  // One message for an older part, one for the middle, and the newest one held. Message 120 must
  // go although nothing newer is in the answer, while 121, which is missing from the answer too,
  // must stay because it came after the request began.
  const gone = [20, 80, 120]
  const remaining = all.filter(({ seq }) => !gone.includes(seq))
  responses['GET messages'] = ({ beforeSeq = 999, limit }) => {
    if (!beforeSeq || beforeSeq === 999) {
      // A new message arrives during the request.
      useChat.setState({ msgs: { 7: [...messages(), mapMsg(stored(121))] } })
    }
    const before = remaining.filter(({ seq }) => seq < Number(beforeSeq))
    return { messages: before.slice(-Number(limit)) }
  }
  await chat().loadHistory(7)
  expect(messages().map(({ seq }) => seq)).toEqual([...remaining.map(({ seq }) => seq), 121])

  responses['GET messages'] = () => ({ messages: [] })
  await chat().loadHistory(7)
  expect(messages()).toEqual([])
})

test('a failed history is retried until it has loaded', async () => {
  chat().setActiveConv(7)
  responses['GET messages'] = () => ({ status: 503 })
  await chat().loadHistory(7)
  expect(chat().history).toBe('failed')
  responses['GET messages'] = () => ({ status: 404 })
  await chat().loadHistory(7)
  expect(chat().history).toBe('closed')
  responses['GET messages'] = () => ({ messages: [stored(1)] })
  chat().resync()
  await vi.waitFor(() => expect(chat().history).toBe('ready'))
})

test('older pages load one at a time, and are dropped if a gap would result', async () => {
  showMessages(stored(10))
  responses['GET messages'] = async () => {
    // Meanwhile the newest page has replaced the held messages.
    useChat.setState({ msgs: { 7: [mapMsg(stored(60))] } })
    // These pages were asked for as neighbours of message 10. Put before message 60, they would
    // hide that 10 to 59 are missing.
    return { messages: [stored(8), stored(9)] }
  }
  await Promise.all([chat().loadMore(7), chat().loadMore(7)])
  expect(callsTo('GET messages')).toHaveLength(1)
  expect(messages().map(({ seq }) => seq)).toEqual([60])
})

test('a new session of the same account resends pending messages', async () => {
  showMessages()
  const send = responses['POST messages']
  let respond = (_: Reply) => {}
  responses['POST messages'] = () =>
    new Promise<Reply>((resolve) => {
      respond = resolve
    })
  const sending = chat().send(7, 'hello')
  await vi.waitFor(() => expect(callsTo('POST messages')).toHaveLength(1))
  // The session ends while the request is open, but the user stays the same, so the message is
  // kept. The late response with position 9 must have no effect; the resend gets position 4.
  notifySessionChange()
  respond({ message: stored(9) })
  await sending
  expect(messages()).toMatchObject([{ body: 'hello', failed: true }])
  if (send) responses['POST messages'] = send
  chat().resend()
  await vi.waitFor(() => expect(messages()).toMatchObject([{ body: 'hello', seq: 4 }]))
})

test('unsent messages go out after a restart, but only from the same account', async () => {
  await chat().initWs()
  const send = responses['POST messages']
  responses['POST messages'] = () => null as unknown as Reply
  await chat().send(7, 'hello')
  expect(messages()).toMatchObject([{ body: 'hello', failed: true }])
  requests = []
  if (send) responses['POST messages'] = send

  /** Clears the store like a restart of the app. */
  async function start(userId: number) {
    // Signing out clears the store, and signing in makes it open a socket by itself. `onReady`
    // then starts the resend, as it does after a real connection.
    session.setState({ user: null })
    expect(chat().msgs).toEqual({})
    sockets.length = 0
    session.setState({ user: { id: userId } })
    await vi.waitFor(() => expect(sockets).toHaveLength(1))
    sockets[0]?.callbacks.onReady(userId)
  }
  await start(BOB)
  expect(chat().msgs).toEqual({})
  await start(ANN)
  await vi.waitFor(() => expect(messages()).toMatchObject([{ body: 'hello', seq: 4 }]))
  // Counted since `requests` was emptied above, so it also proves that Bob's session sent nothing
  // of Ann's.
  expect(callsTo('POST messages')).toHaveLength(1)

  // Files picked in a browser are gone after a reload: the message stays, with the reason.
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  await chat().sendFile(7, 'blob:gone', { name: 'contract.pdf' })
  await start(ANN)
  await vi.waitFor(() => expect(messages()).toMatchObject([{ type: 'file', failed: true }]))
  expect(await chat().retry(7, messages()[0]?.clientMsgId ?? '')).toBe('failed')
  expect(messages()).toMatchObject([
    { failReason: expect.stringContaining("isn't on this phone anymore") },
  ])
})

test('a message that found no connection for a day waits for a tap', async () => {
  showMessages()
  const send = responses['POST messages']
  responses['POST messages'] = () => null as unknown as Reply
  // Only `Date` is faked: `vi.waitFor` and the store still need running timers.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() })
  const wait = async (hours: number) => {
    vi.setSystemTime(Date.now() + hours * 3_600_000)
    chat().resend()
    await vi.waitFor(() => expect(messages()).toMatchObject([{ pending: false, failed: true }]))
  }
  await chat().send(7, 'See you tonight')
  // After 23 hours the message is resent and fails again, but keeps its first `createdAt`. Two
  // hours later it is 25 hours old and gets a reason instead of an attempt, although the service
  // works again. If each attempt renewed the time, this limit would never be reached.
  await wait(23)
  if (send) responses['POST messages'] = send
  await wait(2)
  expect(messages()).toMatchObject([{ failReason: expect.any(String) }])
  await chat().retry(7, messages()[0]?.clientMsgId ?? '')
  expect(messages()).toMatchObject([{ body: 'See you tonight', seq: 4 }])
})

test('two browser windows save their unsent messages side by side', async () => {
  await chat().initWs()
  responses['POST messages'] = () => null as unknown as Reply
  const [key = ''] = [...unsent.keys()].filter((each) => each.includes('unsent'))
  const others = { other: { ...mapMsg(stored(1)), seq: undefined, failed: true } }
  // Writes straight to the storage, as another window would, without this store knowing. Saving
  // 'mine' has to merge with what is stored; overwriting it would leave one entry.
  unsent.set(key, JSON.stringify(others))
  await chat().send(7, 'mine')
  await vi.waitFor(() => expect(Object.keys(JSON.parse(unsent.get(key) ?? ''))).toHaveLength(2))
})

test('the cached list contains no message text', async () => {
  responses['GET conversations'] = () => ({ conversations: [conv({ lastMsgPreview: 'the code' })] })
  await chat().loadConversations()
  expect(chat().conversations).toMatchObject([{ lastMsgPreview: 'the code' }])
  // Makes sure that the list was saved at all. Without it, the check below would also pass if
  // nothing had been written.
  expect([...unsent.values()].join()).toContain('"convId":7')
  expect([...unsent.values()].join()).not.toContain('the code')
})

test('a new account gets its own socket and no data of the previous one', async () => {
  await chat().initWs()
  showMessages(stored(3))
  responses['GET messages'] = async () => {
    // The account changes while Ann's history is loading, so her message 2 arrives in Bob's
    // session and must be dropped. Token and user stay switched afterwards, so a test added below
    // this one starts as Bob.
    notifySessionChange()
    token = 'token-2'
    session.setState({ user: { id: BOB } })
    return { messages: [stored(2)] }
  }
  await chat().loadHistory(7)
  await vi.waitFor(() => expect(sockets).toHaveLength(2))
  expect(sockets[0]?.close).toHaveBeenCalled()
  expect(sockets[1]?.token).toBe('token-2')
  expect(chat()).toMatchObject({ conversations: [], msgs: {}, myId: null })
})
