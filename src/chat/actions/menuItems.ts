import type { RoomFacts } from '../compose/roomFacts'
import { bodyFields } from '../store/bodyFields'
import type { ChatMessage } from '../store/records'

export type MenuItem =
  'copy' | 'save' | 'quote' | 'forward' | 'select' | 'recall' | 'remove' | 'report'

const RECALL_MS = 120_000

/** Users can recall their own messages for two minutes. */
export function canRecall(message: ChatMessage, myId: number, now: number) {
  // The clocks of the service and this device may differ.
  const { id, senderId, createdAt, acceptedAt = Date.parse(createdAt) } = message
  return id !== undefined && senderId === myId && now - acceptedAt < RECALL_MS
}

/** Red packets are created by the service, and unsent files are only on this device. */
export function canForward({ type, id }: ChatMessage) {
  if (type === 'image' || type === 'voice' || type === 'video' || type === 'file') {
    return id !== undefined
  }
  return type !== 'redpacket' && type !== 'system' && type !== 'recall'
}

/** Returns the menu items for a message, in order. */
export function menuItems(
  message: ChatMessage,
  { group, myId, myRole }: Pick<RoomFacts, 'group' | 'myId' | 'myRole'>,
  now: number,
): MenuItem[] {
  const { type, id } = message
  const isMine = message.senderId === myId
  const offered: [MenuItem, boolean][] = [
    ['copy', type === 'text' || type === 'token'],
    ['save', (type === 'image' || type === 'video') && !!bodyFields<'image'>(message).url],
    ['quote', true],
    ['forward', canForward(message)],
    ['select', true],
    ['recall', canRecall(message, myId, now)],
    ['remove', isMine ? id === undefined : group && myRole !== 'member' && id !== undefined],
    ['report', !isMine],
  ]
  return offered.filter(([, shown]) => shown).map(([item]) => item)
}
