import type { FastifyRequest } from 'fastify'
import type { MicState } from '../../src/api/live'
import type { Service } from '../context'
import { flag, id } from '../fields'
import { type Asked, takes } from '../requests'
import type { Core } from './core'
import { inRoom, ofUser, ROOM, toRoom } from './paths'
import { refuse } from './refuse'
import type { MemberRow, RoomRow } from './tables'

const toUser = { ...toRoom, userId: id }

/** Who sits, speaks, presents and leads. */
export function seats({ app, db, accounts, isInPace }: Service, core: Core) {
  const userOf = (request: Pick<FastifyRequest, 'headers'>) => accounts.session(request).userId
  const ok = { ok: true }

  /** Takes a seat. Nobody's microphone is on before they know that they are heard. */
  function sit(room: RoomRow, { userId, role, handAt }: MemberRow, micState: MicState) {
    if (role !== 'listener') return
    if (core.isFull(room.id)) throw refuse('full')
    if (!isInPace('seats', userId)) throw refuse('tooFast')
    const seat = { role: 'speaker', micState, handAt: null, seatedAt: Date.now() } as const
    core.setMember(room.id, userId, seat)
    core.announce(room.id, userId, '{name} 已上麦')
    core.seatsChanged(room.id)
    if (handAt) core.push(room.id, { type: 'hand_update' })
  }

  function stand(room: RoomRow, member: MemberRow) {
    core.setMember(room.id, member.userId, core.standing(member))
    core.seatsChanged(room.id)
  }

  function lowerHand(room: RoomRow, userId: number) {
    core.setMember(room.id, userId, { handAt: null })
    core.seatsChanged(room.id)
    core.push(room.id, { type: 'hand_update' })
  }

  /** Somebody else in the room on whom a manager acts. Nobody acts on the host. */
  function subject(
    request: Asked<{ code: string; userId: number }>,
    may: 'managed' | 'hosted' = 'managed',
  ) {
    const { code, userId } = request.params
    const me = userOf(request)
    const { room } = core[may](code, me)
    const member = core.memberOf(room.id, userId)
    if (!member?.present) throw refuse('notInRoom')
    if (member.userId === me || member.userId === room.hostUserId) throw refuse('noRight')
    return { room, member }
  }

  app.post(`${ROOM}/hand`, takes({ params: toRoom, body: { raise: flag } }), (request) => {
    const { room, member } = core.inside(request.params.code, userOf(request))
    const { raise } = request.body
    if (raise === (member.handAt !== null)) return ok
    if (!raise) {
      lowerHand(room, member.userId)
      return ok
    }
    if (member.role !== 'listener' || room.micMode !== 'approval') throw refuse('noRight')
    core.setMember(room.id, member.userId, { handAt: Date.now() })
    core.setRoom(room.id, { hands: room.hands + 1 })
    core.seatsChanged(room.id)
    core.push(room.id, { type: 'hand_update' })
    return ok
  })

  app.get(`${ROOM}/hands`, inRoom, (request) => {
    const { room } = core.managed(request.params.code, userOf(request))
    const raised = core.membersOf(room.id).filter(({ handAt }) => handAt !== null)
    raised.sort((a, b) => Number(a.handAt) - Number(b.handAt))
    return { hands: raised.map(core.asMember) }
  })

  app.post(`${ROOM}/hands/:userId/approve`, ofUser, (request) => {
    const { room, member } = subject(request)
    // Two managers, or two taps, may mean the same hand.
    if (!member.handAt && member.role === 'listener') throw refuse('badParam')
    sit(room, member, 'off')
    return ok
  })

  app.post(`${ROOM}/hands/:userId/reject`, ofUser, (request) => {
    const { room, member } = subject(request)
    if (member.handAt) lowerHand(room, member.userId)
    return ok
  })

  app.post(`${ROOM}/seats/take`, inRoom, (request) => {
    const { room, member } = core.inside(request.params.code, userOf(request))
    if (room.micMode !== 'free') throw refuse('noRight')
    sit(room, member, member.micState === 'muted' ? 'muted' : 'on')
    return ok
  })

  app.post(`${ROOM}/seats/leave`, inRoom, (request) => {
    const { room, member } = core.inside(request.params.code, userOf(request))
    if (member.role === 'host') throw refuse('noRight')
    if (member.role !== 'listener') stand(room, member)
    return ok
  })

  app.post(`${ROOM}/invite/:userId`, ofUser, (request) => {
    const { room, member } = subject(request)
    sit(room, member, 'off')
    return ok
  })

  app.post(`${ROOM}/seats/:userId/remove`, ofUser, (request) => {
    const { room, member } = subject(request)
    if (member.role !== 'listener') stand(room, member)
    return ok
  })

  const mute = takes({ params: toUser, body: { mute: flag } })
  app.post(`${ROOM}/seats/:userId/mute`, mute, (request) => {
    const { room, member } = subject(request)
    if (member.role === 'listener') throw refuse('badParam')
    const isMuted = member.micState === 'muted'
    const { mute } = request.body
    // Whoever may speak again switches the microphone on themselves.
    if (mute !== isMuted) {
      core.setMember(room.id, member.userId, { micState: mute ? 'muted' : 'off' })
      core.seatsChanged(room.id)
    }
    return ok
  })

  app.post(`${ROOM}/mic`, takes({ params: toRoom, body: { on: flag } }), (request) => {
    const { room, member } = core.inside(request.params.code, userOf(request))
    if (member.role === 'listener') throw refuse('noRight')
    if (member.micState === 'muted') return { micState: 'muted' }
    const micState = request.body.on ? 'on' : 'off'
    core.setMember(room.id, member.userId, { micState })
    core.seatsChanged(room.id)
    return { micState }
  })

  app.post(`${ROOM}/cohost/:userId`, ofUser, (request) => {
    const { room, member } = subject(request, 'hosted')
    if (member.role !== 'speaker') throw refuse('badParam')
    core.setMember(room.id, member.userId, { role: 'cohost' })
    core.announce(room.id, member.userId, '{name} 成为联合主持')
    core.seatsChanged(room.id)
    return ok
  })

  app.delete(`${ROOM}/cohost/:userId`, ofUser, (request) => {
    const { room, member } = subject(request, 'hosted')
    if (member.role !== 'cohost') throw refuse('badParam')
    core.setMember(room.id, member.userId, { role: 'speaker' })
    core.seatsChanged(room.id)
    return ok
  })

  const presenter = takes({ params: toUser, body: { on: flag } })
  app.post(`${ROOM}/presenter/:userId`, presenter, (request) => {
    const { room, member } = subject(request)
    core.setMember(room.id, member.userId, { canPresent: request.body.on ? 1 : 0 })
    core.seatsChanged(room.id)
    return ok
  })

  app.post(`${ROOM}/chatmute/:userId`, mute, (request) => {
    const { room, member } = subject(request)
    const { userId } = member
    const { mute: muted } = request.body
    core.setMember(room.id, userId, { chatMuted: muted ? 1 : 0 })
    core.push(room.id, { type: 'chat_mute', userId, muted })
    core.seatsChanged(room.id)
    return ok
  })

  app.post(`${ROOM}/kick/:userId`, ofUser, (request) => {
    const { room, member } = subject(request)
    const { userId } = member
    core.setMember(room.id, userId, { banned: 1 })
    core.push(room.id, { type: 'kicked', userId })
    core.release(room.id, userId)
    core.exit(room, userId)
    return ok
  })

  app.get(`${ROOM}/banned`, inRoom, (request) => {
    const { room } = core.hosted(request.params.code, userOf(request))
    const banned = db.rows<{ userId: number }>`
      select userId from live_members where roomId = ${room.id} and banned`
    return { banned: banned.map(core.asMember) }
  })

  app.post(`${ROOM}/unban/:userId`, ofUser, (request) => {
    const { code, userId } = request.params
    const { room } = core.hosted(code, userOf(request))
    core.setMember(room.id, userId, { banned: 0 })
    return ok
  })

  app.post(`${ROOM}/transfer/:userId`, ofUser, (request) => {
    const { room, member } = subject(request, 'hosted')
    if (core.hostedBy(member.userId)) throw refuse('alreadyLive')
    core.handOver(room, member)
    return ok
  })
}
