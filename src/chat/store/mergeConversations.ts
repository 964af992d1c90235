import type { Conversation } from './records'

/** The same record as before where nothing has changed, so that nobody draws it again. */
const steady = (known: Conversation | undefined, renewed: Conversation) =>
  known && JSON.stringify(known) === JSON.stringify(renewed) ? known : renewed

/**
 * The service's list takes the place of the one shown. Only what has changed here while the answer
 * was under way (a message came, a chat was read) stays, since the answer does not know of it.
 */
export function mergeConversations(
  before: readonly Conversation[],
  now: readonly Conversation[],
  listed: readonly Conversation[],
): Conversation[] {
  const unchanged = new Set(before)
  const changed = new Map(
    now.filter((each) => !unchanged.has(each)).map((each) => [each.convId, each]),
  )
  const known = new Map(now.map((each) => [each.convId, each]))
  const ahead: Conversation[] = []
  const rest: Conversation[] = []
  for (const each of listed) {
    const mine = changed.get(each.convId)
    if (mine && mine.lastSeq > each.lastSeq) ahead.push(mine)
    else rest.push(mine?.lastSeq === each.lastSeq ? mine : steady(known.get(each.convId), each))
  }
  return [...ahead, ...rest]
}
