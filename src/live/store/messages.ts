import type { LiveMessage as ServiceMessage } from '../../api/live'
import type { LiveMessage } from './records'

export function mapMessage(sent: ServiceMessage): LiveMessage {
  const { id, userId, kind, content, createdAt, clientKey } = sent
  const { senderName = null, senderAvatar = null } = sent
  return {
    ...(id == null ? {} : { id: Number(id) }),
    ...(clientKey && { clientKey }),
    userId: Number(userId),
    kind,
    content,
    createdAt,
    senderName,
    senderAvatar,
  }
}

/**
 * Puts new lines into the chat in their order. A line that this device sent is known by its client
 * key first and by the service's id as soon as either the answer or the room's socket brings it.
 */
export function mergeMsgs(held: LiveMessage[], incoming: LiveMessage[]): LiveMessage[] {
  const lines = [...held]
  for (const line of incoming) {
    // Everybody learns the keys: somebody else's line must not take the place of one that arrived.
    const known = lines.findIndex(
      ({ id, clientKey }) =>
        clientKey !== undefined && clientKey === line.clientKey && (id ?? line.id) === line.id,
    )
    if (known < 0) lines.push(line)
    else lines[known] = { ...lines[known], ...line }
  }
  return withoutTwins(lines).sort(inOrder)
}

/**
 * The chat after a time without a connection: what the service has now, what came while it answered,
 * and my lines that are still on their way.
 */
export function refreshMsgs(held: LiveMessage[], newestPage: LiveMessage[]): LiveMessage[] {
  const newest = newestPage.at(-1)?.id ?? Number.POSITIVE_INFINITY
  const kept = held.filter(({ id }) => id === undefined || id > newest)
  return mergeMsgs(kept, newestPage)
}

/** Who goes to the mic again and again is announced once, where it happened last. */
export const withoutOldNews = (lines: LiveMessage[]): LiveMessage[] => {
  const last = new Map<string, LiveMessage>()
  const keyOf = ({ userId, content }: LiveMessage) => `${userId} ${content}`
  for (const line of lines) if (line.kind === 'system') last.set(keyOf(line), line)
  return lines.filter((line) => line.kind !== 'system' || last.get(keyOf(line)) === line)
}

function withoutTwins(lines: LiveMessage[]): LiveMessage[] {
  const byId = new Map<number, LiveMessage>()
  const unsent: LiveMessage[] = []
  for (const line of lines) {
    if (line.id === undefined) unsent.push(line)
    else byId.set(line.id, { ...byId.get(line.id), ...line })
  }
  return [...byId.values(), ...unsent]
}

const placeOf = ({ id, failedAfter }: LiveMessage) => id ?? failedAfter ?? Number.MAX_SAFE_INTEGER

function inOrder(a: LiveMessage, b: LiveMessage): number {
  if (placeOf(a) !== placeOf(b)) return placeOf(a) - placeOf(b)
  if (a.id !== undefined) return -1
  if (b.id !== undefined) return 1
  return String(a.createdAt).localeCompare(String(b.createdAt))
}
