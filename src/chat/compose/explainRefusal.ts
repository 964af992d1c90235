import { Im } from '../../api/im'
import { Alert } from '../../platform/alert'
import { humanError } from '../../ui/humanError'
import { inWords, mention, say } from '../actions/say'
import type { Sent } from '../store/chatState'
import { useChat } from '../store/useChat'
import type { RoomFacts } from './roomFacts'

/** Says why the service refused a message, and offers what helps. */
export function explainRefusal({ convId, peer }: Pick<RoomFacts, 'convId' | 'peer'>, sent: Sent) {
  const { activeConvId } = useChat.getState()
  // In another room it would seem to be about that one.
  if (typeof sent === 'string' || (activeConvId !== null && activeConvId !== convId)) return
  const peerUserId = peer?.userId
  if (peerUserId && useChat.getState().blockedIds.includes(peerUserId)) {
    return Alert.alert(inWords('你已拉黑对方'), inWords('取消拉黑后才能互发消息。'), [
      { text: inWords('取消'), style: 'cancel' },
      { text: inWords('取消拉黑'), onPress: () => void useChat.getState().unblockUser(peerUserId) },
    ])
  }
  if (!sent.friendsOnly || !peerUserId) return say('无法发送', sent.refused)
  Alert.alert(
    inWords('需要添加好友'),
    inWords('你们还不是好友,发送一条好友申请,对方通过后即可畅聊。'),
    [
      { text: inWords('取消'), style: 'cancel' },
      { text: inWords('添加好友'), onPress: () => void askForFriendship(peerUserId) },
    ],
  )
}

async function askForFriendship(peerUserId: number) {
  try {
    await Im.friendRequest({ peerUserId })
    mention('已发送好友申请')
  } catch (error) {
    say('发送失败', humanError(error))
  }
}
