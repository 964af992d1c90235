/*
 * Checks how received messages join the ones in the store: which copies become one, in which order
 * they end up, and what a late response may not undo. The last group covers the newest page, which
 * keeps older messages only as far as they connect to it without a gap.
 */
import { describe, expect, test } from 'vitest'
import { merge, mergeNewest } from './mergeMessages'
import type { ChatMessage } from './records'

const message = (fields: Partial<ChatMessage>): ChatMessage => ({
  convId: 1,
  senderId: 2,
  type: 'text',
  body: 'words',
  clientMsgId: '',
  createdAt: '2027-01-01T10:00:00Z',
  replyTo: null,
  moderated: false,
  ...fields,
})
const range = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, i) => message({ seq: from + i }))
const seqs = (messages: ChatMessage[]) => messages.map(({ seq }) => seq)

test('a local copy and its message from the service become one, at the position in the service', () => {
  const copy = message({ clientMsgId: 'a', pending: true, mentions: [7] })
  const stored = message({ clientMsgId: 'a', id: 90, seq: 4, createdAt: '2027-01-01T09:00:00Z' })
  const merged = merge([...range(2, 3), message({ seq: 5 }), copy], [stored])
  expect(seqs(merged)).toEqual([2, 3, 4, 5])
  // The update overwrites only fields that the incoming message has, so pending and mentions
  // survive from the local copy.
  expect(merged[2]).toMatchObject({ id: 90, pending: true, mentions: [7] })
  expect(merged[2]?.createdAt).toBe(stored.createdAt)
})

test('unsent messages come last, by time, and merging a page twice changes nothing', () => {
  const late = message({ clientMsgId: 'late', createdAt: '2027-01-01T10:00:09Z' })
  const early = message({ clientMsgId: 'early', createdAt: '2027-01-01T10:00:01Z' })
  // A message with neither a client id nor a position is appended after sorting, so its early time
  // doesn't move it forward.
  const withoutId = message({ createdAt: '2020-01-01T00:00:00Z' })
  const merged = merge([withoutId, late, early], range(1, 2))
  expect(merged.map(({ seq, clientMsgId }) => seq ?? clientMsgId)).toEqual([
    1,
    2,
    'early',
    'late',
    '',
  ])
  expect(merge(merged, range(1, 2))).toEqual(merged)
})

test('a reused client id does not replace the message of another user', () => {
  const first = message({ clientMsgId: 'a', seq: 1, body: 'mine' })
  // Both messages have a position and the positions differ, so they can't be copies of one
  // message. The second is then stored by its position.
  const theirs = message({ clientMsgId: 'a', seq: 2, body: 'theirs', senderId: 3 })
  expect(merge([first], [theirs]).map(({ body }) => body)).toEqual(['mine', 'theirs'])
})

test('a late response restores neither recalled nor reported messages', () => {
  const current = [
    message({ seq: 1, type: 'recall', body: null }),
    message({ seq: 2, clientMsgId: 'b', moderated: true, body: null }),
  ]
  // The first pair is matched by position and the second by client id, so both ways of finding the
  // existing message are covered.
  const page = [message({ seq: 1 }), message({ seq: 2, clientMsgId: 'b' })]
  expect(merge(current, page)).toEqual(current)
})

describe('the newest page', () => {
  // This copy has no position, so it survives each gap and accounts for the undefined at the end
  // of the expected positions.
  const copy = message({ clientMsgId: 'copy', failed: true })
  test.each([
    ['replaces older messages after a gap', range(1, 40), range(60, 109), 60],
    ['joins older messages without a gap', range(1, 59), range(60, 109), 1],
    // Some messages were missed, later ones came from the socket.
    [
      'removes messages before an earlier gap',
      [...range(1, 40), ...range(58, 59)],
      range(60, 109),
      58,
    ],
    ['keeps all messages if it is empty', range(3, 40), [], 3],
  ])('%s', (_, current, page, first) => {
    // In the third case the walk back from 60 finds 59 and 58 but not 57, so 1 to 40 are dropped.
    const merged = mergeNewest([...current, copy], page)
    const last = Math.max(current.at(-1)?.seq ?? 0, page.at(-1)?.seq ?? 0)
    expect(seqs(merged)).toEqual([...seqs(range(first, last)), undefined])
  })
})
