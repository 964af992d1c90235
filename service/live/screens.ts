/*
 * Lets a member with a speaking role share a screen with the room, and tracks who watches it. The
 * running share is a row in live_screens, while heartbeats and viewers are held in memory under
 * the share's id. A share ends through stop(), whether the cause is a route, a lost role, the end
 * of the room, the voice service or age(), so that the row, the memory and the clients change
 * together. age() needs a caller that runs it regularly. Times in the row are in seconds, those in
 * memory in milliseconds.
 */
import type { FastifyRequest } from 'fastify'
import { z } from 'zod'
import type { ScreenShareState } from '../../src/api/live'
import type { Service } from '../context'
import { flag, id, maybe } from '../fields'
import { type App, type RequestOf, takes } from '../requests'
import { fileKind } from '../uploads/fileKind'
import { type Core, isManager, nowSec } from './core'
import { screenConfig } from './mediaConfig'
import { inRoom, ROOM, toRoom } from './paths'
import { refuse, refuseKey } from './refuse'
import type { RoomRow } from './tables'
import type { Voice } from './voice'

const FIRST_SCREEN_UID = 2_000_000_000
const VIEWERS = 50
/** Viewers renew their registration every 30 seconds. */
const VIEWER_MS = 75_000
/**
 * Four missed beats in milliseconds: a beat of 10 seconds would allow 40,000 ms of silence.
 */
const SILENT_MS = screenConfig.beatSec * 4000
const MAX_PICTURE = 2 * 1024 * 1024

type Share = {
  id: number
  roomId: number
  userId: number
  startedAt: number
  picture: Buffer | null
}

const refuseScreen = (reason: string, status = 403) =>
  refuseKey(`live.screen.err.${reason}`, status)
/**
 * Share 7 gets uid 2,000,000,007. Autoincrement ids are not reused, so a new share has a new uid
 * even in the same room.
 */
const uidOf = ({ id }: Pick<Share, 'id'>) => FIRST_SCREEN_UID + id

export type Screens = ReturnType<typeof screens>

