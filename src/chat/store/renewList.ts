import type { Conversation } from './records'

/**
 * The service's list takes the place of the one shown. Only what has changed here while the answer
 * was under way (a message came, a chat was read) stays, since the answer does not know of it.
 */
export function renewList(
  before: readonly Conversation[],
  now: readonly Conversation[],
  listed: readonly Conversation[],
): Conversation[] {
  const unchanged = new Set(before)
  const changed = new Map(
    now.filter((each) => !unchanged.has(each)).map((each) => [each.convId, each]),
  )
  const ahead: Conversation[] = []
  const rest: Conversation[] = []
  for (const each of listed) {
    const mine = changed.get(each.convId)
    if (mine && mine.lastSeq > each.lastSeq) ahead.push(mine)
    else rest.push(mine?.lastSeq === each.lastSeq ? mine : each)
  }
  return [...ahead, ...rest]
}
