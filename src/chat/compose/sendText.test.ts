/*
 * Checks what becomes of a text after sending: a refusal puts it back into the draft of its chat,
 * while acceptance or a lost connection leaves the draft empty. The chat store and the drafts are
 * the real ones; the session and `Im.send` are replaced.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ApiError } from '../../api/ApiError'
import { Im, type NewMessage } from '../../api/im'
import { useChat } from '../store/useChat'
import { setDraft, useDrafts } from './drafts'
import { sendText } from './sendText'

/**
 * Vitest moves `vi.mock` above the imports, so the store its factory returns has to be created in
 * a hoisted block, with zustand imported dynamically.
 */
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

test('a refused text returns to the input field, before newer text', async () => {
  // The draft changes while the request is under way, as if the user typed on.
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
])('a text that was %s does not return to the input field', async (_, answer) => {
  send.mockImplementation(answer)
  await sendText(room, 'hello', null, 'You')
  expect(draft()).toBe('')
  expect(useChat.getState().msgs[7]).toHaveLength(1)
})
