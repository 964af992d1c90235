import { useEffect } from 'react'
import { View } from 'react-native'
import { useSession } from '../../account/session'
import { useChat } from '../../chat/store/useChat'
import { Spinner } from '../../ui/ScreenFrame'
import { S } from '../../ui/theme'
import { SegmentRow } from './SegmentRow'
import { SocialTopBar } from './SocialTopBar'
import { SEGMENTS } from './segments'
import { chooseSegment, useSegment } from './useSegment'

/** Chats, the feed and live rooms in one tab. */
export function Social() {
  const userId = useSession(({ user }) => user?.id)
  const segment = useSegment((chosen) => chosen.segment)
  const Body = segment && SEGMENTS[segment].Body

  useEffect(() => {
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
      <SegmentRow segment={segment} onChoose={chooseSegment} />
      {Body ? <Body onMoreLive={() => chooseSegment('live')} /> : <Spinner />}
    </View>
  )
}
