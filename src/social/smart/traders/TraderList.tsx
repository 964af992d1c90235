import { useSession } from '../../../account/session'
import { Radar, type RadarTrader } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import { useStack } from '../../../navigation/useStack'
import { List } from '../../../ui/List'
import { LoadNote, Note } from '../../../ui/Note'
import { useLoad } from '../../../ui/useLoad'
import { useToggle } from '../useToggle'
import { followTrader } from './followTrader'
import { TraderRow } from './TraderRow'

type Props = {
  /** All of them without one. */
  category?: string
  limit: number
  /** Whether the rows say what each one trades. */
  showsCategory: boolean
}

/** Tracked traders, the most active first, and the way to follow them. */
export function TraderList({ category, limit, showsCategory }: Props) {
  const t = useT()
  const { navigate } = useStack()
  const userId = useSession(({ user }) => user?.id)
  const { load, retry, change } = useLoad(
    `${category} ${limit} ${userId}`,
    async () => {
      const { items = [] } = await Radar.traders({ category, sort: 'active', limit })
      return items
    },
    'traders',
  )
  const follow = useToggle<number>(
    (id, following) =>
      change((traders) =>
        traders.map((trader) => (trader.id === id ? { ...trader, following } : trader)),
      ),
    followTrader,
  )

  if (load.status !== 'ready') return <LoadNote load={load} onRetry={retry} />
  const rowOf = (trader: RadarTrader) => (
    <TraderRow
      trader={trader}
      showsCategory={showsCategory}
      busy={follow.busyKey === trader.id}
      onFollow={() => follow.change(trader.id, !trader.following)}
      onPress={() => navigate('TraderDetail', { id: trader.id })}
    />
  )
  return (
    <List
      data={load.answer}
      extraData={follow.busyKey}
      keyExtractor={({ id }) => `tr-${id}`}
      renderItem={({ item }) => rowOf(item)}
      ListEmptyComponent={<Note icon="radar" text={t('暂无交易者')} />}
    />
  )
}
