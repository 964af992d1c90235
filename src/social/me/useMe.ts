/*
 * Gathers the profile, its loading state and the waiting counts for a screen, and reloads the
 * counts' stores on focus.
 */
import { useFocusEffect } from '@react-navigation/native'
import { useCallback } from 'react'
import { Social, type SocialProfile } from '../../api/social'
import { useChat } from '../../chat/store/useChat'
import { useRp } from '../../redpacket/packets/useRp'
import { answerOf, useFreshLoad } from '../../ui/useLoad'
import { useInbox } from '../../wallet/home/useInbox'
import { useWaiting } from './useWaiting'

/** What the screen tells about the user, read again whenever it comes into view. */
export function useMe() {
  const { load, change } = useFreshLoad('', Social.profile, 'own profile')
  const unread = useWaiting()
  const loadRedpackets = useRp((rp) => rp.loadBalances)
  const refreshInbox = useInbox((inbox) => inbox.refresh)

  // The memoized callback keeps its identity between renders. A new one each time would repeat the
  // three requests on every render in focus.
  useFocusEffect(
    useCallback(() => {
      void useChat.getState().loadFriendReqCount()
      void loadRedpackets()
      void refreshInbox()
    }, [loadRedpackets, refreshInbox]),
  )

  return {
    profile: answerOf(load)?.profile ?? null,
    loading: load.status === 'loading',
    // Replaces the profile inside the loaded answer and leaves its other fields alone, so an edit
    // shows without a reload.
    setProfile: (profile: SocialProfile) => change((now) => ({ ...now, profile })),
    unread,
  }
}
