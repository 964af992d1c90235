/*
 * Offers the drastic actions of a direct chat. Clearing and blocking pass their `ask` texts to the
 * rows, while reporting opens a card of reasons first. Reporting and blocking share one `run`, and
 * both end without a request if there is no peer.
 */
import { useState } from 'react'
import { Im } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { useStack } from '../../../navigation/useStack'
import { showMessage } from '../../../ui/dialogs'
import { useBusy } from '../../../ui/useBusy'
import { showToast } from '../../actions/alerts'
import { REASONS, type Reason } from '../../actions/recallAndReport'
import { ChoiceCard } from '../../groups/ChoiceCard'
import { useChat } from '../../store/useChat'
import { ActionRow, ClearRow } from './chatRows'

type Props = { convId: number; peerId?: number }

/** Clears the chat history, and blocks or reports the other person. */
export function DangerZone({ convId, peerId }: Props) {
  const t = useT()
  const navigation = useStack()
  const [isReporting, setIsReporting] = useState(false)
  const { run } = useBusy()

  async function report(reason: Reason) {
    // Closes the card before the request, so it is gone even if that fails. The toast comes only
    // after a successful report, since an error leaves the function earlier.
    setIsReporting(false)
    if (!peerId) return
    await Im.report({ convId, targetUserId: peerId, reason })
    showToast('感谢反馈,我们会尽快处理')
  }

  async function block() {
    if (!peerId) return
    // The answer tells whether blocking worked: success returns to the conversation list, anything
    // else stays here with a message.
    const isDone = await useChat.getState().blockUser(peerId)
    if (isDone) navigation.popTo('ConversationList')
    else void showMessage('操作失败', '请稍后重试')
  }

  return (
    <>
      <ClearRow
        convId={convId}
        ask={['清空聊天记录', '确定清空与对方的聊天记录?此操作不可恢复。', '清空']}
      />
      <ActionRow label="投诉" onPress={() => setIsReporting(true)} />
      <ActionRow
        isRed
        label="加入黑名单"
        ask={['拉黑', '拉黑后对方将无法再给你发消息', '拉黑']}
        onPress={() => run(block)}
      />
      {isReporting && (
        <ChoiceCard
          title={t('投诉原因')}
          choices={[...REASONS, ['其他', 'other'] as const].map(([text, reason]) => ({
            label: t(text),
            // The reason is the second part of each pair, so the last choice sends 'other'.
            onPress: () => run(() => report(reason), '操作失败'),
          }))}
          onClose={() => setIsReporting(false)}
        />
      )}
    </>
  )
}
