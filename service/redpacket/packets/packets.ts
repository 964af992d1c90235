/*
 * Registers the HTTP routes for red packets and connects the modules behind them. A packet starts
 * as 'funding' when created, becomes 'active' once a matching payment is settled, and can then be
 * grabbed or ended. Handlers take the user from the session, validate input with takes(), and
 * leave the rules to the shared scope, lifecycle, sending, grabbing and claims objects. A periodic
 * round handles what no request finishes, such as unreported payments. The returned object lets
 * other code obtain the card of a packet posted in the feed.
 */
import type { FastifyRequest } from 'fastify'
import { formatUnits } from 'viem'
import type { Packets, Service } from '../../context'
import { address, flag, id, list, maybe, text } from '../../fields'
import { takes } from '../../requests'
import { runPeriodically } from '../../runPeriodically'
import { balanceOf, balances, heldUsd } from './balances'
import { claims } from './claims'
import { LIFETIMES, wish } from './draft'
import { grabbing } from './grabbing'
import { lifecycle } from './lifecycle'
import { card, claimants, describe, isBestLuck, received, senderOf, stateOf } from './packetViews'
import { payments } from './payments'
import { refuse } from './refuse'
import { scope } from './scope'
import { sending } from './sending'
import { createTables, packets as packetRows, tokenOf } from './tables'
import { packetChains, packetTokens } from './tokens'
import { vault } from './vault'

const RP = '/api/rp/v1/rp'
const ROUND_MS = 1000
const MAX_STATES = 60
const PAGE = 100

const byId = takes({ params: { id } })

