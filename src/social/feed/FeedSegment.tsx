/*
 * Puts the chips above the content they select: rankings for rank, otherwise a PostFeed whose
 * scope follows from the chip. The chosen chip lives in the useSegment store, and the feed's way
 * to find people switches it to the rankings.
 */
import { useEffect } from 'react'
import { View } from 'react-native'
import { useSession } from '../../account/session'
import { useT } from '../../i18n/i18n'
import { Segments } from '../../ui/segments'
import { PostFeed } from './PostFeed'
import { TopEarners } from './TopEarners'
import { chooseChip, useSegment } from './useSegment'
import { useStrips } from './useStrips'

/** The feed with its segments: recommended, following and rankings. */
export function FeedSegment({ onMoreLive }: { onMoreLive: () => void }) {
  const t = useT()
  const userId = useSession(({ user }) => user?.id)
  const loadStrips = useStrips((strips) => strips.load)
  const chip = useSegment((chosen) => chosen.chip)

  // Runs again when the user changes. The void keeps React from taking the returned promise for a
  // cleanup.
  useEffect(() => void loadStrips(), [loadStrips, userId])

  const header = (
    <View style={{ paddingHorizontal: 16, paddingVertical: 12 }}>
      <Segments
        value={chip}
        onChange={chooseChip}
        options={[
          { key: 'rec', label: t('推荐', '为你推荐') },
          { key: 'following', label: t('关注') },
          { key: 'rank', label: t('排行') },
        ]}
      />
    </View>
  )
  if (chip === 'rank') return <TopEarners header={header} />
  // The key gives each chip its own PostFeed, so scroll offset and local state don't pass from one
  // feed to the other.
  return (
    <PostFeed
      key={chip}
      scope={chip === 'rec' ? 'discover' : 'following'}
      header={header}
      onMoreLive={onMoreLive}
      onFindPeople={() => chooseChip('rank')}
    />
  )
}
