/*
 * Draws the menu row that leads to the friend requests. The number comes from the chat store,
 * which other views read too, and is fetched again when the screen gains focus.
 */
import { useFocusEffect, useNavigation } from '@react-navigation/native'
import { useCallback } from 'react'
import { useT } from '../../i18n/i18n'
import { MenuRow } from '../../ui/MenuRow'
import { useChat } from '../store/useChat'

/** Opens the friend requests, and shows their number. */
export function NewFriendsRow({ subtitle }: { subtitle?: string }) {
  const t = useT()
  const { navigate } = useNavigation()
  const count = useChat((chat) => chat.friendReqCount)
  // A callback without dependencies stays the same, so the count isn't fetched after every render.
  useFocusEffect(useCallback(() => void useChat.getState().loadFriendReqCount(), []))
  return (
    <MenuRow
      icon="user-plus"
      title={t('新的朋友')}
      subtitle={subtitle}
      count={count}
      onPress={() => navigate('FriendRequests')}
    />
  )
}
