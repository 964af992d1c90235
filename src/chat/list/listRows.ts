/*
 * Turns conversations into list rows, with headings only if at least one is pinned. Both groups
 * keep their incoming order: A, pinned B, C become 置顶, B, 全部, A, C.
 */
import type { Conversation } from '../store/records'

export type ListRow = Conversation | { heading: '置顶' | '全部' }

/** Pinned conversations come first, under a heading of their own. */
export function listRows(conversations: readonly Conversation[]): ListRow[] {
  const pinned = conversations.filter((each) => each.pinned)
  if (pinned.length === 0) return [...conversations]
  const others = conversations.filter((each) => !each.pinned)
  const rest: ListRow[] = others.length > 0 ? [{ heading: '全部' }, ...others] : []
  return [{ heading: '置顶' }, ...pinned, ...rest]
}
