import { useEffect } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { useSession } from '../../account/session'
import { useChat } from '../../chat/store/useChat'
import { useWaiting } from './useWaiting'

/** Marks the way to the other people while something of theirs waits, and listens for it. */
export function WaitingDot({ style }: { style: StyleProp<ViewStyle> }) {
  const userId = useSession(({ user }) => user?.id)
  const messages = useChat((chat) => chat.totalUnread())
  const { behindPicture } = useWaiting()

  useEffect(() => {
    if (!userId) return
    const chat = useChat.getState()
    void chat.hydrate()
    void chat.initWs()
  }, [userId])

  return messages + behindPicture > 0 && <View style={style} testID="social-dot" />
}
