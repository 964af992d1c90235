/*
 * Turns two fields of the chat store, a missing friendship and a general notice, into dialogs.
 * Each effect clears its field before it shows anything, so a refusal appears once even if several
 * mounted rooms use this hook.
 */
import { useEffect } from 'react'
import { Im } from '../../api/im'
import { useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { humanError } from '../../ui/humanError'
import { mention, say } from '../actions/say'
import { useChat } from '../store/useChat'
import type { RoomFacts } from './roomFacts'

/** Says why the service refused a message, and offers what helps. */
export function useRefusals({ convId, peer }: RoomFacts) {
  const t = useT()
  const gated = useChat((state) => state.friendGateConv === convId)
  const notice = useChat((state) => state.sendNotice)

  useEffect(() => {
    // Another room may lie beneath this one: whoever comes first shows it.
    if (!gated || useChat.getState().friendGateConv !== convId) return
    // Cleared before the peer is checked, so without a known peer the request is dropped rather
    // than kept for later.
    useChat.setState({ friendGateConv: null })
    if (!peer?.userId) return
    Alert.alert(t('需要添加好友'), t('你们还不是好友,发送一条好友申请,对方通过后即可畅聊。'), [
      { text: t('取消'), style: 'cancel' },
      { text: t('添加好友'), onPress: () => void askForFriendship(peer.userId) },
    ])
  }, [gated, convId, peer?.userId, t])

  useEffect(() => {
    // `notice` dates from the last render; another room may have taken it from the store since.
    if (!notice || useChat.getState().sendNotice !== notice) return
    useChat.setState({ sendNotice: null })
    say('无法发送', notice)
  }, [notice])
}

async function askForFriendship(peerUserId: number) {
  try {
    await Im.friendRequest({ peerUserId })
    mention('已发送好友申请')
  } catch (error) {
    say('发送失败', humanError(error))
  }
}
