import { Im } from '../../api/im'
import { translated } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { showMessage } from '../../ui/dialogs'
import type { ChatMessage } from '../store/records'
import { useChat } from '../store/useChat'
import { showToast } from './alerts'

export const REASONS = [
  ['垃圾广告', 'spam'],
  ['骚扰辱骂', 'harassment'],
  ['诈骗', 'scam'],
] as const

export type Reason = Parameters<typeof Im.report>[0]['reason']

/** Recalls messages, and shows an alert if one could not be recalled. */
export async function recallMessages(messages: readonly ChatMessage[]) {
  const done = await Promise.all(
    messages.map(({ convId, id }) => !id || useChat.getState().recall(convId, id)),
  )
  if (done.includes(false)) void showMessage('操作失败,请稍后重试')
}

/** Asks for the reason, reports the message and hides it on this device. */
export function reportMessage(message: ChatMessage) {
  const buttons = REASONS.map(([text, reason]) => ({
    text: translated(text),
    onPress: () => void send(message, reason),
  }))
  Alert.alert(
    translated('举报消息'),
    translated('选择举报原因'),
    [...buttons, { text: translated('取消'), style: 'cancel' }],
    // Android shows at most three buttons; a tap outside cancels.
    { cancelable: true },
  )
}

async function send(message: ChatMessage, reason: Reason) {
  const { convId, id, senderId, clientMsgId } = message
  try {
    await Im.report({ convId, messageId: id, targetUserId: senderId, reason })
  } catch {
    return // the message stays visible
  }
  useChat.getState().hideLocal(convId, id, clientMsgId)
  showToast('感谢反馈,我们会尽快处理')
}
