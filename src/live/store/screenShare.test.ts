/*
 * Checks the pure rules of screen sharing: who may start a share and how long its timers wait.
 */
import { expect, test } from 'vitest'
import { canShareScreen, heartbeatMs, renewalMs } from './screenShare'

test.each([
  ['host', { enabled: true }, true],
  ['cohost', { enabled: true }, true],
  ['speaker', { enabled: true }, false],
  ['speaker', { enabled: true, guest: true }, true],
  ['listener', { enabled: true, guest: true }, false],
  ['host', { guest: true }, false],
  ['host', null, false],
] as const)('a %s with %j may share: %s', (role, config, may) => {
  expect(canShareScreen(role, config)).toBe(may)
})

test('heartbeat and token renewal have minimum intervals', () => {
  expect([5, 0, undefined, 45].map((beatSec) => heartbeatMs({ beatSec }))).toEqual([
    10_000, 20_000, 20_000, 45_000,
  ])
  // With the present at 0, ten minutes give 600,000 - 300,000 = 300,000, while four would give
  // -60,000 and are raised to the minimum.
  const inMinutes = (minutes: number) => renewalMs(minutes * 60, 0)
  expect([inMinutes(10), inMinutes(4), renewalMs(undefined)]).toEqual([300_000, 60_000, 60_000])
})
