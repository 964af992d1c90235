import { rememberTurn } from '../../../api/sessionTurn'
import type { SharedFile, ShareIntent } from '../../../platform/shareIntent.types'
import type { Sent } from '../../store/chatState'
import { useChat } from '../../store/useChat'
import { fileMessage, sharedText } from './sharedContent'

/** Sends the text, then the files, chat by chat. Answers how many messages did not arrive. */
export async function sendShared(intent: Partial<ShareIntent>, convIds: readonly number[]) {
  const isSameSession = rememberTurn()
  const text = sharedText(intent)
  const files = (intent.files ?? []).filter(({ path }) => path)
  let lost = 0
  for (const convId of convIds) {
    const sends = [
      ...(text ? [() => useChat.getState().send(convId, text)] : []),
      ...files.map((file) => () => sendFile(convId, file)),
    ]
    for (const send of sends) {
      if (!isSameSession()) return 0 // nobody else's account sends the rest
      if ((await send()) !== 'sent') lost += 1
    }
  }
  return lost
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
