/*
 * Derives a user's badges from the profile's verified flag and an optional profit summary: the
 * candidates are built in a fixed order and the earned ones kept.
 */
import type { PnlSummary, SocialProfile } from '../../../api/social'
import type { IconName } from '../../../ui/Icon'
import { color } from '../../../ui/theme'
import { AMBER } from '../../kit/TokenTrustChip'

type Achievement = {
  /** A source text. */
  label: string
  icon: IconName
  ink: string
}

/** Returns the user's achievements in display order. */
export function achievementsOf(profile: SocialProfile, pnl?: PnlSummary): Achievement[] {
  // Without a summary there are no positions and no profit, so just the verified badge can be
  // earned.
  const { positions = [], totalRealizedUsd = 0 } = pnl ?? {}
  const green = color.greenInk
  // Five positions with a realized profit of 0 earn the trophy and the star, but not the arrow.
  const all: (Achievement & { isEarned: boolean })[] = [
    {
      isEarned: !!profile.verified,
      label: '认证交易者',
      icon: 'verified',
      ink: color.primary,
    },
    { isEarned: positions.length > 0, label: '实盘交易者', icon: 'trophy', ink: green },
    { isEarned: totalRealizedUsd > 0, label: '盈利交易者', icon: 'arrow-up-right', ink: green },
    { isEarned: positions.length >= 5, label: '多元配置', icon: 'star', ink: AMBER },
  ]
  return all.filter(({ isEarned }) => isEarned)
}
