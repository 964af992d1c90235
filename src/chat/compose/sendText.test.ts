import { beforeEach, expect, test, vi } from 'vitest'
import { ApiError } from '../../api/ApiError'
import { Im, type NewMessage } from '../../api/im'
import type { ChatMessage } from '../store/records'
import { useChat } from '../store/useChat'
import { setDraft, useDrafts } from './drafts'
import { sendText } from './sendText'

const session = await vi.hoisted(async () => {
  const { create } = await import('zustand')
  return create<{ user: { id: number } | null }>()(() => ({ user: { id: 1 } }))
})
vi.mock('../../account/session', () => ({ useSession: session }))

const room = {
  convId: 7,
  group: false,
  myId: 1,
  myRole: 'member' as const,
  senderName: () => 'Bob',
  followed: [],
}
const draft = () => useDrafts.getState()[7]

const accept = async ({ convId, clientMsgId, type, body }: NewMessage) => ({
  message: { id: 5, convId, seq: 5, senderId: 1, clientMsgId, type, body, createdAt: '2027' },
})
const send = vi.spyOn(Im, 'send')

beforeEach(() => {
  useChat.setState({ myId: 1, msgs: {} })
  setDraft(7, '')
})

test('a refused text returns to the field, before what was typed meanwhile', async () => {
  send.mockImplementation(async () => {
    setDraft(7, 'more')
    throw new ApiError('muted', 403, 40308)
  })
  await sendText(room, 'long thoughts', null, 'You')
  expect(draft()).toBe('long thoughts\nmore')
})

test.each([
  ['accepted', accept],
  ['lost on the way, which the message itself says', () => Promise.reject(new Error('offline'))],
])('a text that was %s is not in the field again', async (_, answer) => {
  send.mockImplementation(answer)
  await sendText(room, 'hello', null, 'You')
  expect(draft()).toBe('')
  expect(useChat.getState().msgs[7]).toHaveLength(1)
})

test('a message that was on its way when it was chosen is quoted once it has arrived', async () => {
  const pending: ChatMessage = {
    convId: 7,
    senderId: 2,
    type: 'image',
    body: '{}',
    clientMsgId: 'b',
    createdAt: '2026',
    replyTo: null,
    moderated: false,
  }
  send.mockImplementation(accept)
  await sendText(room, 'too early', pending, 'You')
  useChat.setState({ msgs: { 7: [{ ...pending, id: 4, seq: 4 }] } })
  await sendText(room, 'nice', pending, 'You')
  expect(send.mock.calls.slice(-2).map(([{ replyToSeq }]) => replyToSeq)).toEqual([undefined, 4])
  expect(useChat.getState().msgs[7]?.at(-1)?.body).toBe('nice')
})
