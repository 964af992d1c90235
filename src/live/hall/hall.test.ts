/*
 * Checks the ranking of rooms and the state of schedules at a fixed time.
 */
import { expect, test } from 'vitest'
import type { LiveRoomInfo, LiveSchedule } from '../../api/live'
import { busiest, hotCode } from './hallRooms'
import { scheduleState } from './scheduleState'

/**
 * Codes follow the position, so an expected order can be written as a string. There are letters
 * for eight rooms.
 */
const rooms = (...counts: (number | undefined)[]) =>
  counts.map((online, index) => ({ code: 'ABCDEFGH'[index], online }) as LiveRoomInfo)

// B and C tie at 5 and keep their order. Of seven rooms, A falls off at the limit of six.
test.each([
  [rooms(1, 5, 5, 2), 'B', 'BCDA'],
  [rooms(0, undefined, 0), null, 'ABC'],
  [rooms(1, 2, 3, 4, 5, 6, 7), 'G', 'GFEDCB'],
  [[], null, ''],
])('the first room with the most people is marked as hot', (hall, hot, order) => {
  expect(hotCode(hall)).toBe(hot)
  expect(
    busiest(hall)
      .map(({ code }) => code)
      .join(''),
  ).toBe(order)
})

test.each([
  [{ scheduledAt: 1300 }, 'due'],
  [{ scheduledAt: 1301 }, 'waiting'],
  [{ scheduledAt: 10, status: 'started' }, 'due'],
  [{ scheduledAt: 9999, status: 'started', roomCode: 'A' }, 'live'],
])('at second 1000, the schedule %j is %s', (schedule, state) => {
  expect(scheduleState(schedule as LiveSchedule, 1000_000)).toBe(state)
})
