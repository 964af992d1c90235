import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import type { FastifyRequest } from 'fastify'
import type { WebSocket } from 'ws'
import { z } from 'zod'
import type { RtcAccess } from '../../src/api/live'
import type { Service } from '../context'
import { id, text } from '../fields'
import { rateLimit } from '../rateLimit'
import { readFrame } from '../requests'
import { type Core, nowSec } from './core'
import type { MemberRow, RoomRow } from './tables'

const LIFETIME_SEC = 24 * 3600
const REFUSED = 4401
const REPLACED = 4409
/** The user was marked as absent after a connection loss, and can return. */
const ABSENT = 4408
/** The close code of a browser page that was closed. */
const PAGE_CLOSED = 1001
/** Closes sockets that never sign in. */
const JOIN_WITHIN_MS = 10_000

const sent = z.discriminatedUnion('type', [
  z.object({ type: z.literal('join'), token: text(1000) }),
  z.object({ type: z.literal('to'), uid: id, data: z.unknown() }),
])

type Asker = Pick<FastifyRequest, 'headers'>

type Pass = {
  roomId: number
  uid: number
  publish: boolean
  /** The session of the device. The pass ends with it. */
  sessionId: number
  expireAt: number
}

/** A range of uids, for people or for shared screens. */
type Kind = {
  firstUid: number
  /** Returns the current permissions of a pass. */
  rights(pass: Pass): { publish: boolean } | null
  /** Called when the page that published was closed. */
  closed?(pass: Pass): void
}

export type Voice = ReturnType<typeof voice>

