import type { LiveSchedule } from '../../api/live'

/** Hosts can start a little early. */
const EARLY_SEC = 300

/** The state of a scheduled room. "due": the host can start it. */
export function scheduleState(
  { status, roomCode, scheduledAt }: LiveSchedule,
  now: number,
): 'live' | 'due' | 'waiting' {
  if (status === 'started' && roomCode) return 'live'
  return scheduledAt <= now / 1000 + EARLY_SEC ? 'due' : 'waiting'
}
