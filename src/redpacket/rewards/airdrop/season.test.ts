/*
 * Checks the fallback rules and the countdown with plain objects and a fixed current time, so the
 * results don't depend on the clock.
 */
import { expect, test } from 'vitest'
import { readTime } from '../../../format/times'
import { participantsOf, poolText, timeLeft } from './season'

const joint = { codes: ['joint1'], pool: 1000 }
const season = { code: 's1', poolAmount: 52_000.4, participants: 7, joiners: 9 }

test('a joint season shows the shared pool and the shared number of participants', () => {
  expect(poolText(season, joint)).toBe('52,000')
  expect(participantsOf(season, joint)).toBe(7)

  // With a matching code the joint pool wins, but a null pool falls back to the season's own
  // amount.
  const shared = { ...season, code: 'joint1' }
  expect(poolText(shared, joint)).toBe('1,000')
  expect(poolText(shared, { ...joint, pool: null })).toBe('52,000')
  expect(participantsOf(shared, joint)).toBe(9)
  expect(participantsOf({ ...shared, joiners: undefined }, joint)).toBe(7)
})

// The first four ends are the same instant, 50 hours ahead: 2 days and 2 hours. With 59 minutes
// left the result is zeros, not null.
test.each([
  ['2027-01-03 12:00:00', { d: 2, h: 2 }],
  ['2027-01-03T12:00:00Z', { d: 2, h: 2 }],
  ['2027-01-03 20:00:00+08:00', { d: 2, h: 2 }],
  ['2027-01-03T07:00:00-05:00', { d: 2, h: 2 }],
  ['2027-01-01 10:59:00', { d: 0, h: 0 }],
  ['2027-01-01 10:00:00', null],
  ['soon', null],
  [undefined, null],
  [null, null],
])('the time left until %s is %j', (end, left) => {
  expect(timeLeft(end, readTime('2027-01-01 10:00'))).toEqual(left)
})
