import { Radar, type RadarTrader } from '../../../api/social'
import { networkName } from '../../../chains/catalogue'
import { fmtT, useT } from '../../../i18n/i18n'
import { PillButton } from '../../../ui/PillButton'
import { useFeed } from '../../kit/useFeed'
import { categoryLabel } from '../categories'
import { useToggle } from '../useToggle'

type Props = { trader: RadarTrader; large?: boolean; show: (following: boolean) => void }

/** The button to follow or unfollow a trader. */
export function FollowTrader({ trader: { id, following = false }, large, show }: Props) {
  const t = useT()
  const { busy, change } = useToggle(show, async (on) => {
    await (on ? Radar.follow : Radar.unfollow)(id)
    useFeed.getState().followsChanged()
  })
  return (
    <PillButton
      large={large}
      on={following}
      quiet={following}
      icon={following ? 'check' : 'user-plus'}
      label={t(following ? '已关注' : '加关注')}
      busy={busy}
      onPress={() => change(!following)}
    />
  )
}

/** Describes a trader in one line: category, chain and number of trades. */
export function useAboutTrader(trader: RadarTrader, showsCategory: boolean): string {
  const t = useT()
  const { category, chain, tradeCount = 0 } = trader
  return [
    showsCategory && t(...categoryLabel(category)),
    networkName(chain),
    // Keeps the number on one line, because Chinese text can wrap anywhere.
    [...fmtT(t('成交 {n}'), { n: tradeCount }).replaceAll(' ', '\u00A0')].join('\u2060'),
  ]
    .filter(Boolean)
    .join(' · ')
}
