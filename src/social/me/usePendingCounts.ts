import { useChat } from '../../chat/store/useChat'
import { useRp } from '../../redpacket/packets/useRp'
import { useInbox } from '../../wallet/home/useInbox'

/** What other people have for the user, by the place where it is found. Messages come far more often. */
export function usePendingCounts() {
  const friendRequests = useChat((chat) => chat.friendReqCount)
  const social = useInbox((inbox) => inbox.unreadBy.social)
  const redpackets = useRp(
    ({ balances }) => balances.filter(({ available }) => /[1-9]/.test(available)).length,
  )
  // Money may stay in packets for long; the home screen has it below the total.
  return { friendRequests, social, redpackets, behindPicture: friendRequests + social }
}
