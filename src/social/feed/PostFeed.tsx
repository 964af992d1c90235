/*
 * Runs one feed list from the first load to the last page. Posts, status and cursor come from the
 * useFeed store; in the discover scope, signals and strips from useStrips are mixed in by
 * withSignals and feedEntries. Mounting, a new scope or a new user starts a reload, and reaching
 * the end asks for the next page. The views for an empty list and for its end read the same store.
 */
import type { FlashListRef } from '@shopify/flash-list'
import { type ReactElement, useEffect, useMemo, useRef, useState } from 'react'
import { ActivityIndicator, View } from 'react-native'
import { useSession } from '../../account/session'
import { useT } from '../../i18n/i18n'
import { EmptyState, ErrorState } from '../../ui/EmptyState'
import { LinkButton } from '../../ui/LinkButton'
import { List } from '../../ui/List'
import { PullToRefresh } from '../../ui/PullToRefresh'
import { Spinner } from '../../ui/ScreenFrame'
import { Text } from '../../ui/Text'
import { centred, color, S } from '../../ui/theme'
import { toast } from '../../ui/toast'
import { newestOf, type Scope, useFeed } from '../kit/useFeed'
import { GroupPicksStrip, LiveNowStrip } from '../strips/Strips'
import { FeedRow } from './FeedRow'
import { type FeedEntry, feedEntries, withSignals } from './feedEntries'
import { NewPostsPill } from './NewPostsPill'
import { SignalFeedRow } from './SignalFeedRow'
import { useStrips } from './useStrips'

type Props = {
  scope: Scope
  /** Scrolls with the posts. */
  header: ReactElement
  onMoreLive: () => void
  onFindPeople: () => void
}

const NO_STRIPS = { live: false, groups: false }

export function PostFeed({ scope, header, onMoreLive, onFindPeople }: Props) {
  const t = useT()
  const userId = useSession(({ user }) => user?.id)
  const feed = useFeed((feeds) => feeds[scope])
  const { posts, status, cursor } = feed
  const newest = newestOf(feed)
  const { reload, loadMore } = useFeed.getState()
  const { rooms, groups, signals, isSettled, load: loadStrips } = useStrips()
  const [headerHeight, setHeaderHeight] = useState(0)
  const list = useRef<FlashListRef<FeedEntry>>(null)

  useEffect(() => void reload(scope), [reload, scope, userId])

  // Scroll up to show new posts after a reload.
  useEffect(() => {
    // The effect depends on newest and not on posts, so a further page doesn't throw the reader
    // back to the top while newest stays the same.
    if (newest) list.current?.scrollToOffset({ offset: 0, animated: false })
  }, [newest])

  // Discover holds back its posts until the strips have settled. Otherwise rows could be pushed in
  // among posts already being read. Following doesn't wait, since it shows no strips.
  const isWaiting = scope === 'discover' && !isSettled
  const live = rooms.length > 0
  // The strip needs at least one group that the user hasn't joined: joined flags of true and false
  // give true, while a single true or an empty list gives false.
  const hasGroups = groups.some(({ joined }) => !joined)
  const entries = useMemo(
    () =>
      scope === 'discover'
        ? feedEntries(withSignals(posts, signals, !cursor), { live, groups: hasGroups })
        : feedEntries(withSignals(posts, []), NO_STRIPS),
    [posts, signals, cursor, scope, live, hasGroups],
  )

  async function refresh() {
    // Not awaited, so refresh is done when the posts are, however long the strips take.
    void loadStrips()
    await reload(scope)
    // The old posts stay visible, so tell the user that the reload failed.
    const { posts, status } = useFeed.getState()[scope]
    // Both values were read after the await, because those from the render are out of date by now.
    // Without posts, the list shows ErrorState itself and needs no toast.
    if (status === 'failed' && posts.length > 0) toast(t('加载失败,请检查网络后重试'))
  }

  function renderEntry(entry: FeedEntry) {
    if ('post' in entry) return <FeedRow post={entry.post} />
    if ('signal' in entry) return <SignalFeedRow signal={entry.signal} />
    if (entry.strip === 'groups') return <GroupPicksStrip groups={groups} />
    return <LiveNowStrip rooms={rooms} onMore={onMoreLive} />
  }

  // getItemType keeps FlashList from recycling a row into another layout, so it tells posts apart
  // by kind. The header is measured because the pill floats over the list and takes the header's
  // height as its top.
  return (
    <View style={{ flex: 1 }}>
      <List
        ref={list}
        data={isWaiting ? [] : entries}
        keyExtractor={({ key }) => key}
        getItemType={(entry) =>
          'post' in entry ? entry.post.kind : 'signal' in entry ? 'signal' : entry.strip
        }
        renderItem={({ item }) => renderEntry(item)}
        ListHeaderComponent={
          <View onLayout={({ nativeEvent }) => setHeaderHeight(nativeEvent.layout.height)}>
            {header}
          </View>
        }
        ListEmptyComponent={
          <Nothing scope={scope} isWaiting={isWaiting} onFindPeople={onFindPeople} />
        }
        ListFooterComponent={posts.length > 0 && !isWaiting ? <End scope={scope} /> : null}
        onEndReachedThreshold={0.6}
        // After an error, wait for a tap instead of retrying.
        onEndReached={() => {
          // During the wait the list is empty, so its end could count as reached before anyone has
          // scrolled.
          if (status === 'ready' && !isWaiting) void loadMore(scope)
        }}
        refreshControl={<PullToRefresh reload={refresh} />}
        maintainVisibleContentPosition={{ disabled: true }}
      />
      <NewPostsPill scope={scope} top={headerHeight} />
    </View>
  )
}

type NothingProps = Pick<Props, 'scope' | 'onFindPeople'> & { isWaiting: boolean }

function Nothing({ scope, isWaiting, onFindPeople }: NothingProps) {
  const t = useT()
  const { status } = useFeed((feeds) => feeds[scope])
  const { reload } = useFeed.getState()
  // Waiting is tested first, so a feed that fails before the strips settle keeps its spinner until
  // they do.
  if (isWaiting || status === 'loading') {
    return <Spinner style={{ paddingVertical: 64 }} />
  }
  if (status === 'failed') {
    return <ErrorState onRetry={() => void reload(scope)} />
  }
  const findPeople = { action: t('去发现感兴趣的人'), onPress: onFindPeople }
  return scope === 'following' ? (
    <EmptyState icon="radar" text={t('关注聪明钱地址,这里就有他们的动作')} {...findPeople} />
  ) : (
    <EmptyState
      icon="user-plus"
      title={t('暂无动态')}
      text={t('关注感兴趣的人后,他们的动态会出现在这里')}
      {...findPeople}
    />
  )
}

/** The end of the list: a spinner, a retry button, or a note that there are no more posts. */
function End({ scope }: { scope: Scope }) {
  const t = useT()
  const { status, cursor } = useFeed((feeds) => feeds[scope])
  // With a cursor left, the retry asks for the next page; without one, it reloads the feed.
  const { reload, loadMore } = useFeed.getState()
  return (
    <View style={{ ...centred, minHeight: 64 }}>
      {status === 'failed' ? (
        <LinkButton
          label={t('加载更多失败,点此重试')}
          onPress={() => void (cursor ? loadMore(scope) : reload(scope))}
        />
      ) : cursor ? (
        <ActivityIndicator size="small" color={color.primary} />
      ) : (
        <Text style={S.hint}>{t('已全部看完')}</Text>
      )}
    </View>
  )
}
