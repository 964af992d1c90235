/*
 * Loads a limited number of tracked traders and lists them with a follow button each. The loaded
 * array is the one source for the rows: a follow changes it through `showFollowing`, and the list
 * redraws from it. A tap on a row opens the trader's page by id.
 */
import { useSession } from '../../../account/session'
import { Radar } from '../../../api/social'
import { shortAddress } from '../../../format/shortAddress'
import { useT } from '../../../i18n/i18n'
import { useStack } from '../../../navigation/useStack'
import { EmptyState, LoadState } from '../../../ui/EmptyState'
import { ItemRow } from '../../../ui/ItemRow'
import { List } from '../../../ui/List'
import { PersonAvatar } from '../../../ui/PersonAvatar'
import { useLoad } from '../../../ui/useLoad'
import { personOf } from '../../kit/trackedTraders'
import { FollowTrader, useAboutTrader } from './FollowTrader'

type Props = {
  /** Without a category, lists all traders. */
  category?: string
  /**
   * Sent with the request and part of the load key, so another limit means another load.
   */
  limit: number
  /** Whether to show the category of each trader. */
  showsCategory: boolean
}

/** Lists tracked traders, the most active first, with a button to follow them. */
export function TraderList({ category, limit, showsCategory }: Props) {
  const t = useT()
  const userId = useSession(({ user }) => user?.id)
  // The key joins everything the answer depends on, the signed-in user included. Without a
  // category it begins with the word "undefined", which still differs from the key of a named
  // category. A response without items counts as an empty list and leads to the empty state.
  const { load, retry, change } = useLoad(
    `${category} ${limit} ${userId}`,
    async () => (await Radar.traders({ category, sort: 'active', limit })).items ?? [],
    'traders',
  )
  // Takes the id first and returns the callback for that row. The trader is found by id, not by
  // position, and the others are kept as the same objects. With ids 4, 7 and 9,
  // `showFollowing(7)(true)` replaces the middle one only.
  const showFollowing = (id: number) => (following: boolean) =>
    change((traders) =>
      traders.map((trader) => (trader.id === id ? { ...trader, following } : trader)),
    )

  if (load.status !== 'ready') return <LoadState load={load} onRetry={retry} />
  return (
    <List
      data={load.answer}
      keyExtractor={({ id }) => `tr-${id}`}
      renderItem={({ item }) => (
        <TraderRow trader={item} showsCategory={showsCategory} show={showFollowing(item.id)} />
      )}
      ListEmptyComponent={<EmptyState icon="radar" text={t('暂无交易者')} />}
    />
  )
}

/**
 * Built from the props of `FollowTrader`, so a change to their types reaches the row too.
 */
type RowProps = Parameters<typeof FollowTrader>[0] & { showsCategory: boolean }

function TraderRow({ trader, showsCategory, show }: RowProps) {
  const { navigate } = useStack()
  const { id, display, label, address = '' } = trader
  // `useAboutTrader` is a hook called while the props are built, so it has to run on every render
  // of the row.
  return (
    <ItemRow
      face={<PersonAvatar person={personOf(trader)} size={38} />}
      title={display || label || shortAddress(address, 12)}
      about={useAboutTrader(trader, showsCategory)}
      lines={3}
      onPress={() => navigate('TraderDetail', { id })}
      style={{ paddingHorizontal: 16, paddingVertical: 11 }}
    >
      {/* The list reuses rows. */}
      <FollowTrader key={id} trader={trader} show={show} />
    </ItemRow>
  )
}
