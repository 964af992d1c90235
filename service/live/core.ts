import type { LiveRole, LiveRoomInfo, LiveSeat } from '../../src/api/live'
import { randomCode } from '../chat/randomCode'
import type { Service } from '../context'
import type { RequestOf } from '../requests'
import { refuse } from './refuse'
import { type RoomSockets, roomSockets } from './roomSockets'
import type { LineRow, MemberRow, RoomRow } from './tables'

export const nowSec = () => Math.floor(Date.now() / 1000)
export const SEATS = 8

export const isManager = (role: LiveRole) => role === 'host' || role === 'cohost'

export type Core = ReturnType<typeof core>

/** Rooms and their members, permission checks, and events for everybody in a room. */
export function core(service: Service) {
  const { db, people, accounts } = service
  const whenRights: ((room: RoomRow) => void)[] = []
  const whenEnded: ((room: RoomRow) => void)[] = []

  const sockets: RoomSockets = roomSockets(service, {
    refusal(roomId, userId) {
      if (byId(roomId)?.status === 'ended') return { type: 'room_ended' }
      return mayEnter(roomId, userId) ? null : { type: 'kicked', userId }
    },
    entered(roomId, userId) {
      enter(roomId, userId)
      if (memberOf(roomId, userId)?.chatMuted) {
        sockets.push(roomId, { type: 'chat_mute', userId, muted: true }, userId)
      }
    },
  })
  const { push } = sockets

  const byId = (id: number) => db.row<RoomRow>`select * from live_rooms where id = ${id}` ?? null

  const byCode = (code: string) =>
    db.row<RoomRow>`select * from live_rooms where code = ${code.toUpperCase()}` ?? null

  const memberOf = (roomId: number, userId: number) =>
    db.row<MemberRow>`
      select * from live_members where roomId = ${roomId} and userId = ${userId}` ?? null

  const membersOf = (roomId: number) =>
    db.rows<MemberRow>`
      select * from live_members where roomId = ${roomId} and present order by
      case role when 'host' then 0 when 'cohost' then 1 when 'speaker' then 2 else 3 end,
      seatedAt, userId`

  const seated = (roomId: number) => membersOf(roomId).filter(({ role }) => role !== 'listener')

  const online = (roomId: number) =>
    db.value<number>`
      select count(*) as count from live_members where roomId = ${roomId} and present`

  const hostedBy = (userId: number) =>
    db.row<RoomRow>`
      select * from live_rooms where hostUserId = ${userId} and status = 'live'` ?? null

  /** Returns the same name as chats and posts. */
  function nameOf(userId: number) {
    const { displayName, handle } = people.person(userId)
    return displayName?.trim() || (handle ? `@${handle}` : undefined)
  }

  const asMember = ({ userId }: { userId: number }) => ({
    userId,
    name: nameOf(userId),
    avatar: people.person(userId).avatarUrl ?? undefined,
  })

  const seatsVersion = (roomId: number) =>
    db.value<number>`select seatsVersion from live_rooms where id = ${roomId}`

  /** Includes listeners who raised a hand or may present: the app shows both. */
  const seats = (roomId: number): LiveSeat[] =>
    membersOf(roomId)
      .filter(({ role, handAt, canPresent }) => role !== 'listener' || handAt || canPresent)
      .map((member) => ({
        ...asMember(member),
        role: member.role,
        micState: member.micState,
        canPresent: Boolean(member.canPresent),
        handRaised: member.handAt !== null,
        chatMuted: Boolean(member.chatMuted),
      }))

  const seatsState = (roomId: number) => ({
    seats: seats(roomId),
    seatsVersion: seatsVersion(roomId),
  })

  const setMember = (roomId: number, userId: number, change: Partial<MemberRow>) =>
    db.update('live_members', change, { roomId, userId })

  const setRoom = (id: number, change: Partial<RoomRow>) => db.update('live_rooms', change, { id })

  function describe(room: RoomRow): LiveRoomInfo {
    const { id, code, title, announcement, coverUrl, hostUserId, status, groupId } = room
    return {
      id,
      code,
      title,
      announcement,
      coverUrl,
      hostUserId,
      status,
      online: online(id),
      isOfficial: people.person(hostUserId).official,
      micMode: room.micMode,
      joinMode: room.joinMode,
      endsAt: room.endsAt,
      tickers: room.tickers && JSON.parse(room.tickers),
      groupId,
      dapps: room.dapps && JSON.parse(room.dapps),
    }
  }

  const pushPresence = (roomId: number) => push(roomId, { type: 'presence', count: online(roomId) })

  const rightsChanged = (room: RoomRow) => {
    for (const listener of whenRights) listener(room)
  }

  /** Call this after every change of a seat, a role, a microphone or a raised hand. */
  function seatsChanged(roomId: number) {
    db.run`update live_rooms set seatsVersion = seatsVersion + 1 where id = ${roomId}`
    push(roomId, { type: 'seat_update', ...seatsState(roomId) })
    const room = byId(roomId)
    if (room) rightsChanged(room)
  }

  function roomChanged(roomId: number) {
    const room = byId(roomId)
    if (room) push(roomId, { type: 'room_update', room: describe(room) })
  }

  const asLine = ({ id, userId, kind, content, createdAt }: LineRow) => {
    const { name: senderName, avatar: senderAvatar = null } = asMember({ userId })
    return { id, userId, kind, content, createdAt, senderName, senderAvatar }
  }

  /** Adds a line to the room's chat. `clientKey` lets the sending device recognise it. */
  function say(
    roomId: number,
    line: Pick<LineRow, 'userId' | 'kind' | 'content'> & { clientKey?: string },
  ) {
    const { userId, kind, content, clientKey } = line
    const entry = { roomId, userId, kind, content, createdAt: nowSec() }
    const row = db.insert<LineRow>('live_lines', entry)
    const message = { ...asLine(row), clientKey }
    push(roomId, { type: 'message', message })
    return message
  }

  /** Adds a system message. The app translates the text around the name. */
  function announce(roomId: number, userId: number, sentence: string) {
    const name = nameOf(userId) ?? '用户{id}'.replace('{id}', String(userId).slice(-4))
    say(roomId, { userId, kind: 'system', content: sentence.replace('{name}', () => name) })
  }

  /** Returns whether a former member can return: the room is live, and nobody has blocked the other. */
  function mayEnter(roomId: number, userId: number): boolean {
    const room = byId(roomId)
    const member = memberOf(roomId, userId)
    if (room?.status !== 'live' || !member || member.banned) return false
    return Boolean(member.present) || !people.hasBlock(userId, room.hostUserId)
  }

  /** Marks a user as present. A returning co-host gets a free seat, a speaker becomes a listener. */
  function enter(roomId: number, userId: number) {
    const member = memberOf(roomId, userId)
    if (member?.present) return
    const isCohost = member?.role === 'cohost' && seated(roomId).length < SEATS
    if (member) {
      const seat = isCohost ? { seatedAt: Date.now() } : { role: 'listener' as const }
      setMember(roomId, userId, seat)
    }
    db.run`
      insert into live_members (roomId, userId) values (${roomId}, ${userId})
      on conflict (roomId, userId) do update set present = 1`
    pushPresence(roomId)
    if (isCohost) seatsChanged(roomId)
  }

  /** The state of a member without a seat. A mute by a manager also applies to their next seat. */
  const withoutSeat = ({ micState }: MemberRow) =>
    ({
      role: 'listener',
      micState: micState === 'muted' ? 'muted' : 'off',
      canPresent: 0,
      handAt: null,
      seatedAt: null,
    }) as const

  /** Makes another member the host. They swap roles, so that there are enough seats. */
  const handOver = db.transaction((room: RoomRow, successor: MemberRow) => {
    const { userId, role, seatedAt } = successor
    const previousHost = memberOf(room.id, room.hostUserId) as MemberRow
    const isSeated = role !== 'listener'
    setMember(room.id, previousHost.userId, {
      role,
      seatedAt,
      micState: isSeated ? previousHost.micState : 'off',
    })
    setMember(room.id, userId, {
      role: 'host',
      micState: successor.micState === 'on' ? 'on' : 'off',
      handAt: null,
      chatMuted: 0,
      seatedAt: previousHost.seatedAt,
    })
    setRoom(room.id, { hostUserId: userId })
    announce(room.id, userId, '房主已转让给 {name}')
    roomChanged(room.id)
    seatsChanged(room.id)
    showInGroup(room.groupId)
  })

  /** Marks a user as absent. The room ends if it was the host. */
  function exit(room: RoomRow, userId: number) {
    if (userId === room.hostUserId) return end(room.id)
    const member = memberOf(room.id, userId)
    if (!member?.present) return
    // Co-hosts keep the role, because they may have left by accident.
    const role = member.role === 'cohost' && !member.banned ? 'cohost' : 'listener'
    setMember(room.id, userId, { ...withoutSeat(member), role, present: 0 })
    pushPresence(room.id)
    if (member.role !== 'listener' || member.handAt || member.canPresent) seatsChanged(room.id)
    else rightsChanged(room)
  }

  /** Replaces a disconnected host by the first connected co-host, or ends the room. */
  function loseHost(room: RoomRow) {
    const successor = membersOf(room.id).find(
      ({ role, userId }) =>
        role === 'cohost' && sockets.hears(room.id, userId) && !hostedBy(userId),
    )
    if (!successor) return end(room.id)
    // A co-host who never spoke is not responsible for the previous host's texts and links.
    const emptyContent = {
      announcement: null,
      coverUrl: null,
      tickers: null,
      dapps: null,
      groupId: null,
    }
    if (!successor.spoke) setRoom(room.id, emptyContent)
    handOver(room, successor)
    exit({ ...room, hostUserId: successor.userId }, room.hostUserId)
  }

  function showInGroup(groupId: number | null) {
    if (!groupId) return
    const { chat } = service
    chat.push(chat.members(groupId), { type: 'live_state', convId: groupId })
  }

  function end(roomId: number) {
    const room = byId(roomId)
    if (room?.status !== 'live') return
    setRoom(roomId, { status: 'ended', endedAt: nowSec() })
    db.run`update live_members set present = 0 where roomId = ${roomId}`
    push(roomId, { type: 'room_ended' })
    sockets.release(roomId)
    for (const listener of whenEnded) listener({ ...room, status: 'ended' })
    showInGroup(room.groupId)
  }

  /** Returns a live room, or throws. */
  function running(code: string): RoomRow {
    const room = byCode(code)
    if (!room) throw refuse('notFound')
    if (room.status !== 'live') throw refuse('ended')
    return room
  }

  type InRoom = RequestOf<{ code: string }>

  /** Returns the user, the live room and their membership. Throws if they are not welcome there. */
  function welcome(request: InRoom) {
    const { userId } = accounts.session(request)
    const room = running(request.params.code)
    const member = memberOf(room.id, userId)
    if (member?.banned) throw refuse('kicked')
    if (!member?.present && people.hasBlock(userId, room.hostUserId)) throw refuse('apart')
    return { userId, room, member }
  }

  /** Like `welcome`, but only for members, even absent ones. */
  function requireRoomAndMember(request: InRoom) {
    const { member, ...found } = welcome(request)
    if (!member) throw refuse('notInRoom')
    return { ...found, member }
  }

  function inside(request: InRoom) {
    const found = requireRoomAndMember(request)
    if (!found.member.present) throw refuse('notInRoom')
    return found
  }

  function managed(request: InRoom) {
    const found = inside(request)
    if (!isManager(found.member.role)) throw refuse('noRight')
    return found
  }

  function hosted(request: InRoom) {
    const found = inside(request)
    if (found.room.hostUserId !== found.userId) throw refuse('noRight')
    return found
  }

  function newCode(): string {
    const code = randomCode(8)
    return byCode(code) ? newCode() : code
  }

  return {
    push,
    hears: sockets.hears,
    release: sockets.release,
    byId,
    byCode,
    memberOf,
    membersOf,
    seated,
    online,
    hostedBy,
    asMember,
    seatsVersion,
    seatsState,
    setMember,
    setRoom,
    describe,
    seatsChanged,
    roomChanged,
    asLine,
    say,
    announce,
    mayEnter,
    enter,
    exit,
    withoutSeat,
    handOver,
    loseHost,
    showInGroup,
    end,
    running,
    welcome,
    admitted: requireRoomAndMember,
    inside,
    managed,
    hosted,
    newCode,
    /** Calls the listener when the permissions in a room may have changed. */
    onRights: (listener: (room: RoomRow) => void) => void whenRights.push(listener),
    onEnd: (listener: (room: RoomRow) => void) => void whenEnded.push(listener),
  }
}
