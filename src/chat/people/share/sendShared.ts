import { sessionGuard } from '../../../api/sessionGuard'
import type { SharedFile, ShareIntent } from '../../../platform/shareIntent.types'
import { sendOrRestoreDraft } from '../../compose/sendText'
import type { Sent } from '../../store/chatState'
import { useChat } from '../../store/useChat'
import { fileMessage, sharedText } from './sharedContent'

/** Content that could not be sent to a chat. */
export type SendFailure = { convId: number; sent: Exclude<Sent, 'sent'> }

/**
 * Sends the text and then the files to each chat in turn. A refused text becomes the draft of the chat,
 * a failed file stays in the chat.
 */
export async function sendShared(
  intent: Partial<ShareIntent>,
  convIds: readonly number[],
): Promise<SendFailure[]> {
  const isSameSession = sessionGuard()
  const text = sharedText(intent)
  const files = (intent.files ?? []).filter(({ path }) => path)
  const failures: SendFailure[] = []
  for (const convId of convIds) {
    const sends = [
      ...(text ? [() => sendOrRestoreDraft(convId, text)] : []),
      ...files.map((file) => () => sendFile(convId, file)),
    ]
    for (const send of sends) {
      const sent = await send()
      if (!isSameSession()) return [] // another account must not send the rest
      if (sent !== 'sent') failures.push({ convId, sent })
    }
  }
  return failures
}

function sendFile(convId: number, file: SharedFile): Promise<Sent> {
  const { sendImage, sendVideo, sendFile } = useChat.getState()
  const message = fileMessage(file)
  switch (message.type) {
    case 'image':
      return sendImage(convId, message.url, message.w, message.h)
    case 'video':
      return sendVideo(convId, message.url, message.fields)
    case 'file':
      return sendFile(convId, message.url, message.fields)
  }
}
