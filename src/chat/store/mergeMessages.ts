import type { ChatMessage } from './records'

/**
 * Merges received messages into the current ones, in the order of the conversation. A local copy
 * and the service's message have the same client id and become one.
 */
export function merge(
  current: readonly ChatMessage[],
  incoming: readonly ChatMessage[],
): ChatMessage[] {
  const byClientId = new Map<string, ChatMessage>()
  const bySeq = new Map<number, ChatMessage>()
  const withoutKey: ChatMessage[] = []
  for (const message of [...current, ...incoming]) {
    const { clientMsgId, seq } = message
    const existing = clientMsgId ? byClientId.get(clientMsgId) : undefined
    if (clientMsgId && (!existing || isSame(existing, message))) {
      byClientId.set(clientMsgId, existing ? update(existing, message) : message)
    } else if (seq !== undefined) {
      const earlier = bySeq.get(seq)
      bySeq.set(seq, earlier ? update(earlier, message) : message)
    } else {
      withoutKey.push(message)
    }
  }

  const sent = [...byClientId.values()]
  const sentSeqs = new Set(sent.map((message) => message.seq))
  const received = [...bySeq.values()].filter((message) => !sentSeqs.has(message.seq))
  return [...[...sent, ...received].sort(compareMessages), ...withoutKey]
}

/** Another user could reuse a client id, which must not replace the first message. */
const isSame = (existing: ChatMessage, message: ChatMessage) =>
  existing.seq === undefined || message.seq === undefined || existing.seq === message.seq

function update(existing: ChatMessage, message: ChatMessage): ChatMessage {
  const renewed = { ...existing, ...message }
  // The message had arrived, and only the response was lost.
  if (renewed.failed && message.seq !== undefined) {
    renewed.failed = false
    delete renewed.failReason
  }
  // A late response must not restore a recalled or reported message.
  if (existing.type === 'recall') return { ...renewed, type: 'recall', body: null }
  return existing.moderated ? { ...renewed, moderated: true, body: null } : renewed
}

/** Unsent messages come last. */
function compareMessages(a: ChatMessage, b: ChatMessage): number {
  if (a.seq !== undefined && b.seq !== undefined) return a.seq - b.seq
  if (a.seq !== undefined) return -1
  if (b.seq !== undefined) return 1
  return a.createdAt < b.createdAt ? -1 : Number(a.createdAt > b.createdAt)
}

/** The part of the conversation that a page covers completely. */
type PageRange = { from: number; before?: number }

/**
 * Removes messages that the service has deleted: they were in the store at the time of the request,
 * and the page lacks them. Messages that have arrived since then stay.
 */
export function withoutDeleted(
  current: readonly ChatMessage[],
  atRequest: readonly ChatMessage[],
  page: readonly ChatMessage[],
  { from, before = Number.POSITIVE_INFINITY }: PageRange,
): ChatMessage[] {
  const seqs = (messages: readonly ChatMessage[]) => new Set(messages.map(({ seq }) => seq))
  const [knownSeqs, pageSeqs] = [seqs(atRequest), seqs(page)]
  const isDeleted = ({ seq }: ChatMessage) =>
    seq !== undefined && seq >= from && seq < before && knownSeqs.has(seq) && !pageSeqs.has(seq)
  return current.filter((message) => !isDeleted(message))
}

/**
 * Merges the newest page. Older messages stay only if there is no gap before the page; the others are
 * loaded again when the user scrolls to them.
 */
export function mergeNewest(
  current: readonly ChatMessage[],
  page: readonly ChatMessage[],
): ChatMessage[] {
  let first = page[0]?.seq
  if (first !== undefined) {
    const seqs = new Set(current.map((message) => message.seq))
    while (seqs.has(first - 1)) first--
  }
  const from = first ?? 0
  return merge(
    current.filter((message) => message.seq === undefined || message.seq >= from),
    page,
  )
}

/** Returns the position of the first sent message. */
export function firstSeq(messages: readonly ChatMessage[] = []): number | undefined {
  return messages.find((message) => message.seq !== undefined)?.seq
}

export function lastSeq(messages: readonly ChatMessage[] = []): number {
  return messages.findLast((message) => message.seq !== undefined)?.seq ?? 0
}
