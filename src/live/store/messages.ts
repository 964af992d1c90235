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
export function mergeMsgs(current: LiveMessage[], incoming: LiveMessage[]): LiveMessage[] {
  const lines = [...current]
  for (const line of incoming) {
    // Others can see the key, but their lines must not replace one that has an id.
    const index = lines.findIndex(
      ({ id, clientKey }) =>
        clientKey !== undefined && clientKey === line.clientKey && (id ?? line.id) === line.id,
    )
    if (index < 0) lines.push(line)
    else lines[index] = { ...lines[index], ...line }
  }
  return withoutDuplicates(lines).sort(compareLines)
}

/**
 * Replaces the chat with the newest page after a connection loss. Keeps lines that arrived during
 * the request, and own lines that are still being sent.
 */
export function refreshMsgs(current: LiveMessage[], newestPage: LiveMessage[]): LiveMessage[] {
  const newest = newestPage.at(-1)?.id ?? Number.POSITIVE_INFINITY
  const newer = current.filter(({ id }) => id === undefined || id > newest)
  return mergeMsgs(newer, newestPage)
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

const positionOf = ({ id, failedAfter }: LiveMessage) =>
  id ?? failedAfter ?? Number.MAX_SAFE_INTEGER

function compareLines(a: LiveMessage, b: LiveMessage): number {
  if (positionOf(a) !== positionOf(b)) return positionOf(a) - positionOf(b)
  if (a.id !== undefined) return -1
  if (b.id !== undefined) return 1
  return String(a.createdAt).localeCompare(String(b.createdAt))
}
