/*
 * Checks when a message row carries a time and how that time is worded, both in a room and in the
 * conversation list. The tests pass a fixed "now", noon on 8 March 2027 in local time, so the
 * results do not depend on the day they run.
 */
import { describe, expect, test } from 'vitest'
import { fmtTime } from '../../format/times'
import type { ChatMessage } from '../store/records'
import { messageRows } from './messageRows'

/**
 * Months count from 0, so 2 is March, and day 6 reads 3/6.
 */
const at = (day: number, hours: number, minutes: number, ms = 0) =>
  new Date(2027, 2, day, hours, minutes, 0, ms)
const now = at(8, 12, 0)

let seq = 0
const message = (date: Date, senderId = 1): ChatMessage => ({
  convId: 1,
  seq: ++seq,
  senderId,
  type: 'text',
  body: '',
  clientMsgId: '',
  createdAt: date.toISOString(),
  replyTo: null,
  moderated: false,
})

const room = { group: true, myId: 1, blockedIds: [] }
const rows = (messages: ChatMessage[], changes = {}) =>
  messageRows(messages, { ...room, ...changes }, (text) => text, now)

describe('time above a message', () => {
  // The pause must be longer than five minutes: exactly 300,000 ms adds no time, one more does. A
  // new day adds one even after two minutes.
  test.each([
    ['five minutes later', [at(8, 9, 0), at(8, 9, 5)], ['09:00', null]],
    ['a moment more', [at(8, 9, 0), at(8, 9, 5, 1)], ['09:00', '09:05']],
    ['over midnight', [at(7, 23, 59), at(8, 0, 1)], ['昨天 23:59', '00:01']],
    ['older days', [at(6, 8, 30), at(6, 8, 31)], ['3/6 08:30', null]],
  ])('%s', (_, dates, times) => {
    expect(rows(dates.map((date) => message(date))).map(({ time }) => time)).toEqual(times)
  })
})

test('blocked senders are hidden in a group, and the gap they leave shows a new time', () => {
  const messages = [message(at(8, 9, 0)), message(at(8, 9, 4), 2), message(at(8, 9, 8))]
  // The user's own id, 1, is in the list as well, yet both own messages stay. Without the one at
  // 09:04, the gap is eight minutes.
  const blockedIds = [1, 2]
  expect(rows(messages, { blockedIds }).map(({ time }) => time)).toEqual(['09:00', '09:08'])
  expect(rows(messages, { blockedIds, group: false })).toHaveLength(3)
})

// Missing or unreadable times give an empty text. Yesterday appears as a date here, not as a word
// as in the room.
test.each([
  ['', ''],
  ['soon', ''],
  [at(8, 9, 5).toISOString(), '09:05'],
  [at(7, 9, 5).toISOString(), '3/7 09:05'],
])('the conversation list shows the time %j as %j', (time, shown) => {
  expect(fmtTime(time, now)).toBe(shown)
})
