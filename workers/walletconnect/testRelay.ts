/*
 * Plays the relay between a wallet and a DApp on a local WebSocket, with all state in memory.
 * Requests arrive as JSON-RPC; `answer` handles them by subscribing the socket, publishing a
 * message, or both. A published message goes to the topic's other listeners and stays in `kept`
 * until one of them acknowledges it. Somebody who subscribes later therefore still gets what
 * nobody has taken.
 */
import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { type WebSocket, WebSocketServer } from 'ws'

type Message = { topic: string; message: string; tag: number; publishedAt: number }
type Params = {
  topic: string
  topics: string[]
  message: string
  tag: number
  pairingTopic: string
  sessionTopic: string
  sessionProposal: string
  sessionProposalResponse: string
  sessionSettlementRequest: string
}

/** A relay for tests: keeps each message until somebody who listens to its topic has taken it. */
export async function testRelay() {
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  const server = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  const listeners = new Map<string, Set<WebSocket>>()
  const kept = new Set<Message>()
  // Messages by the ID under which they were sent, to find the one that a receipt means. Each
  // delivery has its own ID, even for the same message.
  const delivered = new Map<number, Message>()
  let lastId = 0

  function deliver(socket: WebSocket, data: Message) {
    lastId += 1
    delivered.set(lastId, data)
    const params = { id: data.topic, data }
    socket.send(JSON.stringify({ id: lastId, jsonrpc: '2.0', method: 'irn_subscription', params }))
  }
  function listen(socket: WebSocket, topic: string) {
    const all = listeners.get(topic) ?? new Set()
    // Only a socket's first subscription to a topic brings the kept messages. Subscribing again
    // doesn't repeat them.
    if (!all.has(socket)) for (const data of kept) if (data.topic === topic) deliver(socket, data)
    listeners.set(topic, all.add(socket))
    return topic
  }
  function publish(from: WebSocket, topic: string, message: string, tag: number) {
    const data = { topic, message, tag, publishedAt: Date.now() }
    kept.add(data)
    // The sender doesn't get its own message back, though it may listen to the topic too.
    for (const socket of listeners.get(topic) ?? []) if (socket !== from) deliver(socket, data)
  }

  function answer(socket: WebSocket, method: string, params: Params): unknown {
    const { topic, pairingTopic, sessionTopic } = params
    switch (method) {
      case 'irn_subscribe':
        return listen(socket, topic)
      case 'irn_batchSubscribe':
        return params.topics.map((one) => listen(socket, one))
      case 'irn_publish':
        publish(socket, topic, params.message, params.tag)
        return true
      case 'wc_proposeSession':
        // The proposer listens to the pairing topic from here on, so that the response to its
        // proposal reaches it.
        listen(socket, pairingTopic)
        publish(socket, pairingTopic, params.sessionProposal, 1100)
        return true
      case 'wc_approveSession':
        // The approving side subscribes to the session before it publishes, so it is there when
        // the other side responds on that topic.
        listen(socket, sessionTopic)
        publish(socket, pairingTopic, params.sessionProposalResponse, 1101)
        publish(socket, sessionTopic, params.sessionSettlementRequest, 1102)
        return true
      // There is nothing to fetch, because `listen` already sends the kept messages.
      case 'irn_batchFetchMessages':
        return { messages: [], hasMore: false }
      default:
        return true
    }
  }

  server.on('connection', (socket) => {
    socket.on('message', (text) => {
      const { id, method, params } = JSON.parse(String(text))
      // A message without a method is the response to a delivery, and so its receipt.
      if (!method) {
        const receipt = delivered.get(id)
        if (receipt) kept.delete(receipt)
        return
      }
      const result = answer(socket, method, params)
      socket.send(JSON.stringify({ id, jsonrpc: '2.0', result }))
    })
    socket.on('close', () => {
      // Only the subscriptions end. Messages without a receipt wait for the next connection.
      for (const all of listeners.values()) all.delete(socket)
    })
  })

  return {
    url: `ws://127.0.0.1:${port}`,
    close() {
      for (const socket of server.clients) socket.terminate()
      server.close()
    },
  }
}
