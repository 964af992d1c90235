import { personName } from '../../groups/personName'
import type { Conversation } from '../../store/records'

/** What a chat is called: a name, or a source text for one that has none. */
export function chatName({ type, title, remark, peer }: Conversation): string {
  if (type === 'group') return title || '群聊'
  return remark || peer?.displayName || title || personName(peer ?? {}) || '用户'
}
