/*
 * Joins chats, the feed and live rooms under one row of tabs. The chosen segment lives in the
 * useSegment store, and SEGMENTS maps it to a label and a body; while there is no segment, a
 * spinner stands in. With a user signed in, the chat store is started here whichever segment is
 * open, as the msg tab shows its unread count all the time.
 */
import { type ComponentType, useEffect } from 'react'
import { View } from 'react-native'
import { useSession } from '../../account/session'
import { ConversationList } from '../../chat/list/ConversationList'
import { useChat } from '../../chat/store/useChat'
import { type TranslateArgs, useT } from '../../i18n/i18n'
import { LiveTab } from '../../live/hall/LiveTab'
import { CountBadge } from '../../ui/CountBadge'
import { Spinner } from '../../ui/ScreenFrame'
import { Tabs } from '../../ui/segments'
import { S } from '../../ui/theme'
import { CommunityTab } from './CommunityTab'
import { FeedSegment } from './FeedSegment'
import { SocialTopBar } from './SocialTopBar'
import { chooseSegment, type Segment, segmentKeys, useSegment } from './useSegment'

/**
 * Defined outside Social, so it stays the same component between renders. One created during
 * render would be mounted anew each time and lose its state.
 */
const Chats = () => <ConversationList embedded emptyComponent={<CommunityTab />} />

const SEGMENTS: Record<
  Segment,
  { label: TranslateArgs; Body: ComponentType<{ onMoreLive: () => void }> }
> = {
  msg: { label: ['消息', '聊天列表'], Body: Chats },
  feed: { label: ['动态'], Body: FeedSegment },
  live: { label: ['直播'], Body: LiveTab },
}

/** Chats, the feed and live rooms in one tab. */
export function Social() {
  const t = useT()
  const userId = useSession(({ user }) => user?.id)
  const segment = useSegment((chosen) => chosen.segment)
  const unread = useChat((chat) => chat.totalUnread())
  const Body = segment && SEGMENTS[segment].Body

  useEffect(() => {
    // Chat is started only for a user. A change of user makes all four calls again, and none waits
    // for the one before.
    if (!userId) return
    const chat = useChat.getState()
    void chat.hydrate()
    void chat.initWs()
    void chat.loadConversations()
    void chat.loadFriendReqCount()
  }, [userId])

  return (
    <View style={S.screen}>
      <SocialTopBar />
      <View style={{ paddingHorizontal: 16 }}>
        <Tabs
          value={segment}
          onChange={chooseSegment}
          options={segmentKeys.map((key) => ({
            key,
            label: t(...SEGMENTS[key].label),
            mark: key === 'msg' && <CountBadge count={unread} />,
          }))}
        />
      </View>
      {Body ? <Body onMoreLive={() => chooseSegment('live')} /> : <Spinner />}
    </View>
  )
}
