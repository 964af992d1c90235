/*
 * Checks which actions each role gets for a seat, and their order. The lists are joined with
 * spaces, so a missing, extra or misplaced action fails the comparison.
 */
import { expect, test } from 'vitest'
import type { LiveRole, LiveSeat } from '../../api/live'
import { seatActions } from './seatActions'

const speaker: LiveSeat = { userId: 3, role: 'speaker', micState: 'on' }
const cohost: LiveSeat = { userId: 2, role: 'cohost', micState: 'muted', chatMuted: true }
/**
 * The id has to equal the `hostUserId` used below, because the host is recognised by id and not by
 * the seat's role.
 */
const host: LiveSeat = { userId: 1, role: 'host', micState: 'on' }

test.each<[LiveRole, LiveSeat, string]>([
  ['host', speaker, 'mute removeSeat chatMute setPresenter setCohost transfer kick report block'],
  ['host', cohost, 'unmute removeSeat chatUnmute revokeCohost transfer kick report block'],
  ['cohost', speaker, 'mute removeSeat chatMute setPresenter kick report block'],
  [
    'cohost',
    { ...speaker, canPresent: true },
    'mute removeSeat chatMute unsetPresenter kick report block',
  ],
  ['cohost', host, 'report block'],
  ['speaker', cohost, 'report block'],
  ['listener', host, 'report block'],
])('a %s can do to %o: %s', (myRole, seat, deeds) => {
  // No seat above has id 9, so the rule for one's own seat never empties these lists.
  const me = { myId: 9, myRole, hostUserId: 1, hasBlocked: false }
  expect(seatActions(seat, me).join(' ')).toBe(deeds)
})

test('there are no actions for oneself, and no second block', () => {
  const me = { myRole: 'host', hostUserId: 1 } as const
  expect(seatActions(host, { ...me, myId: 1, hasBlocked: false })).toEqual([])
  expect(seatActions(speaker, { ...me, myId: 1, hasBlocked: true })).not.toContain('block')
})
