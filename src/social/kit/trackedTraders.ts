import type { RadarTrader, UserBrief } from '../../api/social'

/** From here on, user ids stand for traders whom the service tracks. */
export const FIRST_TRACKED = 5_000_000_000

export const isTracked = (userId: number) => userId >= FIRST_TRACKED

/** A tracked trader as the person that posts and rankings show. */
export const personOf = (trader: Partial<RadarTrader> = {}): UserBrief => ({
  userId: FIRST_TRACKED + (trader.id ?? 0),
  handle: trader.socialHandle ?? '',
  displayName: trader.socialDisplay || trader.display,
  avatarUrl: trader.socialAvatarUrl,
})