/** Shared screens, one per room, and their viewers. */
export function screens({ app, db, accounts }: Service, core: Core, voice: Voice) {
  // The unique roomId enforces one share per room, so an old row must be deleted before a new one
  // is inserted.
  db.exec(`create table if not exists live_screens (
    id integer primary key autoincrement,
    roomId integer not null unique references live_rooms on delete cascade,
    userId integer not null, startedAt integer not null, picture blob)`)
  const lastHeartbeats = new Map<number, number>()
  // By share id: the viewers' user ids and when each last renewed. The insertion order matters,
  // because snapperOf takes the first key.
  const viewers = new Map<number, Map<number, number>>()

  /** The first viewer also uploads the screenshots for moderation. */
  const snapperOf = ({ id }: Share) => viewers.get(id)?.keys().next().value

  const userOf = (request: Pick<FastifyRequest, 'headers'>) => accounts.session(request).userId

  const shareIn = (roomId: number) =>
    db.row<Share>`select * from live_screens where roomId = ${roomId}` ?? null

  const describe = (share: Share): ScreenShareState => ({
    active: true,
    shareId: share.id,
    userId: share.userId,
    screenUid: uidOf(share),
    startedAt: share.startedAt,
    maxMinutes: screenConfig.maxMinutes,
  })

  function state(roomId: number): ScreenShareState {
    const share = shareIn(roomId)
    return share ? describe(share) : { active: false }
  }

  // The row is deleted before voice.refresh, so showing() no longer finds the share from then on.
  function stop({ id, roomId, userId }: Share, reason: string) {
    db.run`delete from live_screens where id = ${id}`
    lastHeartbeats.delete(id)
    viewers.delete(id)
    core.push(roomId, { type: 'screen', active: false, shareId: id, userId, reason })
    voice.refresh(roomId)
  }

  function maySpeakFor({ id }: RoomRow, userId: number) {
    const member = core.memberOf(id, userId)
    return member?.present && member.role !== 'listener'
  }

  core.onRights((room) => {
    const share = shareIn(room.id)
    if (!share || maySpeakFor(room, share.userId)) return
    // The reason tells a sharer who is still in the room but became a listener from one who went
    // away.
    stop(share, core.memberOf(room.id, share.userId)?.present ? 'role_lost' : 'left')
  })
  core.onEnd(({ id }) => {
    const share = shareIn(id)
    if (share) stop(share, 'left')
  })

  const access = (request: Pick<FastifyRequest, 'headers'>, share: Share) =>
    voice.access(request, { roomId: share.roomId, uid: uidOf(share), publish: true })

  // Without a share, share?.userId is undefined and differs from the user, so "no share" and
  // "someone else's share" give the same error.
  function ownShare(request: RequestOf<{ code: string }>): Share {
    const { userId, room } = core.inside(request)
    const share = shareIn(room.id)
    if (share?.userId !== userId) throw refuseScreen('notSharing', 409)
    return share
  }

  app.post(`${ROOM}/screen/start`, inRoom, (request) => {
    const { userId, room } = core.inside(request)
    if (!maySpeakFor(room, userId)) throw refuseScreen('noPerm')
    const previousShare = shareIn(room.id)
    if (previousShare && previousShare.userId !== userId) throw refuseScreen('busy', 409)
    // A new share of the same user replaces the old one.
    if (previousShare) stop(previousShare, 'replaced')
    const share = db.one<Share>`
      insert into live_screens (roomId, userId, startedAt)
      values (${room.id}, ${userId}, ${nowSec()}) returning *`
    // Silence is measured from the start, even if no beat ever arrives.
    lastHeartbeats.set(share.id, Date.now())
    core.push(room.id, { type: 'screen', ...describe(share) })
    return { config: screenConfig, rtc: access(request, share), screen: describe(share) }
  })

  app.post(`${ROOM}/screen/beat`, inRoom, (request) => {
    const userId = userOf(request)
    const room = core.byCode(request.params.code)
    const share = room && shareIn(room.id)
    // Also covers an unknown room and a share that has ended or now belongs to someone else. The
    // app gets a plain answer instead of an error.
    if (share?.userId !== userId) return { active: false }
    lastHeartbeats.set(share.id, Date.now())
    return { active: true }
  })

  app.post(`${ROOM}/screen/token`, inRoom, (request) => ({
    rtc: access(request, ownShare(request)),
  }))

  app.post(`${ROOM}/screen/stop`, inRoom, (request) => {
    const { userId, room, member } = core.inside(request)
    const share = shareIn(room.id)
    // Stopping when nothing is shared counts as success, for example after a second tap.
    if (!share) return
    const isOwn = share.userId === userId
    if (!isOwn && !isManager(member.role)) throw refuse('noRight')
    stop(share, isOwn ? 'stopped' : 'admin_kill')
  })

  app.post(
    `${ROOM}/screen/watch`,
    takes({ params: toRoom, body: { on: flag, shareId: maybe(id) } }),
    (request) => {
      const { userId, room } = core.inside(request)
      const share = shareIn(room.id)
      const { on, shareId } = request.body
      // A viewer of a replaced share still sends the old id and must not be registered for the new
      // one.
      if (!share || share.id !== shareId) return { active: false }
      const looking = viewers.get(share.id) ?? new Map<number, number>()
      viewers.set(share.id, looking)
      // Runs before the limit is checked, so silent viewers free their places: one last seen 60
      // seconds ago stays, one at 76 seconds is dropped. If the first viewer is dropped, the next
      // one becomes the snapper.
      for (const [viewer, at] of looking) if (Date.now() - at > VIEWER_MS) looking.delete(viewer)
      if (!on) {
        looking.delete(userId)
        return { active: true }
      }
      // Registered viewers can still renew when all 50 places are taken.
      if (!looking.has(userId) && looking.size >= VIEWERS) throw refuseScreen('full', 409)
      // Setting an existing key keeps its place in the map, so a renewal doesn't change who the
      // snapper is.
      looking.set(userId, Date.now())
      return { active: true, snapper: snapperOf(share) === userId }
    },
  )

  // The only route that accepts a picture as its body.
  void app.register(async (scope: App) => {
    // Fastify limits parser changes to this registered scope, so the other routes keep their
    // parsers.
    scope.removeAllContentTypeParsers()
    scope.addContentTypeParser('*', { parseAs: 'buffer' }, (_request, bytes, done) =>
      done(null, bytes),
    )
    const snap = {
      schema: { ...inRoom.schema, body: z.instanceof(Buffer) },
      bodyLimit: MAX_PICTURE,
    }
    scope.post(`${ROOM}/screen/snap`, snap, (request) => {
      const { userId, room } = core.inside(request)
      const share = shareIn(room.id)
      // Other users could upload a fake screenshot.
      if (!share || snapperOf(share) !== userId) throw refuse('noRight')
      const picture = request.body
      // The parser accepts any content type, so the kind is determined from the bytes.
      if (fileKind(picture) !== 'image/jpeg') throw refuse('badParam')
      // Each upload overwrites the last one, and the picture disappears with the row when the
      // share stops.
      db.run`update live_screens set picture = ${picture} where id = ${share.id}`
    })
  })

  // After share 7 is replaced by share 8, uid 2,000,000,007 no longer matches and gives null. A
  // late close of the old screen therefore can't stop the new one.
  const showing = ({ roomId, uid }: { roomId: number; uid: number }) => {
    const share = shareIn(roomId)
    return share && uidOf(share) === uid ? share : null
  }

  voice.add({
    firstUid: FIRST_SCREEN_UID,
    rights: (pass) => showing(pass) && { publish: pass.publish },
    // The shared screen has ended.
    closed(pass) {
      const share = showing(pass)
      if (share) stop(share, 'stopped')
    },
  })

  return {
    state,
    /** Returns the last screenshot of the room's shared screen, as evidence for a report. */
    picture: (roomId: number) => shareIn(roomId)?.picture ?? null,
    /** Ends shares that are over the time limit or have sent no heartbeat. */
    age() {
      for (const share of db.rows<Share>`select * from live_screens`) {
        // The map is empty after a restart. A share without an entry counts as heard now and gets
        // the full silent period; storing that time lets the next run measure from it.
        const heardAt = lastHeartbeats.get(share.id) ?? Date.now()
        lastHeartbeats.set(share.id, heardAt)
        const isOver = nowSec() - share.startedAt >= screenConfig.maxMinutes * 60
        if (isOver) stop(share, 'timeout')
        else if (Date.now() - heardAt > SILENT_MS) stop(share, 'disconnect')
      }
    },
  }
}
