import { DAY, HOUR, MINUTE, SECOND } from '../src/platform/durations'
import type { Service } from './context'
import { tooManyRequests } from './errors'
import { rateLimit } from './rateLimit'

/**
 * So many, within so long, of one user or session: where the owner's way to money is concerned, a stolen
 * session must not use up what is the owner's. Those that name requests count them, the others are asked
 * for where it happens.
 */
type Limit = [most: number, withinMs: number, requests?: RegExp, of?: 'userId' | 'sessionId']

/** What a script could do without end: each is far above what people do. */
const LIMITS = {
  // Others are told of each change, and their phones look what is new.
  chatChanges: [200, 10 * SECOND, /^\/api\/im\//],
  liveChanges: [100, 10 * SECOND, /^\/api\/live\//],
  socialChanges: [100, MINUTE, /^\/api\/(social|radar)\/.*\/(post|signal|report|alerts)\b/],
  // Everybody's feed has room for what others write.
  posts: [100, DAY, /\/(post|repost)$/],
  // An order in slices makes a trade a second, of a cent.
  tradesTold: [200, DAY],
  // Of each, somebody hears with the name of who did it: it could be an advertisement.
  reactions: [1000, DAY, /\/(comment|like)$/],
  follows: [300, DAY, /\/follow$/],

  // One every nine seconds, day and night.
  messages: [10_000, DAY],
  // Each makes the other phones ring.
  messagesInChat: [100, MINUTE],
  typing: [10, 10 * SECOND],
  // Whoever turns to more people wants the same from all of them.
  strangers: [200, DAY],
  // Each may send its card once to everybody who takes messages.
  groups: [20, DAY],
  // Everybody in a group hears of each.
  entries: [100, DAY],
  retentions: [10, MINUTE, /\/retention$/],
  // Many phones load their chats anew for it.
  newProfiles: [10, HOUR],
  // Each keeps the words, or a picture, that it is about.
  chatReports: [200, DAY, /\/im\/report$/],
  roomReports: [20, 10 * MINUTE, /\/rooms\/:code\/report$/],

  // Each is announced to everybody in its group.
  rooms: [50, DAY, /\/live\/rooms$|\/schedules\/:id\/start$/],
  roomsInGroups: [50, DAY],
  // Everybody in the room hears of each, and lines push those of others off the screen.
  lines: [20, 10 * SECOND, /\/rooms\/:code\/(messages|hand)$/],
  // Each is announced in the room's chat, or puts a question before somebody.
  seats: [10, MINUTE],
  // Two taps in a row are fine, a storm is not.
  playerCommands: [12, 3 * SECOND, /\/player\/:slot$/],
  // A pass is short: nobody may try them all.
  passes: [10, 10 * MINUTE],

  // Each costs the service a tenth of a second in which it does nothing else.
  newKeys: [10, MINUTE, /\/threshold\/create$/],
  // They stay: the owner's could be buried under others.
  wallets: [50, DAY, /\/create\/finish$|\/wallet\/private-key$/, 'sessionId'],
  // With one stolen code somebody gets any number of sessions. Keys still join the wallets that are there.
  newWallets: [100, DAY],
  // Of a wallet, for whoever has its key. Enough for a bitcoin payment of many small coins, each of which takes one.
  signatures: [1000, 10 * MINUTE],
  // An owner whose newest sign-ins all end never gets to the list of devices. More take an e-mailed code.
  newDevicesEnded: [3, HOUR],
  misuseWarnings: [1, HOUR],
} satisfies Record<string, Limit>

type Kind = keyof typeof LIMITS

/** Counts requests, and answers whether one thing more of a kind is fine for somebody. */
export function limits(service: Service): IsWithinLimit {
  const all = Object.entries<Limit>(LIMITS)
  const paces = new Map(all.map(([kind, [most, withinMs]]) => [kind, rateLimit(most, withinMs)]))
  const isInPace = (kind: string, who: number | string) => paces.get(kind)?.(who) === true

  service.app.addHook('preHandler', async (request) => {
    if (request.method === 'GET') return
    const { url = '' } = request.routeOptions
    for (const [kind, [, , requests, of = 'userId']] of all) {
      if (requests?.test(url) && !isInPace(kind, service.accounts.session(request)[of])) {
        throw tooManyRequests()
      }
    }
  })

  /** A route that gets another name would else lose its limit. */
  const idle = new Map(all.filter(([, [, , requests]]) => requests))
  service.app.addHook('onRoute', ({ url }) => {
    for (const [kind, [, , requests]] of idle) if (requests?.test(url)) idle.delete(kind)
  })
  service.app.addHook('onReady', async () => {
    if (idle.size) throw new Error(`No request is counted by the limits ${[...idle.keys()]}`)
  })
  return isInPace
}

export type IsWithinLimit = (kind: Kind, who: number | string) => boolean