/** Voice channels: issues passes, and forwards the WebRTC signalling between browsers. */
export function voice({ app, db, accounts }: Service, core: Core) {
  const secret = ownSecret()
  const channels = new Map<number, Map<number, { socket: WebSocket; pass: Pass }>>()
  /** Each join is sent to the whole room. Apps join again after a change of seat or connection. */
  const mayJoin = rateLimit(30, 10_000)
  /** A connection needs three messages. More would slow down the other device. */
  const mayTell = rateLimit(60, 10_000)
  let isStopping = false
  app.addHook('onClose', async () => {
    isStopping = true
  })

  function ownSecret(): string {
    const stored = db.row<{ secret: string }>`select secret from live_voice_keys`
    if (stored) return stored.secret
    const fresh = randomBytes(32).toString('hex')
    db.run`insert into live_voice_keys values (${fresh})`
    return fresh
  }

  const seal = (content: string) => createHmac('sha256', secret).update(content).digest('base64url')

  /** Creates a pass for the requesting device. */
  function access(
    request: Asker,
    { roomId, uid, publish }: Pick<Pass, 'roomId' | 'uid' | 'publish'>,
  ): Required<RtcAccess> {
    const { sessionId } = accounts.session(request)
    const expireAt = nowSec() + LIFETIME_SEC
    const pass: Pass = { roomId, uid, publish, sessionId, expireAt }
    const content = Buffer.from(JSON.stringify(pass)).toString('base64url')
    return {
      appId: 'zelvian',
      channel: `live-${roomId}`,
      token: `${content}.${seal(content)}`,
      uid,
      role: publish ? 'host' : 'audience',
      expireAt,
    }
  }

  function read(token: string): Pass | null {
    const [content = '', mark = ''] = token.split('.')
    const [signature, expected] = [Buffer.from(mark), Buffer.from(seal(content))]
    if (signature.length !== expected.length || !timingSafeEqual(signature, expected)) return null
    const pass: Pass = JSON.parse(Buffer.from(content, 'base64url').toString())
    return pass.expireAt > nowSec() ? pass : null
  }

  /** People publish under their user id. */
  const people: Kind = {
    firstUid: 0,
    rights({ roomId, uid, publish }) {
      const member = core.memberOf(roomId, uid)
      if (!member?.present || member.banned) return null
      return { publish: publish && member.role !== 'listener' && member.micState !== 'muted' }
    },
  }
  const kinds = [people]
  const kindOf = ({ uid }: Pass) => kinds.findLast(({ firstUid }) => uid >= firstUid) ?? people

  /** Checks the session, the room and the seat again, because all of them can change. */
  function rights(pass: Pass): { publish: boolean } | null {
    const isOpen = core.byId(pass.roomId)?.status === 'live' && accounts.isSignedIn(pass.sessionId)
    return isOpen ? kindOf(pass).rights(pass) : null
  }

  /**
   * Closes the voice connection of an absent user. They have to rejoin the room first, because a pass
   * can be older than the sign-out of its device.
   */
  const turnAway = (socket: WebSocket, { roomId, uid, sessionId }: Pass) =>
    socket.close(accounts.isSignedIn(sessionId) && core.mayEnter(roomId, uid) ? ABSENT : REFUSED)

  function showMembers(roomId: number) {
    const channel = channels.get(roomId)
    if (!channel) return
    const members: { uid: number; publish: boolean }[] = []
    for (const [uid, { socket, pass }] of channel) {
      const expected = rights(pass)
      if (expected) members.push({ uid, ...expected })
      else {
        channel.delete(uid)
        turnAway(socket, pass)
      }
    }
    const toFrame = (shown: typeof members) => JSON.stringify({ type: 'members', members: shown })
    const frameForAll = toFrame(members)
    const speakers = members.filter(({ publish }) => publish)
    // Listeners don't see each other, because one may have blocked the other.
    for (const member of members) {
      channel
        .get(member.uid)
        ?.socket.send(member.publish ? frameForAll : toFrame([...speakers, member]))
    }
    if (!channel.size) channels.delete(roomId)
  }

  app.get('/api/live/rtc', { websocket: true }, (socket) => {
    let ownPass: Pass | null = null
    setTimeout(() => ownPass || socket.terminate(), JOIN_WITHIN_MS)

    const isMine = (pass: Pass) => channels.get(pass.roomId)?.get(pass.uid)?.socket === socket

    function join(token: string) {
      const pass = read(token)
      const isOther = ownPass && (ownPass.roomId !== pass?.roomId || ownPass.uid !== pass.uid)
      if (!pass || isOther || !mayJoin(pass.uid)) return socket.close(REFUSED)
      const { roomId, uid } = pass
      if (!rights(pass)) return turnAway(socket, pass)
      const previous = channels.get(roomId)?.get(uid)
      if (previous && previous.socket !== socket) {
        channels.get(roomId)?.delete(uid)
        previous.socket.close(REPLACED)
        showMembers(roomId)
      }
      ownPass = pass
      const channel = channels.get(roomId) ?? new Map()
      channels.set(roomId, channel.set(uid, { socket, pass }))
      showMembers(roomId)
    }

    socket.on('message', (text) => {
      const frame = readFrame(sent, text)
      if (frame?.type === 'join') return join(frame.token)
      if (!frame || !ownPass || !isMine(ownPass)) return
      const receiver = channels.get(ownPass.roomId)?.get(frame.uid)
      if (!receiver) return
      // Two listeners have no reason to connect.
      if (![ownPass, receiver.pass].some((pass) => rights(pass)?.publish)) return
      if (!mayTell(`${ownPass.uid} to ${frame.uid}`)) return
      receiver.socket.send(JSON.stringify({ type: 'from', uid: ownPass.uid, data: frame.data }))
    })
    socket.on('close', (code) => {
      if (!ownPass || !isMine(ownPass)) return
      channels.get(ownPass.roomId)?.delete(ownPass.uid)
      if (isStopping) return
      if (code === PAGE_CLOSED) kindOf(ownPass).closed?.(ownPass)
      showMembers(ownPass.roomId)
    })
  })

  core.onRights(({ id }) => showMembers(id))
  core.onEnd(({ id }) => showMembers(id))

  return {
    access,
    accessOf: (request: Asker, { id: roomId }: RoomRow, { userId: uid, role }: MemberRow) =>
      access(request, { roomId, uid, publish: role !== 'listener' }),
    /** Adds a range of uids above the existing ones. */
    add: (kind: Kind) => void kinds.push(kind),
    /** Disconnects members without permission, and updates the others. */
    refresh: showMembers,
    /** Disconnects devices that were signed out. */
    age() {
      for (const [roomId, channel] of channels) {
        if ([...channel.values()].some(({ pass }) => !rights(pass))) showMembers(roomId)
      }
    },
  }
}
