/*
 * Tests how targets are listed and how messages are sent, using the real chat store with a mocked
 * session and mocked Im calls.
 */
import { expect, test, vi } from 'vitest'
import { ApiError } from '../../api/ApiError'
import { Im } from '../../api/im'
import type { UserBrief } from '../../api/social'
import { type ChatMessage, mapConv } from '../store/records'
import { useChat } from '../store/useChat'
import { forward, forwardTargets } from './forward'

/**
 * Vitest moves `vi.mock` above the imports, so its factory needs a session that exists by then.
 * That is also why zustand is imported dynamically here.
 */
const session = await vi.hoisted(async () => {
  const { create } = await import('zustand')
  return create<{ user: { id: number } | null }>()(() => ({ user: { id: 1 } }))
})
vi.mock('../../account/session', () => ({ useSession: session }))

const person = (userId: number): UserBrief => ({ userId, handle: `user${userId}` })
/**
 * Person 2 belongs to the current room 11, so the first test expects that person in neither list.
 */
const chats = [
  mapConv({ convId: 10, type: 'group' }),
  mapConv({ convId: 11, type: 'single', peer: person(2) }),
  mapConv({ convId: 12, type: 'single', peer: person(3) }),
]

test('every target is listed once, without the current room', () => {
  const { recent, people } = forwardTargets(chats, [person(2), person(3), person(4)], 11)
  expect([...recent, ...people].map(({ key }) => key)).toEqual(['c:10', 'c:12', 'u:4'])
})

test('all messages go to each target in turn, and failed targets are returned', async () => {
  useChat.setState({ myId: 1, msgs: {} })
  const sent: string[] = []
  vi.spyOn(Im, 'send').mockImplementation(async ({ convId, clientMsgId, type, body }) => {
    // Conversation 12 refuses both messages but must be reported once.
    if (convId === 12) throw new ApiError('friends only', 403, 40314)
    sent.push(`${convId} ${body}`)
    // The running count gives every stored message its own id, position and day.
    const id = sent.length
    const position = { id, convId, seq: id, senderId: 1, createdAt: `2027-01-0${id}` }
    return { message: { ...position, clientMsgId, type, body } }
  })
  // Person 4 has no chat yet, so their messages are expected in conversation 13.
  vi.spyOn(Im, 'createConversation').mockResolvedValue({ convId: 13 })
  vi.spyOn(Im, 'conversations').mockResolvedValue({ conversations: [] })

  const messages = ['a', 'b'].map((body) => ({ type: 'text', body }) as ChatMessage)
  const { recent, people } = forwardTargets(chats, [person(4)], 11)
  expect(await forward(messages, [...recent, ...people])).toMatchObject([{ convId: 12 }])
  // Both messages reach 10 before 13 gets any, and the failure of 12 in between stops nothing.
  expect(sent).toEqual(['10 a', '10 b', '13 a', '13 b'])
})
