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

/** Merges new lines into the chat. Own lines are matched by client key until they have an id. */
export function mergeMsgs(held: LiveMessage[], incoming: LiveMessage[]): LiveMessage[] {
  const lines = [...held]
  for (const line of incoming) {
    // Others can see the key, but their lines must not replace one that has an id.
    const known = lines.findIndex(
      ({ id, clientKey }) =>
        clientKey !== undefined && clientKey === line.clientKey && (id ?? line.id) === line.id,
    )
    if (known < 0) lines.push(line)
    else lines[known] = { ...lines[known], ...line }
  }
  return withoutDuplicates(lines).sort(inOrder)
}

/**
 * Replaces the chat by the newest page after a connection loss. Keeps lines that arrived during the
 * request, and own lines that are still being sent.
 */
export function refreshMsgs(held: LiveMessage[], newestPage: LiveMessage[]): LiveMessage[] {
  const newest = newestPage.at(-1)?.id ?? Number.POSITIVE_INFINITY
  const kept = held.filter(({ id }) => id === undefined || id > newest)
  return mergeMsgs(kept, newestPage)
}

/** Shows a repeated system message only once, at its last position. */
export const withoutRepeatedNotices = (lines: LiveMessage[]): LiveMessage[] => {
  const last = new Map<string, LiveMessage>()
  const keyOf = ({ userId, content }: LiveMessage) => `${userId} ${content}`
  for (const line of lines) if (line.kind === 'system') last.set(keyOf(line), line)
  return lines.filter((line) => line.kind !== 'system' || last.get(keyOf(line)) === line)
}

function withoutDuplicates(lines: LiveMessage[]): LiveMessage[] {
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
