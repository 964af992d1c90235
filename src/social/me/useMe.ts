import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { Social, type SocialProfile } from '../../api/social'
import { useChat } from '../../chat/store/useChat'
import { useRp } from '../../redpacket/packets/useRp'
import { useInbox } from '../../wallet/home/useInbox'
import { useWaiting } from './useWaiting'

/** What the screen tells about the user, read again whenever it comes into view. */
export function useMe() {
  const [profile, setProfile] = useState<SocialProfile | null>(null)
  const [loading, setLoading] = useState(true)
  const unread = useWaiting()
  const loadRedpackets = useRp((rp) => rp.loadBalances)
  const refreshInbox = useInbox((inbox) => inbox.refresh)

  useFocusEffect(
    useCallback(() => {
      const keepLast = () => {} // whatever does not answer stays as it was last known
      Social.profile()
        .then((answer) => answer.profile && setProfile(answer.profile), keepLast)
        .finally(() => setLoading(false))
      void useChat.getState().loadFriendReqCount()
      void loadRedpackets()
      void refreshInbox()
    }, [loadRedpackets, refreshInbox]),
  )

  return { profile, loading, setProfile, unread }
}
