import type { Conversation } from './records'

/** Keeps the known object if nothing has changed, so that its row doesn't render again. */
const keepIfEqual = (current: Conversation | undefined, renewed: Conversation) =>
  current && JSON.stringify(current) === JSON.stringify(renewed) ? current : renewed

/**
 * Replaces the list with the service's, except for conversations that changed on this device during
 * the request, for example by a new message.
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
  const currentById = new Map(now.map((each) => [each.convId, each]))
  const newer: Conversation[] = []
  const rest: Conversation[] = []
  for (const each of listed) {
    const local = changed.get(each.convId)
    if (local && local.lastSeq > each.lastSeq) newer.push(local)
    else
      rest.push(
        local?.lastSeq === each.lastSeq ? local : keepIfEqual(currentById.get(each.convId), each),
      )
  }
  return [...newer, ...rest]
}