/** Red packets in chats, posts and live rooms. */
export function packets(service: Service): Packets {
  const { app, db, accounts } = service
  createTables(db)
  const places = scope(service)
  const life = lifecycle(service, places)
  // life.show is passed as the activation callback: payments calls it after the transaction that
  // marks a packet active, never for a failed one. The collect it returns goes into sending, so a
  // reported payment and the periodic watch settle through the same code.
  const { collect, watch } = payments(service, life.show)
  const { create, fund } = sending(service, places, life, collect)
  const { grab, refusal, checkMayRead } = grabbing(service, places, life)
  const withdrawals = claims(service, vault(service))

  const userOf = (request: FastifyRequest) => accounts.session(request).userId

  app.get(`${RP}/config`, (request) => {
    // The result is unused; the call is here for the session lookup alone.
    userOf(request)
    return {
      enabled: true,
      send: true,
      grab: true,
      withdraw: true,
      random: true,
      scenes: { dm: true, group: true, feed: true, live: true },
      chains: packetChains,
      tokens: packetTokens.map(({ minShare, maxPacket, step, ...token }) => ({
        ...token,
        minShare: String(minShare),
        maxPacket: String(maxPacket),
      })),
      expireOptions: LIFETIMES,
    }
  })

  // Passes the whole session, not just the user ID, because the packet stores its sessionId and
  // the limit on unpaid packets is counted per session.
  app.post(`${RP}/packets`, takes({ body: wish }), (request) =>
    create(accounts.session(request), request.body),
  )

  const payment = takes({ params: { id }, body: { txHash: address } })
  // Can take several seconds, since fund polls the chain until the payment settles or its deadline
  // passes. The answer may therefore still say 'funding'; the periodic watch then settles the
  // payment later.
  app.post(`${RP}/packets/:id/fund`, payment, (request) =>
    fund(userOf(request), request.params.id, request.body.txHash),
  )

  app.post(`${RP}/packets/:id/end`, byId, (request) => {
    const userId = userOf(request)
    const { id, status } = life.own(request.params.id, userId)
    // Ending twice is harmless: an ended packet skips setStatus and is returned again. Every other
    // status, such as 'funding', is refused with 409.
    if (status !== 'active' && status !== 'ended') throw refuse('badState')
    if (status === 'active') life.setStatus(id, 'ended') // otherwise the first response was lost
    // Reads the packet again, because the row loaded above predates setStatus.
    return { packet: describe(db, life.find(id), userId) }
  })

  app.post(
    `${RP}/packets/:id/grab`,
    takes({ params: { id }, body: { autoComplete: maybe(flag) } }),
    async (request) => {
      const userId = userOf(request)
      const packet = life.find(request.params.id)
      const share = await grab(packet, userId, request.body.autoComplete === true)
      const { amount } = share
      const { symbol, decimals } = tokenOf(packet)
      // Converts base units for display: an amount of 1500000 with 6 decimals becomes "1.5". The
      // raw amount is returned beside it.
      const display = formatUnits(BigInt(amount), decimals)
      // The packet was loaded before the awaited grab, so it is fetched again to judge the best
      // share on its current state.
      return { amount, display, decimals, symbol, isBest: isBestLuck(life.find(packet.id), share) }
    },
  )

  app.get(`${RP}/packets/:id`, byId, (request) => {
    const userId = userOf(request)
    const packet = life.find(request.params.id)
    checkMayRead(packet, userId)
    return {
      packet: describe(db, packet, userId),
      sender: senderOf(service, packet),
      claims: claimants(service, packet),
    }
  })

  app.get(`${RP}/by-code/:code`, takes({ params: { code: text() } }), (request) => {
    const userId = request.headers.authorization ? userOf(request) : null
    const [packet] = packetRows(db, 'code = ?', request.params.code.toUpperCase())
    if (!packet) throw refuse('notFound')
    const sender = senderOf(service, packet)
    // Users who open the link see the packet before they sign in.
    if (!userId) return { packet: describe(db, packet, 0), sender, reason: null }
    // Must come before refusal: the scope's group check accepts a non-member only if the packet
    // has a join_group requirement and the user is already among its readers. Otherwise a first
    // visitor would be told 'notInScope' instead of being asked to join.
    places.reads(packet, userId)
    const refused = refusal(packet, userId)
    const { errKey, message, details } = refused ?? {}
    const described = describe(db, packet, userId)
    const { available, locked } = balanceOf(db, userId, tokenOf(packet))
    // Looks at the user's whole balance in this token, not at this packet's share, so an amount
    // left over from another packet also keeps it false.
    const isWithdrawn = !available && !locked
    return {
      packet: { ...described, mine: described.mine && { ...described.mine, isWithdrawn } },
      sender,
      canGrab: !refused,
      reason: refused && { errKey, message, ...details },
    }
  })

  app.post(`${RP}/packets/states`, takes({ body: { ids: list(id, MAX_STATES) } }), (request) => {
    const userId = userOf(request)
    const found = request.body.ids.flatMap((id) => packetRows(db, 'id = ?', id))
    // IDs that are unknown or not visible to the user are left out without an error, so the answer
    // can be shorter than the request.
    const shown = found.filter((packet) => places.isShownTo(packet, userId))
    // Registers the user as a reader, which adds them to the users notified when a feed or live
    // packet changes.
    for (const packet of shown) places.reads(packet, userId)
    return { states: shown.map((packet) => stateOf(db, packet, userId)) }
  })

  app.get(`${RP}/me/balances`, (request) => balances(db, userOf(request)))

  app.get(`${RP}/me/sent`, (request) => {
    const userId = userOf(request)
    // Excludes packets that were never paid, which cancelled payments leave behind.
    const isPaid = `(txHash is not null or status not in ('funding', 'failed'))`
    // A failed packet stays in the list if a hash was reported for it, while one without a hash is
    // hidden. An active packet appears even without a hash, since a payment can be matched
    // unreported.
    const sent = packetRows(db, `senderId = ? and ${isPaid}`, userId).slice(0, PAGE)
    return { items: sent.map((packet) => describe(db, packet, userId)) }
  })

  app.get(`${RP}/me/received`, (request) => ({ items: received(service, userOf(request), PAGE) }))

  app.get(`${RP}/me/addresses`, takes({ query: { tokenId: maybe(id) } }), (request) =>
    withdrawals.receivers(userOf(request), request.query.tokenId),
  )

  const withdrawal = { tokenId: id, address }
  app.get(`${RP}/claims/preflight`, takes({ query: withdrawal }), (request) =>
    withdrawals.preflight(userOf(request), request.query.tokenId, request.query.address),
  )

  app.post(`${RP}/claims`, takes({ body: withdrawal }), (request) =>
    withdrawals.start(userOf(request), request.body.tokenId, request.body.address),
  )

  app.get(`${RP}/claims/:id`, byId, (request) =>
    withdrawals.read(userOf(request), request.params.id),
  )

  app.post(`${RP}/claims/:id/tx`, payment, (request) =>
    withdrawals.sent(userOf(request), request.params.id, request.body.txHash),
  )

  service.money.add('packets', (userId) => heldUsd(db, userId))

  // After a voluntary sign-out, no unreported payment is pending.
  accounts.onLogout(
    (sessionId) => db.run`update packets set sessionId = 0 where sessionId = ${sessionId}`,
  )
  // Packet rows survive the account, but lose their greeting. Unpaid ones become 'failed', so a
  // late payment can't activate them: settling only considers packets that are still 'funding'.
  accounts.onDelete((userId) => {
    for (const { id, status } of packetRows(db, 'senderId = ?', userId)) {
      db.run`update packets set blessing = '' where id = ${id}`
      if (status === 'active') life.setStatus(id, 'ended')
      if (status === 'funding') life.setStatus(id, 'failed')
    }
    db.run`delete from packet_claims where userId = ${userId}`
  })

  // The steps run in sequence, so an error in one skips the rest until a later round.
  async function round() {
    life.age()
    watch()
    await withdrawals.watch()
  }

  runPeriodically(service, ROUND_MS, round, 'Could not process red packets, retrying:')

  return {
    card(packetId) {
      // Gives null for a packet that has ended, is unpaid or belongs to another scene, so callers
      // must handle a missing card.
      const [packet] = packetRows(db, `id = ? and scene = 'feed' and status = 'active'`, packetId)
      return packet ? card(packet) : null
    },
  }
}
