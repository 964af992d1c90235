import { useChat } from '../../chat/store/useChat'
import { useRp } from '../../redpacket/packets/useRp'
import { useInbox } from '../../wallet/home/useInbox'

/** What other people have for the user, by the place where it is found. */
export function useWaiting() {
  const messages = useChat((chat) => chat.totalUnread())
  const friendRequests = useChat((chat) => chat.friendReqCount)
  const social = useInbox((inbox) => inbox.unreadBy.social)
  const redpackets = useRp(
    ({ balances }) => balances.filter(({ available }) => /[1-9]/.test(available)).length,
  )
  const behindPicture = friendRequests + social + redpackets
  return { friendRequests, social, redpackets, behindPicture, total: messages + behindPicture }
}
