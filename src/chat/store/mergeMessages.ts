import type { ChatMessage } from './records'

/**
 * Joins what is held with what arrived, in the order of the conversation. The copy made when
 * sending and the service's message are one: they carry the same client id.
 */
export function merge(
  held: readonly ChatMessage[],
  incoming: readonly ChatMessage[],
): ChatMessage[] {
  const byClientId = new Map<string, ChatMessage>()
  const bySeq = new Map<number, ChatMessage>()
  const keyless: ChatMessage[] = []
  for (const message of [...held, ...incoming]) {
    const { clientMsgId, seq } = message
    const known = clientMsgId ? byClientId.get(clientMsgId) : undefined
    if (clientMsgId && (!known || isSame(known, message))) {
      byClientId.set(clientMsgId, known ? renew(known, message) : message)
    } else if (seq !== undefined) {
      const earlier = bySeq.get(seq)
      bySeq.set(seq, earlier ? renew(earlier, message) : message)
    } else {
      keyless.push(message)
    }
  }

  const sent = [...byClientId.values()]
  const taken = new Set(sent.map((message) => message.seq))
  const received = [...bySeq.values()].filter((message) => !taken.has(message.seq))
  return [...[...sent, ...received].sort(inOrder), ...keyless]
}

/** A client id that somebody else reuses does not replace the message that had it first. */
const isSame = (known: ChatMessage, message: ChatMessage) =>
  known.seq === undefined || message.seq === undefined || known.seq === message.seq

function renew(known: ChatMessage, message: ChatMessage): ChatMessage {
  const renewed = { ...known, ...message }
  // The service has it after all; only the answer had been lost.
  if (renewed.failed && message.seq !== undefined) {
    renewed.failed = false
    delete renewed.failReason
  }
  // An older answer that arrives late brings back neither what was recalled nor what was reported.
  if (known.type === 'recall') return { ...renewed, type: 'recall', body: null }
  return known.moderated ? { ...renewed, moderated: true, body: null } : renewed
}

/** What has no place yet comes last. */
function inOrder(a: ChatMessage, b: ChatMessage): number {
  if (a.seq !== undefined && b.seq !== undefined) return a.seq - b.seq
  if (a.seq !== undefined) return -1
  if (b.seq !== undefined) return 1
  return a.createdAt < b.createdAt ? -1 : Number(a.createdAt > b.createdAt)
}

/** Where a page lies: it is all that the service has from one place on and before another. */
type Stretch = { from: number; before?: number }

/**
 * Drops what the service has no more: it was held when the page was asked for, and the page lacks it.
 * What has arrived since stays, for the page may not know it yet.
 */
export function withoutDeleted(
  held: readonly ChatMessage[],
  asked: readonly ChatMessage[],
  page: readonly ChatMessage[],
  { from, before = Number.POSITIVE_INFINITY }: Stretch,
): ChatMessage[] {
  const seqs = (messages: readonly ChatMessage[]) => new Set(messages.map(({ seq }) => seq))
  const [known, there] = [seqs(asked), seqs(page)]
  const isGone = ({ seq }: ChatMessage) =>
    seq !== undefined && seq >= from && seq < before && known.has(seq) && !there.has(seq)
  return held.filter((message) => !isGone(message))
}

/**
 * Joins the newest page. Older messages stay only as far as they lead up to the page without a
 * gap; the others come back when the user scrolls to them.
 */
export function mergeNewest(
  held: readonly ChatMessage[],
  page: readonly ChatMessage[],
): ChatMessage[] {
  let first = page[0]?.seq
  if (first !== undefined) {
    const seqs = new Set(held.map((message) => message.seq))
    while (seqs.has(first - 1)) first--
  }
  const from = first ?? 0
  return merge(
    held.filter((message) => message.seq === undefined || message.seq >= from),
    page,
  )
}

/** The lowest place held; undefined when there is none. */
export function firstSeq(messages: readonly ChatMessage[] = []): number | undefined {
  return messages.find((message) => message.seq !== undefined)?.seq
}

export function lastSeq(messages: readonly ChatMessage[] = []): number {
  return messages.findLast((message) => message.seq !== undefined)?.seq ?? 0
}
