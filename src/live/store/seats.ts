import type { LiveSeat, MicState } from '../../api/live'
import { liveKeepAliveStart } from '../guards/keepAlive'
import { playerUpdateCtx } from '../player/player'
import { isManagerRole, isSpeakingRole } from './records'
import type { CurrentRoom, GetLive, SetLive } from './state'

/** The version of a tap on the microphone until the service has responded: newer than all seats. */
export const PENDING_VERSION = Number.POSITIVE_INFINITY

/**
 * Applies the room's seats from a response or the room's socket, unless newer ones are known. The
 * user's own seat decides what they may do.
 */
export function applySeats(
  set: SetLive,
  get: GetLive,
  seats: LiveSeat[],
  seatsVersion = get().seatsVersion,
): void {
  const before = get()
  if (seatsVersion < before.seatsVersion) return
  const mySeat = seats.find(({ userId }) => Number(userId) === before.myId)
  const myRole = mySeat?.role ?? 'listener'
  set({ seats, seatsVersion, myRole, micState: micStateAfter(before, mySeat, seatsVersion) })

  const onMic = isSpeakingRole(myRole)
  // The request for a token after the last change may have failed.
  const hasOldToken = before.rtc !== null && (before.rtc.role === 'host') !== onMic
  if (myRole !== before.myRole || hasOldToken) void get().resyncToken()
  if (myRole !== before.myRole) {
    playerUpdateCtx({ onMic })
    liveKeepAliveStart({ title: get().room?.title, mic: onMic })
  }
  if (isManagerRole(myRole)) void get().loadHands()
}

/** The service can close the microphone, but only a tap on this device opens it. */
function micStateAfter(
  before: CurrentRoom,
  mySeat: LiveSeat | undefined,
  version: number,
): MicState {
  // For a listener, "on" means that the user wants to speak, from the tap until the seat is taken.
  if (!isSpeakingRole(mySeat?.role)) return isSpeakingRole(before.myRole) ? 'off' : before.micState
  if (mySeat?.micState === 'muted') return 'muted'
  if (before.micState !== 'on') return 'off'
  return version < before.micVersion ? 'on' : (mySeat?.micState ?? 'off')
}
