import type { Conversation } from './records'

/** Keeps the known object if nothing has changed, so that its row doesn't render again. */
const keepIfEqual = (known: Conversation | undefined, renewed: Conversation) =>
  known && JSON.stringify(known) === JSON.stringify(renewed) ? known : renewed

/**
 * Replaces the list by the service's, except for conversations that have changed here during the
 * request, for example by a new message.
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
    else
      rest.push(mine?.lastSeq === each.lastSeq ? mine : keepIfEqual(known.get(each.convId), each))
  }
  return [...ahead, ...rest]
}
