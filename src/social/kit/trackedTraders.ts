import type { RadarTrader, UserBrief } from '../../api/social'

/** User IDs from this number on belong to tracked traders. */
export const FIRST_TRACKED = 5_000_000_000

export const isTracked = (userId: number) => userId >= FIRST_TRACKED

/** Returns a tracked trader as a user, for posts and rankings. */
export const personOf = (trader: Partial<RadarTrader> = {}): UserBrief => ({
  userId: FIRST_TRACKED + (trader.id ?? 0),
  handle: trader.socialHandle ?? '',
  displayName: trader.socialDisplay || trader.display,
  avatarUrl: trader.socialAvatarUrl,
})
