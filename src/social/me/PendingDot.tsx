/*
 * Shows a dot, styled by the caller, while unread messages and the counts behind the picture add
 * up to more than zero.
 */
import { useEffect } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { useSession } from '../../account/session'
import { useChat } from '../../chat/store/useChat'
import { usePendingCounts } from './usePendingCounts'

/** A dot for open requests of other users. Also updates their number. */
export function PendingDot({ style }: { style: StyleProp<ViewStyle> }) {
  const userId = useSession(({ user }) => user?.id)
  const messages = useChat((chat) => chat.totalUnread())
  const { behindPicture } = usePendingCounts()

  // Depends on the user id alone, so new messages do not start hydration and the socket again, but
  // a change of account does.
  useEffect(() => {
    if (!userId) return
    const chat = useChat.getState()
    void chat.hydrate()
    void chat.initWs()
  }, [userId])

  return messages + behindPicture > 0 && <View style={style} testID="social-dot" />
}
