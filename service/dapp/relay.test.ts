/*
 * Drives the relay without a network: event emitters stand in for sockets, and each test creates
 * its own relay. A request is emitted as a message event, which runs its listeners at once, so the
 * answers can be read on the next line.
 */
import { EventEmitter } from 'node:events'
import type { IncomingMessage } from 'node:http'
import { expect, test } from 'vitest'
import type { WebSocket } from 'ws'
import { createRelay } from './relay'

/**
 * With an empty name, the relay takes the socket itself as the client, so unnamed connections
 * count as different clients.
 */
function connect({ accept }: ReturnType<typeof createRelay>, name = '') {
  const received: { method?: string; params: { data: { message: string } } }[] = []
  const events = new EventEmitter()
  const socket = Object.assign(events, {
    isOpen: true,
    send: (text: string) => void received.push(JSON.parse(text)),
    close() {
      socket.isOpen = false
      events.emit('close')
    },
  })
  const claims = Buffer.from(JSON.stringify({ iss: name })).toString('base64url')
  accept(socket as unknown as WebSocket, { url: `/?auth=x.${claims}.x` } as IncomingMessage)
  return {
    socket,
    ask: (method: string, params: object) =>
      socket.emit('message', JSON.stringify({ id: 1, method, params })),
    // Answers to requests have no method, which leaves the deliveries. The first letter is enough
    // to tell the messages apart.
    messages: () =>
      received.filter(({ method }) => method).map(({ params }) => params.data.message[0]),
  }
}

test('messages wait for a later subscriber, up to a limit per client', () => {
  const relay = createRelay()
  const [site, wallet, greedy] = [connect(relay), connect(relay), connect(relay)]
  const publish = (message: string) => site.ask('irn_publish', { topic: 'a', message })
  publish('1')
  // The limit is 32 MiB. The seventh letter makes 35 MiB, so "1" and "a" go, and the eighth
  // removes "b".
  for (const letter of 'abcdefgh') publish(letter.repeat(5 * 1024 * 1024))
  wallet.ask('irn_subscribe', { topic: 'a' })
  expect(wallet.messages().join('')).toBe('cdefgh')

  // The topic after the first 1000 throws, which closes this socket only.
  greedy.ask('irn_batchSubscribe', {
    topics: Array.from({ length: 2000 }, (_, index) => `${index}`),
  })
  expect([greedy, wallet].map(({ socket }) => socket.isOpen)).toEqual([false, true])
})

test("a client that reconnects doesn't receive its own messages", () => {
  const relay = createRelay()
  connect(relay, 'wallet').ask('irn_publish', { topic: 'a', message: '1' })
  const again = connect(relay, 'wallet')
  again.ask('irn_subscribe', { topic: 'a' })
  expect(again.messages()).toEqual([])
  const site = connect(relay, 'site')
  site.ask('irn_subscribe', { topic: 'a' })
  expect(site.messages()).toEqual(['1'])
})
