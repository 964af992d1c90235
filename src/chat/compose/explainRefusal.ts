/*
 * Tells the user why a message was refused and, where possible, offers a way to solve it. A
 * blocked peer comes first, with an offer to unblock; then a missing friendship, with an offer to
 * send a request. Any other refusal just shows its reason.
 */
import { Im } from '../../api/im'
import { translated as t } from '../../i18n/i18n'
import { askToConfirm, showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { showToast } from '../actions/alerts'
import type { Sent } from '../store/chatState'
import { useChat } from '../store/useChat'
import type { RoomFacts } from './roomFacts'

/** Shows why a message was refused, and offers a solution. */
export async function explainRefusal(
  { convId, peer }: Pick<RoomFacts, 'convId' | 'peer'>,
  sent: Sent,
) {
  const { activeConvId, blockedIds, unblockUser } = useChat.getState()
  // In another chat the alert would be misleading.
  if (typeof sent === 'string' || (activeConvId !== null && activeConvId !== convId)) return
  const peerUserId = peer?.userId
  if (peerUserId && blockedIds.includes(peerUserId)) {
    const wantsUnblock = await askToConfirm(
      t('你已拉黑对方'),
      t('取消拉黑后才能互发消息。'),
      t('取消拉黑'),
    )
    return void (wantsUnblock && unblockUser(peerUserId))
  }
  // A friend request needs a known peer, so without one the reason is shown as text.
  if (!sent.friendsOnly || !peerUserId) return void showMessage('无法发送', sent.refused)
  const message = t('你们还不是好友,发送一条好友申请,对方通过后即可畅聊。')
  if (!(await askToConfirm(t('需要添加好友'), message, t('添加好友')))) return
  // Both outcomes are handled here, so a failed request leads to a message and not to a rejected
  // promise.
  await Im.friendRequest({ peerUserId }).then(
    () => showToast('已发送好友申请'),
    (error) => void showMessage('发送失败', humanError(error)),
  )
}
