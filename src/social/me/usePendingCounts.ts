import { useChat } from '../../chat/store/useChat'
import { useRp } from '../../redpacket/packets/useRp'
import { useInbox } from '../../wallet/home/useInbox'

/** Number of open requests and notifications by screen. Excludes messages, which are too frequent. */
export function usePendingCounts() {
  const friendRequests = useChat((chat) => chat.friendReqCount)
  const social = useInbox((inbox) => inbox.unreadBy.social)
  const redpackets = useRp(
    ({ balances }) => balances.filter(({ available }) => /[1-9]/.test(available)).length,
  )
  // The sum excludes red-packet balances, which can stay there for long. The home screen shows them.
  return { friendRequests, social, redpackets, behindPicture: friendRequests + social }
}
