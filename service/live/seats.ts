import type { MicState } from '../../src/api/live'
import type { Service } from '../context'
import { flag, id } from '../fields'
import { type RequestOf, takes } from '../requests'
import { type Core, SEATS } from './core'
import { inRoom, ofUser, ROOM, toRoom } from './paths'
import { refuse } from './refuse'
import type { MemberRow, RoomRow } from './tables'

const toUser = { ...toRoom, userId: id }
/** How long an offer to become the host is valid. */
const OFFER_MS = 5 * 60_000

/** The requests for seats, roles, microphones and moderation. */
export function seats({ app, db, isWithinLimit }: Service, core: Core) {
  /** By room: the last offer to become the host. */
  const offers = new Map<number, { terms: string; until: number }>()
  /** An offer is valid only while the host and the content of the room are the same. */
  const termsFor = (
    userId: number,
    { hostUserId, announcement, coverUrl, tickers, dapps, groupId }: RoomRow,
  ) => JSON.stringify([userId, hostUserId, announcement, coverUrl, tickers, dapps, groupId])

  /** Seats a listener. Only their own app switches the microphone on. */
  function sit(room: RoomRow, { userId, role }: MemberRow, micState: MicState = 'off') {
    if (role !== 'listener') return
    if (core.seated(room.id).length >= SEATS) throw refuse('full')
    if (!isWithinLimit('seats', userId)) throw refuse('tooFast')
    change(room, userId, { role: 'speaker', micState, handAt: null, seatedAt: Date.now() })
    core.announce(room.id, userId, '{name} 已上麦')
  }

  function leaveSeat(room: RoomRow, member: MemberRow) {
    if (member.role !== 'listener') change(room, member.userId, core.withoutSeat(member))
  }

  /** Changes a member and sends the seats to the room. */
  function change(room: RoomRow, userId: number, change: Partial<MemberRow>) {
    core.setMember(room.id, userId, { ...change, ...(change.micState === 'on' && { spoke: 1 }) })
    core.seatsChanged(room.id)
  }

  /** Returns the member whom a manager wants to change. The host can't be changed. */
  function subject(
    request: RequestOf<{ code: string; userId: number }>,
    may: 'managed' | 'hosted' = 'managed',
  ) {
    const { room, userId: me } = core[may](request)
    const member = core.memberOf(room.id, request.params.userId)
    if (!member?.present) throw refuse('notInRoom')
    if (member.userId === me || member.userId === room.hostUserId) throw refuse('noRight')
    return { room, member, userId: member.userId }
  }

  app.post(`${ROOM}/hand`, takes({ params: toRoom, body: { raise: flag } }), (request) => {
    const { room, member, userId } = core.inside(request)
    const { raise } = request.body
    if (raise === (member.handAt !== null)) return
    if (raise) {
      if (member.role !== 'listener' || room.micMode !== 'approval') throw refuse('noRight')
      core.setRoom(room.id, { hands: room.hands + 1 })
    }
    change(room, userId, { handAt: raise ? Date.now() : null })
    core.push(room.id, { type: 'hand_update' })
  })

  app.get(`${ROOM}/hands`, inRoom, (request) => {
    const { room } = core.managed(request)
    const raised = core.membersOf(room.id).filter(({ handAt }) => handAt !== null)
    raised.sort((a, b) => Number(a.handAt) - Number(b.handAt))
    return { hands: raised.map(core.asMember) }
  })

  app.post(`${ROOM}/hands/:userId/approve`, ofUser, (request) => {
    const { room, member } = subject(request)
    // Another manager may have accepted the hand already.
    if (!member.handAt && member.role === 'listener') throw refuse('badParam')
    sit(room, member)
  })

  app.post(`${ROOM}/hands/:userId/reject`, ofUser, (request) => {
    const { room, member, userId } = subject(request)
    if (member.handAt) change(room, userId, { handAt: null })
  })

  app.post(`${ROOM}/seats/take`, inRoom, (request) => {
    const { room, member } = core.inside(request)
    if (room.micMode !== 'free') throw refuse('noRight')
    sit(room, member, member.micState === 'muted' ? 'muted' : 'off')
  })

  app.post(`${ROOM}/seats/leave`, inRoom, (request) => {
    const { room, member } = core.inside(request)
    if (member.role === 'host') throw refuse('noRight')
    leaveSeat(room, member)
    return { seatsVersion: core.seatsVersion(room.id) }
  })

  app.post(`${ROOM}/invite/:userId`, ofUser, (request) => {
    const { room, member } = subject(request)
    sit(room, member)
  })

  app.post(`${ROOM}/seats/:userId/remove`, ofUser, (request) => {
    const { room, member } = subject(request)
    leaveSeat(room, member)
  })

  const muting = takes({ params: toUser, body: { mute: flag } })
  app.post(`${ROOM}/seats/:userId/mute`, muting, (request) => {
    const { room, member, userId } = subject(request)
    if (member.role === 'listener') throw refuse('badParam')
    const { mute } = request.body
    // After an unmute, the user switches the microphone on.
    if (mute !== (member.micState === 'muted')) {
      change(room, userId, { micState: mute ? 'muted' : 'off' })
    }
  })

  app.post(`${ROOM}/mic`, takes({ params: toRoom, body: { on: flag } }), (request) => {
    const { room, member, userId } = core.inside(request)
    if (member.role === 'listener') throw refuse('noRight')
    const isMuted = member.micState === 'muted'
    const micState = isMuted ? 'muted' : request.body.on ? 'on' : 'off'
    if (micState !== member.micState) change(room, userId, { micState })
    return { micState, seatsVersion: core.seatsVersion(room.id) }
  })

  app.post(`${ROOM}/cohost/:userId`, ofUser, (request) => {
    const { room, member, userId } = subject(request, 'hosted')
    if (member.role !== 'speaker') throw refuse('badParam')
    change(room, userId, { role: 'cohost' })
    core.announce(room.id, userId, '{name} 成为联合主持')
  })

  app.delete(`${ROOM}/cohost/:userId`, ofUser, (request) => {
    const { room } = core.hosted(request)
    const { userId } = request.params
    const member = core.memberOf(room.id, userId)
    if (member?.role !== 'cohost') throw refuse('badParam')
    change(room, userId, { role: member.present ? 'speaker' : 'listener' })
  })

  const presenter = takes({ params: toUser, body: { on: flag } })
  app.post(`${ROOM}/presenter/:userId`, presenter, (request) => {
    const { room, userId } = subject(request)
    change(room, userId, { canPresent: request.body.on ? 1 : 0 })
  })

  app.post(`${ROOM}/chatmute/:userId`, muting, (request) => {
    const { room, userId } = subject(request)
    const { mute: muted } = request.body
    core.push(room.id, { type: 'chat_mute', userId, muted })
    change(room, userId, { chatMuted: muted ? 1 : 0 })
  })

  app.post(`${ROOM}/kick/:userId`, ofUser, (request) => {
    const { room, userId } = subject(request)
    core.setMember(room.id, userId, { banned: 1 })
    core.push(room.id, { type: 'kicked', userId })
    core.release(room.id, userId)
    core.exit(room, userId)
  })

  app.get(`${ROOM}/banned`, inRoom, (request) => {
    const { room } = core.hosted(request)
    const banned = db.rows<{ userId: number }>`
      select userId from live_members where roomId = ${room.id} and banned`
    return { banned: banned.map(core.asMember) }
  })

  app.post(`${ROOM}/unban/:userId`, ofUser, (request) => {
    const { room } = core.hosted(request)
    core.setMember(room.id, request.params.userId, { banned: 0 })
  })

  /**
   * The host offers the role, and the other member accepts with the same request. Nobody becomes
   * responsible for the content of a room without their consent.
   */
  app.post(`${ROOM}/transfer/:userId`, ofUser, (request) => {
    const { room, member, userId: me } = core.inside(request)
    const offer = offers.get(room.id)
    const holds = offer?.terms === termsFor(me, room) && offer.until > Date.now()
    if (request.params.userId === me && holds) {
      if (core.hostedBy(me)) throw refuse('alreadyLive')
      offers.delete(room.id)
      return core.handOver(room, member)
    }
    const { userId } = subject(request, 'hosted')
    if (!isWithinLimit('seats', userId)) throw refuse('tooFast')
    offers.set(room.id, { terms: termsFor(userId, room), until: Date.now() + OFFER_MS })
    return core.push(room.id, { type: 'host_offer' }, userId)
  })
}
