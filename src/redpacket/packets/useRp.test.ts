/*
 * Tests the store of packet states, the handler of socket events and the error texts. Requests for
 * states are replaced by spies, and fake timers release the batches, so each test controls whether
 * a response, an event or a reconnect comes first.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { useSession } from '../../account/session'
import { Rp } from '../../api/redpacket'
import { rpErrText } from './errorTexts'
import { handleRpEvent, useRp } from './useRp'

const cards = () => useRp.getState().cards
const state = (id: number, grabbed = 3) => ({ id, status: 'active' as const, grabbed, count: 10 })

beforeEach(() => {
  vi.useFakeTimers()
  // Passing true replaces the whole state instead of merging into it. The ids waiting for a batch
  // are kept outside the store and aren't cleared by this.
  useRp.setState(useRp.getInitialState(), true)
  return () => {
    vi.useRealTimers()
    vi.restoreAllMocks()
  }
})

test('visible cards share requests of at most 60 packets, without finished ones', async () => {
  const states = vi.spyOn(Rp, 'states').mockResolvedValue({ states: [] })
  handleRpEvent({ type: 'rp_update', packetId: '7', status: 'finished', grabbed: 2, count: 2 })
  const ids = Array.from({ length: 61 }, (_, index) => index + 100)
  // Each call asks for one id, yet all of them join the batch that the first one scheduled.
  for (const id of [7, ...ids]) useRp.getState().ensureCards([id])
  await vi.advanceTimersByTimeAsync(200)
  // A batch is due after 150 ms, and the next is scheduled only once its response is in, at about
  // 300 ms. So 200 ms cover exactly one request, and the 61st id goes into the second.
  expect(states.mock.calls).toEqual([[ids.slice(0, 60)]])
  await vi.advanceTimersByTimeAsync(200)
  expect(states.mock.calls[1]).toEqual([[ids[60]]])
})

test('failed and outdated packets are reloaded after a reconnect', async () => {
  const states = vi.spyOn(Rp, 'states').mockRejectedValueOnce(new Error('no network'))
  states.mockResolvedValue({ states: [state(1, 9)] })
  handleRpEvent({ type: 'rp_update', packetId: 2, status: 'active', grabbed: 0, count: 2 })
  useRp.getState().ensureCards([1])
  await vi.advanceTimersByTimeAsync(5000)
  // The failed id goes back to the waiting ones without a new timer, so nothing is sent until
  // something calls ensureCards again.
  expect(states).toHaveBeenCalledTimes(1)
  useRp.getState().renewCards()
  await vi.advanceTimersByTimeAsync(200)
  // Packet 1 was still waiting from the failure, and packet 2 is added because its card is active.
  expect(states.mock.calls[1]).toEqual([[1, 2]])
  expect(cards()[1]).toMatchObject({ grabbed: 9 })
})

test('a socket event wins over an older response', async () => {
  vi.spyOn(Rp, 'states').mockImplementation(async () => {
    // The event arrives while the request is running, so card 1 differs from the snapshot taken
    // before it. Only the user's own claim and the expiry are then taken from the response.
    handleRpEvent({ type: 'rp_update', packetId: 1, status: 'finished', grabbed: 10, count: 10 })
    return { states: [{ ...state(1), mine: { amount: '5', display: '0.5' } }, state(2)] }
  })
  useRp.getState().ensureCards([1, 2])
  await vi.advanceTimersByTimeAsync(200)
  expect(cards()[1]).toMatchObject({ status: 'finished', grabbed: 10, mine: { display: '0.5' } })
  expect(cards()[2]).toMatchObject({ status: 'active', grabbed: 3 })
})

test("the user's own claim is counted once, whether the response or the event arrives first", () => {
  handleRpEvent({ type: 'rp_update', packetId: 1, status: 'finished', grabbed: 1, count: 1 })
  // The count is limited to the packet's size: min(1 + 1, 1) stays 1.
  useRp.getState().markMine(1, '5', '0.5')
  expect(cards()[1]).toMatchObject({ status: 'finished', grabbed: 1, mine: { amount: '5' } })
})

// Packet id 0 is valid because only null and undefined are refused, whereas an empty tip text is
// not handled.
test.each([
  [{ type: 'rp_update', packetId: 0, status: 'active' }, true],
  [{ type: 'rp_update', status: 'active' }, false],
  [{ type: 'rp_tip', convId: '4', text: 'A lucky draw' }, true],
  [{ type: 'rp_tip', convId: 4, text: '' }, false],
  [{ type: 'message' }, false],
  [null, false],
])('the event %j is handled: %s', (event, isHandled) => {
  expect(handleRpEvent(event)).toBe(isHandled)
})

test('a change of account resets the store', () => {
  useSession.setState({ user: { id: 1, email: 'ann@example.com' } })
  handleRpEvent({ type: 'rp_tip', convId: 4, text: 'A lucky draw' })
  useSession.setState({ user: { id: 2, email: 'bob@example.com' } })
  expect(useRp.getState().tip).toBeNull()
})

test.each([
  [{ errKey: 'rp.err.tooFast', message: 'slow down' }, '操作太快了,请稍后'],
  [{ errKey: 'rp.err.new', message: '新的原因' }, '新的原因'],
  [{ errKey: 'rp.err.new', message: 'new reason' }, '操作失败,请稍后重试'],
  [new Error(), '操作失败,请稍后重试'],
  [undefined, '操作失败,请稍后重试'],
])('the error %j is shown as %s', (failure, text) => {
  // The translator returns its source text, so the expected texts don't depend on a language.
  expect(rpErrText(failure, (source) => source)).toBe(text)
})
