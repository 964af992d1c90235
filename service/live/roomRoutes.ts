import type { FastifyRequest } from 'fastify'
import type { LinkedGroup, LiveHistoryRoom } from '../../src/api/live'
import { wait } from '../../src/platform/durations'
import { nameOf } from '../../src/social/kit/nameOf'
import { digest } from '../account/secrets'
import type { Service } from '../context'
import { maybe, text } from '../fields'
import { takes } from '../requests'
import { readerOf } from '../social/people'
import type { Core } from './core'
import { announceInGroup, type openRoom } from './openRoom'
import { inRoom, LIVE, ROOM, toRoom } from './paths'
import type { Player } from './player'
import { refuse } from './refuse'
import { checkGroup, newRoom, readChanges, readPlan, roomChanges } from './roomFields'
import type { Screens } from './screens'
import type { MemberRow, RoomRow } from './tables'
import type { Voice } from './voice'

const HALL = 100
const SOCKET_CLOSES_MS = 500

type Parts = { voice: Voice; player: Player; screens: Screens; open: ReturnType<typeof openRoom> }

/** The requests to open, find, join, leave and configure rooms. */
export function roomRoutes(service: Service, core: Core, parts: Parts) {
  const { app, db, accounts, people, chat, isWithinLimit } = service
  const { voice, player, screens, open } = parts
  const userOf = (request: FastifyRequest) => accounts.session(request).userId

  /** Hides the details of password rooms from people outside. */
  const fromOutside = (room: RoomRow) => ({
    ...core.describe(room),
    hostName: nameOf(people.person(room.hostUserId)),
    ...(room.joinMode === 'password' && {
      announcement: null,
      tickers: null,
      groupId: null,
      dapps: null,
    }),
  })

  app.get(`${LIVE}/time`, () => ({ now: Date.now() }))

  app.get(`${LIVE}/rooms`, takes({ query: { q: maybe(text()) } }), (request) => {
    const readerId = readerOf(service, request)
    const { q: text = '' } = request.query
    const rooms = db.rows<RoomRow>`
      select * from live_rooms where status = 'live'
      and (code = ${text.toUpperCase()}
        or (joinMode <> 'private' and instr(lower(title), lower(${text}))))
      order by id desc`
    const found = rooms
      .filter(({ hostUserId }) => !readerId || !people.hasBlock(readerId, hostUserId))
      .map(fromOutside)
    found.sort(
      (a, b) => Number(b.isOfficial) - Number(a.isOfficial) || (b.online ?? 0) - (a.online ?? 0),
    )
    return { rooms: found.slice(0, HALL) }
  })

  app.post(`${LIVE}/rooms`, takes({ body: newRoom }), (request) => {
    const userId = userOf(request)
    const { announcement, groupId, autoPost, ...plan } = request.body
    if (groupId) checkGroup(service, groupId, userId)
    const room = open(userId, { ...readPlan(plan), announcement, groupId, autoPost })
    const member = core.memberOf(room.id, userId) as MemberRow
    return {
      room: core.describe(room),
      ...core.seatsState(room.id),
      rtc: voice.accessOf(request, room, member),
    }
  })

  function checkPass(room: RoomRow, userId: number, pass?: string) {
    if (pass === undefined) throw refuse('needPass')
    if (!isWithinLimit('passes', `${room.id} ${userId}`)) throw refuse('tooFast')
    if (digest(pass) !== room.joinPass) throw refuse('needPass')
  }

  const entry = takes({ params: toRoom, body: { pass: maybe(text(1000)) } })
  app.post(`${ROOM}/join`, entry, (request) => {
    const { userId, room, member: known } = core.welcome(request)
    if (room.joinMode === 'password' && !known) checkPass(room, userId, request.body.pass)
    core.enter(room.id, userId)
    const member = core.memberOf(room.id, userId) as MemberRow
    return {
      room: core.describe(room),
      role: member.role,
      micState: member.micState,
      rtc: voice.accessOf(request, room, member),
      player: player.state(room.id),
      screen: screens.state(room.id),
    }
  })

  app.get(ROOM, inRoom, (request) => {
    const { room, member } = core.welcome(request)
    const isKnown = member || room.joinMode !== 'password'
    return {
      room: member ? core.describe(room) : fromOutside(room),
      ...(isKnown ? core.seatsState(room.id) : { seats: [] }),
      online: core.online(room.id),
      myRole: member?.present ? member.role : undefined,
      ...(isKnown && { screen: screens.state(room.id) }),
    }
  })

  app.post(`${ROOM}/token`, inRoom, (request) => {
    const { room, member } = core.admitted(request)
    return { rtc: voice.accessOf(request, room, member) }
  })

  app.patch(ROOM, takes({ params: toRoom, body: roomChanges }), (request) => {
    const { room } = core.hosted(request)
    const change = readChanges(service, room, request.body)
    if (!Object.keys(change).length) throw refuse('badParam')
    if (change.groupId && !isWithinLimit('roomsInGroups', room.hostUserId)) throw refuse('tooFast')
    core.setRoom(room.id, change)
    if (change.micMode === 'listen_only') emptySeats(room.id)
    if (change.groupId !== undefined && change.groupId !== room.groupId) {
      core.showInGroup(room.groupId)
      announceInGroup(service, core, { ...room, ...change })
    }
    core.roomChanged(room.id)
  })

  /** In a listen-only room, only managers keep their seats. They can invite others. */
  function emptySeats(roomId: number) {
    db.run`
      update live_members set role = 'listener', seatedAt = null,
        micState = iif(micState = 'muted', 'muted', 'off')
      where roomId = ${roomId} and role = 'speaker'`
    db.run`update live_members set handAt = null where roomId = ${roomId}`
    core.seatsChanged(roomId)
  }

  app.get(`${ROOM}/group`, inRoom, (request) => {
    const { userId, room } = core.admitted(request)
    const group = room.groupId ? chat.group(room.groupId) : null
    if (!group) return {}
    const { convId, title, code, memberCount, avatarUrl } = group
    const { joinMode, discoverable } = db.one<{ joinMode: string; discoverable: 0 | 1 }>`
      select joinMode, discoverable from conversations where id = ${convId}`
    const isMember = chat.role(convId, userId) !== null
    // Strangers can only apply to join an unlisted group.
    const isOpen = isMember || discoverable
    const linked: LinkedGroup = {
      convId,
      title,
      code: isOpen ? code : '',
      memberCount,
      avatarUrl,
      isMember,
      joinMode: isOpen ? joinMode : 'apply',
    }
    return { group: linked }
  })

  app.get(`${ROOM}/listeners`, inRoom, (request) => {
    const { userId: readerId, room } = core.admitted(request)
    // Listeners stay hidden from the people they have blocked.
    const listeners = core
      .membersOf(room.id)
      .filter(({ role, userId }) => role === 'listener' && !people.hasBlock(readerId, userId))
    const awayCohosts =
      readerId === room.hostUserId
        ? db.rows<MemberRow>`
            select * from live_members where roomId = ${room.id} and role = 'cohost' and not present`
        : []
    return { listeners: listeners.map(core.asMember), awayCohosts: awayCohosts.map(core.asMember) }
  })

  app.post(`${ROOM}/leave`, inRoom, async (request) => {
    const userId = userOf(request)
    const find = () => core.byCode(request.params.code)
    // The device has closed its socket, but the service may notice that later.
    if (core.hears(find()?.id ?? 0, userId)) await wait(SOCKET_CLOSES_MS)
    // The host may have changed meanwhile.
    const room = find()
    // The user may still be connected on another device.
    if (room?.status === 'live' && !core.hears(room.id, userId)) core.exit(room, userId)
  })

  app.post(`${ROOM}/end`, inRoom, (request) => {
    const userId = userOf(request)
    const room = core.byCode(request.params.code)
    if (!room) throw refuse('notFound')
    if (room.hostUserId !== userId) throw refuse('noRight')
    core.end(room.id)
  })

  app.get(`${LIVE}/rooms/mine/history`, (request) => ({
    rooms: db.rows<LiveHistoryRoom>`
      select code, title, coverUrl, startedAt, endedAt - startedAt as durationSec, hands,
        (select count(*) from live_members where roomId = live_rooms.id) as participants,
        (select count(*) from live_lines where roomId = live_rooms.id and kind = 'text')
          as messages,
        (select count(*) from live_lines where roomId = live_rooms.id and kind = 'redpacket')
          as redpackets,
        (select count(*) from packet_shares join packets on packets.id = packetId
           where scene = 'live' and sceneId = live_rooms.id and userId is not null)
          + (select count(*) from live_gift_shares join live_gifts on live_gifts.id = giftId
           where roomId = live_rooms.id and userId is not null) as redpacketClaims
      from live_rooms where hostUserId = ${userOf(request)} and status = 'ended'
      order by id desc limit 50`,
  }))
}
