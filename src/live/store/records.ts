import type { PlayerSlot, PlayerSnapshot, LiveMessage as ServiceMessage } from '../../api/live'

/** A line of the room chat. Own lines also have their sending state. */
export type LiveMessage = ServiceMessage & {
  pending?: boolean
  failed?: boolean
  /** The id of the newest line when sending failed; newer lines are shown below this one. */
  failedAfter?: number
}

/** An emoji that is floating up the screen. */
export type LiveReaction = { key: string; userId: number; emoji: string }

export type LivePlayer = Record<PlayerSlot, PlayerSnapshot | null>

export type MyScreenShare = {
  shareId: number
  /** Unix seconds. */
  startedAt: number
}

type Role = string | null | undefined

export const isManagerRole = (role: Role) => role === 'host' || role === 'cohost'
export const isSpeakingRole = (role: Role) => isManagerRole(role) || role === 'speaker'
