import { rememberTurn } from '../../api/sessionTurn'
import type { ChatMessage } from '../store/records'
import { useChat } from '../store/useChat'
import type { ForwardTarget } from './forwardTargets'

/** Sends every message to every target, one after the other. Answers how many did not arrive. */
export async function forward(messages: readonly ChatMessage[], targets: readonly ForwardTarget[]) {
  const isSameSession = rememberTurn()
  let lost = 0
  for (const target of targets) {
    const convId =
      'convId' in target
        ? target.convId
        : await useChat.getState().startChat({ userId: target.userId })
    for (const message of messages) {
      if (!isSameSession()) return 0 // nobody else's account sends the rest
      const { forwardMessage } = useChat.getState()
      if (!convId || !(await arrives(convId, () => forwardMessage(convId, message)))) lost += 1
    }
  }
  return lost
}

/** The store reports no failure, but only a message that was accepted gets a number. */
export async function arrives(convId: number, send: () => Promise<void>): Promise<boolean> {
  const accepted = () => {
    const { msgs, myId } = useChat.getState()
    const own = msgs[convId]?.filter(({ senderId, seq }) => senderId === myId && seq !== undefined)
    return own?.at(-1)?.seq ?? 0
  }
  const before = accepted()
  await send()
  return accepted() > before
}
