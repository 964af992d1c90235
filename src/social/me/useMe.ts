import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { Im } from '../../api/im'
import { Rp } from '../../api/redpacket'
import { Social, type SocialProfile } from '../../api/social'
import { useInbox } from '../../wallet/home/useInbox'

/** What the screen tells about the user, read again whenever it comes into view. */
export function useMe() {
  const [profile, setProfile] = useState<SocialProfile | null>(null)
  const [loading, setLoading] = useState(true)
  const [friendRequests, setFriendRequests] = useState(0)
  const [redpackets, setRedpackets] = useState(0)
  const social = useInbox((inbox) => inbox.unreadBy.social)
  const refreshInbox = useInbox((inbox) => inbox.refresh)

  useFocusEffect(
    useCallback(() => {
      const keepLast = () => {} // whatever does not answer stays as it was last known
      Social.profile()
        .then((answer) => answer.profile && setProfile(answer.profile), keepLast)
        .finally(() => setLoading(false))
      Im.friendRequestCount().then(({ count = 0 }) => setFriendRequests(count), keepLast)
      Rp.balances().then(({ items = [] }) => {
        setRedpackets(items.filter(({ available }) => /[1-9]/.test(available)).length)
      }, keepLast)
      void refreshInbox()
    }, [refreshInbox]),
  )

  return { profile, loading, setProfile, unread: { friendRequests, social, redpackets } }
}
