/*
 * Works out what a user may do to a seat from both roles, the seat's state and the ids. It has no
 * side effects: moderation comes first, then reporting and blocking, which need no role.
 */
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
  // A null `myId` matches no seat, so a user without an id still gets the actions for others.
  if (seat.userId === myId) return []
  const actions: SeatAction[] = []
  if (isManagerRole(myRole) && seat.userId !== hostUserId) {
    const isCohost = seat.role === 'cohost'
    actions.push(seat.micState === 'muted' ? 'unmute' : 'mute', 'removeSeat')
    actions.push(seat.chatMuted ? 'chatUnmute' : 'chatMute')
    // A cohost's seat gets no presenter action, whatever its `canPresent` says.
    if (!isCohost) actions.push(seat.canPresent ? 'unsetPresenter' : 'setPresenter')
    if (myRole === 'host') actions.push(isCohost ? 'revokeCohost' : 'setCohost', 'transfer')
    actions.push('kick')
  }
  actions.push('report')
  if (!hasBlocked) actions.push('block')
  return actions
}
