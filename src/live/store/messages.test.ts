/*
 * Checks how chat lines from responses, socket events and history pages are combined into one list
 * without duplicates and in a stable order.
 */
import { expect, test } from 'vitest'
import { mergeMsgs, refreshMsgs, withoutRepeatedNotices } from './messages'
import type { LiveMessage } from './records'

const line = (content: string, fields: Partial<LiveMessage> = {}): LiveMessage => ({
  userId: 7,
  kind: 'text',
  content,
  ...fields,
})
const shown = (messages: LiveMessage[]) => messages.map(({ content }) => content).join(' ')

/**
 * Three forms of one own line: unsent with a key but no id, confirmed with both, and an event with
 * only the id.
 */
const pending = line('mine', { clientKey: 'k', pending: true, createdAt: 5 })
const sent = line('mine', { id: 7, clientKey: 'k', pending: false })
const echo = line('mine', { id: 7 })

test('an own line appears once, whether the response or the event arrives first', () => {
  // If the event comes first, it finds no matching key and stands beside the pending line. The
  // response then gives the pending line id 7, and the two are joined by id.
  for (const order of [
    [sent, echo],
    [echo, sent],
  ]) {
    const lines = order.reduce(
      (lines, notice) => mergeMsgs(lines, [notice]),
      [line('a', { id: 6 }), pending],
    )
    expect(shown(lines)).toBe('a mine')
    expect(lines[1]).toMatchObject({ id: 7, clientKey: 'k', pending: false })
    // Other users can see the key.
    const others = line('theirs', { id: 8, userId: 8, clientKey: 'k' })
    expect(shown(mergeMsgs(lines, [others]))).toBe('a mine theirs')
  }
})

test('lines are sorted by id, unsent ones come last by time', () => {
  const later = line('later', { createdAt: 9, failed: true })
  // Lines without an id or `failedAfter` share the last position, so their times decide: 5 before
  // 9.
  const merged = mergeMsgs([later, line('b', { id: 10 })], [pending, line('a', { id: 9 })])
  expect(shown(merged)).toBe('a b mine later')
})

test('a refresh after a connection loss removes hidden lines and keeps unsent ones', () => {
  const lines = [line('hidden', { id: 3 }), line('old', { id: 4 }), line('new', { id: 9 }), pending]
  const page = [line('old', { id: 4 }), line('missed', { id: 8 })]
  expect(shown(refreshMsgs(lines, page))).toBe('old missed new mine')
  expect(shown(refreshMsgs(lines, []))).toBe('mine')
})

test('a repeated system message appears once, at its last position', () => {
  const notice = (userId: number, content: string) => line(content, { userId, kind: 'system' })
  const lines = [
    notice(1, 'a'),
    notice(2, 'a'),
    line('talk'),
    line('talk'),
    notice(1, 'a'),
    notice(1, 'b'),
  ]
  // Only the first line goes, since the fifth has the same user and text. Ordinary lines may
  // repeat.
  expect(withoutRepeatedNotices(lines)).toEqual(lines.slice(1))
})
