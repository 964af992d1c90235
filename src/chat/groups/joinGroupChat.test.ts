/*
 * Runs joinGroupAndOpen against a mocked join request, and checks its result together with the
 * navigation and the alerts. The store is reset before each case, so a case that needs a
 * membership sets it up itself.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ApiError } from '../../api/ApiError'
import { Im } from '../../api/im'
import { Alert } from '../../platform/alert'
import { mapConv } from '../store/records'
import { useChat } from '../store/useChat'
import { joinGroupAndOpen } from './joinGroupChat'

vi.mock('../../account/session', () => ({ useSession: { subscribe() {} } }))

const navigate = vi.fn()
const alert = vi.spyOn(Alert, 'alert')
const join = vi.spyOn(Im, 'joinGroup')
const conversations = [mapConv({ convId: 7, type: 'group' })]
const enter = (group: { isMember?: boolean }) =>
  joinGroupAndOpen({ navigate }, { convId: 7, title: 'Traders', code: 'ABCD', ...group }, (t) => t)

beforeEach(() => {
  vi.clearAllMocks()
  // With an empty list, a user whose membership is not given counts as a stranger. The stubbed
  // reload keeps a successful join from asking the service for the chats.
  useChat.setState({ conversations: [], loadConversations: async () => {} })
})

test('a member opens the chat directly, and joins only if the service says they are no member', async () => {
  // The first call leaves isMember out, so the stored conversation 7 decides. The explicit false
  // further down overrules that same list.
  useChat.setState({ conversations })
  expect(await enter({})).toBe('opened')
  expect(join).not.toHaveBeenCalled()
  join.mockResolvedValueOnce({ joined: true })
  expect(await enter({ isMember: false })).toBe('opened')
  expect(join).toHaveBeenCalledWith(7, undefined, 'ABCD')
  expect(navigate).toHaveBeenCalledTimes(2)
})

test('a user without the required token can go and buy it', async () => {
  const needToken = { chain: 'BSC', contract: '0x1', symbol: 'CAKE', min: '2000', missing: '0.5' }
  // The token travels as an extra property of the error, where joinGroupAndOpen looks for it.
  join.mockRejectedValueOnce(Object.assign(new ApiError('持币不足', 403), { needToken }))
  expect(await enter({})).toBe('failed')
  const [, message, buttons] = alert.mock.calls[0] ?? []
  expect(message).toBe('入群需要持有 2,000 CAKE(BNB Chain),你还差 0.5。')
  // Cancel and the way to the token; the second is there only if a target was found.
  expect(buttons).toHaveLength(2)
})

test.each([
  ['waits for the owner', { pending: true }, 'pending', 'Request sent'],
  ['hears why not', new ApiError('本群已禁止添加好友', 403), 'failed', "Can't join"],
  ['reads the reason in an answer', { message: '本群已禁止添加好友' }, 'failed', "Can't join"],
  ['hears nothing of an empty answer', {}, 'failed', null],
])('a stranger %s', async (_, answer, outcome, title) => {
  // Errors reject and plain answers resolve, so one table covers both paths.
  if (answer instanceof Error) join.mockRejectedValueOnce(answer)
  else join.mockResolvedValueOnce(answer)
  expect(await enter({})).toBe(outcome)
  expect(navigate).not.toHaveBeenCalled()
  expect(alert.mock.calls.map(([text]) => text)).toEqual(title ? [title] : [])
})
