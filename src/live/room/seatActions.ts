import type { LiveRole, LiveSeat } from '../../api/live'
import { isManagerRole } from '../store/records'

type Me = {
  myId: number | null
  myRole: LiveRole | null
  /** The host of the room, who cannot be moderated. */
  hostUserId: number
  hasBlocked: boolean
}

export type SeatAction =
  | 'mute'
  | 'unmute'
  | 'removeSeat'
  | 'chatMute'
  | 'chatUnmute'
  | 'setPresenter'
  | 'unsetPresenter'
  | 'setCohost'
  | 'revokeCohost'
  | 'transfer'
  | 'kick'
  | 'report'
  | 'block'

/** Returns the user's actions for a seat, in the order of the menu. */
export function seatActions(
  seat: LiveSeat,
  { myId, myRole, hostUserId, hasBlocked }: Me,
): SeatAction[] {
  if (seat.userId === myId) return []
  const deeds: SeatAction[] = []
  if (isManagerRole(myRole) && seat.userId !== hostUserId) {
    const isCohost = seat.role === 'cohost'
    deeds.push(seat.micState === 'muted' ? 'unmute' : 'mute', 'removeSeat')
    deeds.push(seat.chatMuted ? 'chatUnmute' : 'chatMute')
    if (!isCohost) deeds.push(seat.canPresent ? 'unsetPresenter' : 'setPresenter')
    if (myRole === 'host') deeds.push(isCohost ? 'revokeCohost' : 'setCohost', 'transfer')
    deeds.push('kick')
  }
  deeds.push('report')
  if (!hasBlocked) deeds.push('block')
  return deeds
}
