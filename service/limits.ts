import { DAY, HOUR, MINUTE, SECOND } from '../src/platform/durations'
import type { Service } from './context'
import { tooManyRequests } from './errors'
import { rateLimit } from './rateLimit'

/**
 * Maximum number of actions within a time, for each user or session. Limits with a pattern count requests,
 * the others are checked in the code. Important actions are counted per session, so that a stolen session
 * cannot block the owner.
 */
type Limit = [most: number, withinMs: number, requests?: RegExp, of?: 'userId' | 'sessionId']

/** The rate limits. They stop scripts, and are far above normal use. */
const LIMITS = {
  // Each change notifies all members, whose apps then reload.
  chatChanges: [200, 10 * SECOND, /^\/api\/im\//],
  liveChanges: [100, 10 * SECOND, /^\/api\/live\//],
  socialChanges: [100, MINUTE, /^\/api\/(social|radar)\/.*\/(post|signal|report|alerts)\b/],
  // Posts appear in everybody's feed.
  posts: [100, DAY, /\/(post|repost)$/],
  // A split order can trade every second, for a cent each time.
  tradesTold: [200, DAY],
  // Each of them notifies another user with the sender's name, which could be an advertisement.
  reactions: [1000, DAY, /\/(comment|like)$/],
  follows: [300, DAY, /\/follow$/],

  // One every nine seconds for a whole day.
  messages: [10_000, DAY],
  // Each message can make phones ring.
  messagesInChat: [100, MINUTE],
  typing: [10, 10 * SECOND],
  // Only spammers write to so many new people.
  strangers: [200, DAY],
  // Each group can send its card once to everybody who accepts messages.
  groups: [20, DAY],
  // Each of them notifies all members.
  entries: [100, DAY],
  retentions: [10, MINUTE, /\/retention$/],
  // Many apps reload their chats afterwards.
  newProfiles: [10, HOUR],
  // Each report stores a copy of the message or picture.
  chatReports: [200, DAY, /\/im\/report$/],
  roomReports: [20, 10 * MINUTE, /\/rooms\/:code\/report$/],

  // Each room is announced in its group.
  rooms: [50, DAY, /\/live\/rooms$|\/schedules\/:id\/start$/],
  roomsInGroups: [50, DAY],
  // Each message notifies all listeners and pushes others off the screen.
  lines: [20, 10 * SECOND, /\/rooms\/:code\/(messages|hand)$/],
  // Each of them posts a message in the room or asks a user a question.
  seats: [10, MINUTE],
  // Allows double taps.
  playerCommands: [12, 3 * SECOND, /\/player\/:slot$/],
  // Passwords of rooms are short, so guessing must be slow.
  passes: [10, 10 * MINUTE],

  // Each one blocks the service for a tenth of a second.
  newKeys: [10, MINUTE, /\/threshold\/create$/],
  // Wallets cannot be deleted, so an attacker could hide the owner's among many others.
  wallets: [50, DAY, /\/create\/finish$|\/wallet\/private-key$/, 'sessionId'],
  // For each user, because a stolen e-mail code can create any number of sessions. Adding keys to existing
  // wallets stays possible.
  newWallets: [100, DAY],
  // For each wallet. A bitcoin payment needs one signature for each coin that it spends.
  signatures: [1000, 10 * MINUTE],
  // Somebody who repeatedly signs out an owner's new devices could lock the owner out. More requires an
  // e-mail code.
  newDevicesEnded: [3, HOUR],
  misuseWarnings: [1, HOUR],
} satisfies Record<string, Limit>

type Kind = keyof typeof LIMITS

/** Counts requests, and answers whether one thing more of a kind is fine for somebody. */
export function limits(service: Service): IsWithinLimit {
  const entries = Object.entries<Limit>(LIMITS)
  const limiters = new Map(
    entries.map(([kind, [most, withinMs]]) => [kind, rateLimit(most, withinMs)]),
  )
  const isWithinLimit = (kind: string, who: number | string) => limiters.get(kind)?.(who) === true

  service.app.addHook('preHandler', async (request) => {
    if (request.method === 'GET') return
    const { url = '' } = request.routeOptions
    for (const [kind, [, , requests, of = 'userId']] of entries) {
      if (requests?.test(url) && !isWithinLimit(kind, service.accounts.session(request)[of])) {
        throw tooManyRequests()
      }
    }
  })

  /** A route that gets another name would else lose its limit. */
  const unused = new Map(entries.filter(([, [, , requests]]) => requests))
  service.app.addHook('onRoute', ({ url }) => {
    for (const [kind, [, , requests]] of unused) if (requests?.test(url)) unused.delete(kind)
  })
  service.app.addHook('onReady', async () => {
    if (unused.size) throw new Error(`No route matches the limits ${[...unused.keys()]}`)
  })
  return isWithinLimit
}

export type IsWithinLimit = (kind: Kind, who: number | string) => boolean
