/*
 * Keeps the friend status between the signed-in user and the profile's user, and offers two
 * actions: sending a friend request and opening a chat. The status is read when the profile opens
 * and again whenever the last message number of their conversation changes; a sent request sets it
 * directly from the response. Both actions go through the same run of useBusy. They meet where a
 * chat can't be started: the dialog shown then offers to send a friend request instead.
 */
import { useEffect, useState } from 'react'
import { requireLogin } from '../../account/requireLogin'
import { useSession } from '../../account/session'
import { Im } from '../../api/im'
import type { SocialProfile } from '../../api/social'
import { useChat } from '../../chat/store/useChat'
import { useT } from '../../i18n/i18n'
import { useStack } from '../../navigation/useStack'
import { askToConfirm } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { toast } from '../../ui/toast'
import { useBusy } from '../../ui/useBusy'
import { nameOf } from '../kit/nameOf'

/** Friend requests and messages to the user whose profile is open. */
export function useFriendship(profile: SocialProfile, sourceConvId?: number) {
  const t = useT()
  const navigation = useStack()
  const myId = useSession(({ user }) => user?.id)
  const [status, setStatus] = useState<string>()
  const { busy, run } = useBusy()
  const { userId, handle } = profile
  /** The service posts a message to the chat after both requests and acceptances. */
  const lastLine = useChat(
    ({ conversations }) => conversations.find(({ peer }) => peer?.userId === userId)?.lastSeq,
  )

  // The effect never reads lastLine, but needs it as a dependency: a new message in the chat can
  // mean an accepted request, so the status is fetched again.
  useEffect(() => {
    if (!myId) return
    let isMounted = true
    Im.friendStatus(userId).then(
      (response) => isMounted && setStatus(response.status),
      () => {}, // the friend request already notifies the other user
    )
    // Drops an answer that arrives after the user has changed, so that a slow reply for one
    // profile can't overwrite the status of the next.
    return () => {
      isMounted = false
    }
  }, [myId, userId, lastLine])

  async function sendFriendRequest() {
    if (!requireLogin()) return
    // The conversation is sent only if its id is positive. A missing id becomes NaN, the
    // comparison is false, and spreading false adds no field.
    const { friended, already } = await Im.friendRequest({
      peerUserId: userId,
      ...(Number(sourceConvId) > 0 && { sourceConvId }),
    })
    // Either flag means that the friendship exists. With only already set, the status is 'friend'
    // and the toast says so; with neither, the request is pending.
    setStatus(friended || already ? 'friend' : 'pending_out')
    toast(t(friended ? '已成为好友' : already ? '你们已是好友' : '好友请求已发送'))
  }
  const addFriend = () => run(sendFriendRequest, '添加失败')

  async function startChat() {
    if (!requireLogin()) return
    const convId = await useChat.getState().startChat({ userId, handle })
    // The user has left the profile meanwhile.
    if (!navigation.isFocused()) return
    if (convId) return navigation.navigate('ChatRoom', { convId, title: nameOf(profile) })
    // Read from the store after the await, because a value taken at render would predate this
    // attempt.
    const { lastStartError } = useChat.getState()
    const reason = lastStartError ? humanError(lastStartError) : t('对方仅接收好友/关注的私信')
    // The dialog isn't awaited: this run ends without the user's answer, and addFriend starts a
    // run of its own.
    void askToConfirm(t('无法私聊'), reason, t('加好友')).then((wants) => {
      if (wants) void addFriend()
    })
  }

  return { status, busy, addFriend, startChat: () => run(startChat) }
}
