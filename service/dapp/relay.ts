/*
 * Passes messages between sockets that listen to the same topic and keeps them in memory for those
 * that come later. A frame with a method is a request, which may add a listener or publish a
 * message. Each delivery gets its own ID, and a frame without a method is the receipt for such an
 * ID, which ends the storage of the message. All state belongs to one `createRelay` call.
 */
import type { IncomingMessage } from 'node:http'
import type { WebSocket } from 'ws'
import { HOUR } from '../../src/platform/durations'

/** An encrypted message between two clients that share a topic. */
type Message = { topic: string; message: string; tag: number; publishedAt: number }

/** Returns the client's ID from its token. It stays the same for all connections of a client. */
function clientOf({ url = '' }: Pick<IncomingMessage, 'url'>): string {
  // The claims are the middle one of the parts between dots. Without a token they are empty, so
  // parsing fails and the ID is empty too.
  const [, claims = ''] = (new URL(url, 'ws://relay').searchParams.get('auth') ?? '').split('.')
  try {
    return text(JSON.parse(Buffer.from(claims, 'base64url').toString()).iss)
  } catch {
    return ''
  }
}

/** Requests of a DApp wait until the wallet connects. */
const KEPT_MS = 6 * HOUR

// Any website can connect, and all messages are kept in memory.
const MAX_KEPT = 1000
/**
 * Counts the letters of the message texts of all clients together.
 */
const MAX_LETTERS = 32 * 1024 * 1024
/**
 * Later receipts for forgotten deliveries have no effect, so those messages stay until a limit or
 * their age removes them.
 */
const MAX_DELIVERIES = 10_000
const MAX_TOPICS = 1000
const MAX_TOPIC_LENGTH = 200

/**
 * Turns missing fields and other types into an empty string, so the code below can rely on
 * strings.
 */
const text = (value: unknown) => (typeof value === 'string' ? value : '')

/** A relay for WalletConnect. It keeps each message until a subscriber has received it. */
export function createRelay() {
  const listeners = new Map<string, Set<WebSocket>>()
  // The reverse of `listeners`, so that closing a socket only visits its own topics.
  const topicsOf = new WeakMap<WebSocket, Set<string>>()
  /** Messages with their senders, so that a client that reconnects doesn't receive its own. */
  const messages = new Map<Message, unknown>()
  // The ID from the token, or the socket itself if there is none.
  const clients = new WeakMap<WebSocket, unknown>()
  // Several IDs can lead to the same message, one for each delivery.
  const delivered = new Map<number, Message>()
  let lastId = 0

  function deliver(socket: WebSocket, data: Message) {
    lastId += 1
    delivered.set(lastId, data)
    // IDs rise by one, so removing one entry keeps the limit: delivery 10,001 drops ID 1.
    delivered.delete(lastId - MAX_DELIVERIES)
    const params = { id: data.topic, data }
    socket.send(JSON.stringify({ id: lastId, jsonrpc: '2.0', method: 'irn_subscription', params }))
  }

  function listen(socket: WebSocket, topic: string) {
    const topics = topicsOf.get(socket) ?? new Set()
    topicsOf.set(socket, topics.add(topic))
    // Counts different topics, so repeating a subscription is free. The error closes the
    // connection in `accept`.
    if (topics.size > MAX_TOPICS || topic.length > MAX_TOPIC_LENGTH)
      throw new Error('Too many topics')
    const all = listeners.get(topic) ?? new Set()
    // Runs before the socket is added below, so only a new subscription gets the waiting messages,
    // oldest first.
    for (const [data, sender] of all.has(socket) ? [] : messages) {
      if (data.topic === topic && sender !== clients.get(socket)) deliver(socket, data)
    }
    listeners.set(topic, all.add(socket))
    return topic
  }

  function removeMessage(message: Message) {
    messages.delete(message)
    // Also forgets the deliveries to other subscribers, which would otherwise keep the message in
    // memory.
    for (const [id, data] of delivered) if (data === message) delivered.delete(id)
  }

  function publish(from: WebSocket, topic: string, message: string, tag: unknown) {
    const data = { topic, message, tag: Number(tag) || 0, publishedAt: Date.now() }
    const sender = clients.get(from)
    messages.set(data, sender)
    let letters = [...messages.keys()].reduce((sum, one) => sum + one.message.length, 0)
    // The map keeps the order of insertion, so the loop meets the oldest first and can stop at the
    // first message that may stay. A message above the letter limit removes even itself, but is
    // still delivered below.
    for (const old of messages.keys()) {
      const isOld = old.publishedAt < data.publishedAt - KEPT_MS
      if (!isOld && messages.size <= MAX_KEPT && letters <= MAX_LETTERS) break
      letters -= old.message.length
      removeMessage(old)
    }
    for (const socket of listeners.get(topic) ?? []) {
      if (clients.get(socket) !== sender) deliver(socket, data)
    }
  }

  function answer(socket: WebSocket, method: unknown, params: Record<string, unknown>): unknown {
    const topic = text(params.topic)
    const pairing = text(params.pairingTopic)
    const session = text(params.sessionTopic)
    switch (method) {
      case 'irn_subscribe':
        return listen(socket, topic)
      case 'irn_batchSubscribe':
        // Accepts a list as well as a single topic.
        return [params.topics].flat().map((one) => listen(socket, text(one)))
      case 'irn_publish':
        publish(socket, topic, text(params.message), params.tag)
        return true
      case 'wc_proposeSession':
        listen(socket, pairing)
        publish(socket, pairing, text(params.sessionProposal), 1100)
        return true
      case 'wc_approveSession':
        // The wallet listens to the session before it publishes there. Its own messages don't come
        // back, because `publish` skips the sender.
        listen(socket, session)
        publish(socket, pairing, text(params.sessionProposalResponse), 1101)
        publish(socket, session, text(params.sessionSettlementRequest), 1102)
        return true
      case 'irn_batchFetchMessages':
        // Nothing is left to fetch, since `listen` sends the waiting messages on subscription.
        return { messages: [], hasMore: false }
      default:
        return true
    }
  }

  function handleFrame(socket: WebSocket, frame: string) {
    // `Object` turns null and plain values into objects, so reading the fields can't throw.
    const { id, method, params } = Object(JSON.parse(frame)) as Record<string, unknown>
    if (method) {
      const result = answer(socket, method, Object(params))
      return socket.send(JSON.stringify({ id, jsonrpc: '2.0', result }))
    }
    // The first receipt removes the message for all subscribers.
    const receipt = delivered.get(Number(id))
    return receipt && removeMessage(receipt)
  }

  return {
    accept(socket: WebSocket, request: Pick<IncomingMessage, 'url'>) {
      clients.set(socket, clientOf(request) || socket)
      socket.on('message', (frame) => {
        try {
          handleFrame(socket, String(frame))
        } catch {
          socket.close() // not a relay message
        }
      })
      socket.on('close', () => {
        for (const topic of topicsOf.get(socket) ?? []) {
          const all = listeners.get(topic)
          all?.delete(socket)
          // Without this, each topic ever used would leave an empty set behind.
          if (all?.size === 0) listeners.delete(topic)
        }
      })
    },
  }
}
