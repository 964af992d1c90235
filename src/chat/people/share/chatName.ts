import { translated } from '../../../i18n/i18n'
import type { Conversation } from '../../store/records'
import { type Choice, personName } from '../people'

/** Returns the name of a chat, or a source text if it has none. */
export function chatName({ type, title, remark, peer }: Conversation): string {
  if (type === 'group') return title || '群聊'
  return remark || peer?.displayName || title || personName(peer ?? {}) || '用户'
}

export function chatChoice(chat: Conversation): Choice {
  const { convId, type, avatarUrl, peer = {} } = chat
  const person = type === 'group' ? undefined : peer
  return { key: String(convId), name: translated(chatName(chat)), url: avatarUrl, person }
}
