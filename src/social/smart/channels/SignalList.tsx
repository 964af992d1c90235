/*
 * Loads up to 30 signals of a category and lists them as cards that open the signal or its trader.
 * A like travels from the card through actionsOn to showLike, which patches the loaded answer, so
 * it shows without a new request. The sheets are rendered once beside the list and shared by its
 * cards.
 */
import { useSession } from '../../../account/session'
import { Radar } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import { useStack } from '../../../navigation/useStack'
import { EmptyState, LoadState } from '../../../ui/EmptyState'
import { List } from '../../../ui/List'
import { useLoad } from '../../../ui/useLoad'
import { withLike } from '../../kit/useFeed'
import { SignalCard } from '../signals/SignalCard'
import { useSignalActions } from '../signals/useSignalActions'

/** The latest trades of a category. */
export function SignalList({ category }: { category: string }) {
  const t = useT()
  const { navigate } = useStack()
  const userId = useSession(({ user }) => user?.id)
  // The key holds the user as well as the category, since the likes in the answer belong to the
  // user.
  const { load, retry, change } = useLoad(
    `${category} ${userId}`,
    async () => {
      const { items = [] } = await Radar.feed({ category, scope: 'all', limit: 30 })
      return items
    },
    'signals',
  )
  const { actionsOn, sheets } = useSignalActions({
    showLike: (id, liked) =>
      change((signals) =>
        signals.map((signal) => (signal.id === id ? withLike(signal, liked) : signal)),
      ),
  })

  // This return has to stay below the hooks, as React needs the same hooks on each render.
  if (load.status !== 'ready') return <LoadState load={load} onRetry={retry} />
  return (
    <>
      <List
        data={load.answer}
        keyExtractor={({ id }) => `sig-${id}`}
        renderItem={({ item }) => {
          const { id, trader } = item
          // The card and its comment button both lead here, since the comments are on the detail
          // screen.
          const open = () => navigate('SignalDetail', { id })
          return (
            <SignalCard
              key={id} // the list reuses cards
              item={item}
              onPress={open}
              onComment={open}
              onTrader={trader && (() => navigate('TraderDetail', { id: trader.id }))}
              {...actionsOn(item)}
            />
          )
        }}
        ListEmptyComponent={<EmptyState icon="radar" text={t('暂无信号')} />}
      />
      {sheets}
    </>
  )
}
