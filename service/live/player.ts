/*
 * Keeps the state of the two media slots of a live room, main and bgm, in a table and sends each
 * change to the room. A command is checked against the room and the member's rights, turned into a
 * new snapshot by `after`, and passed to `change`, which saves it with a higher version and pushes
 * it. Playing media causes no writes: a row holds an anchor position and its time, from which the
 * current position is worked out. Changes to a media item also go through `change`, and the end of
 * a room deletes its rows.
 */
import { z } from 'zod'
import type { MediaItem, PlayerSlot, PlayerSnapshot } from '../../src/api/live'
import type { Service } from '../context'
import { type Core, isManager } from './core'
import type { Media } from './media'
import { inRoom, ROOM, toRoom } from './paths'
import { type Command, command, loaded, nothing, playerCommand } from './playerCommand'
import { refuseKey } from './refuse'

/**
 * A stored slot. Loop is a number here, and the media item is only an id, so its description is
 * made anew on each read.
 */
type Row = Required<Omit<PlayerSnapshot, 'loop' | 'media'>> & {
  roomId: number
  loop: 0 | 1
  mediaId: number | null
}

export type Player = ReturnType<typeof player>

/** The media player of each room. Devices apply only the newest version of each slot. */
export function player({ app, db, accounts }: Service, core: Core, media: Media) {
  db.exec(`create table if not exists live_players (
    roomId integer not null references live_rooms on delete cascade, slot text not null,
    version integer not null, controllerId integer, state text not null, anchorPos real not null,
    anchorAt integer not null, rate real not null, loop integer not null,
    intervalSec integer not null, mediaId integer, primary key (roomId, slot))`)

  function snapshot(roomId: number, slot: PlayerSlot): PlayerSnapshot {
    const row = db.row<Row>`select * from live_players where roomId = ${roomId} and slot = ${slot}`
    // A slot without a row counts as version 0 with nothing loaded, so its first saved change gets
    // version 1.
    if (!row) return { slot, version: 0, controllerId: null, anchorAt: Date.now(), ...nothing }
    const { roomId: _, mediaId, loop, ...rest } = row
    // If the item can no longer be found, media becomes null although the row still has its id.
    const item = mediaId ? media.find(mediaId) : null
    return { ...rest, loop: Boolean(loop), media: item && media.describe(item) }
  }

  /** Saves the new state of a slot and sends it to all members. */
  function change(roomId: number, next: PlayerSnapshot): PlayerSnapshot {
    const { media: item, loop, ...fields } = next
    db.prepare(
      `insert or replace into live_players values (:roomId, :slot, :version, :controllerId, :state,
         :anchorPos, :anchorAt, :rate, :loop, :intervalSec, :mediaId)`,
    ).run({
      ...fields,
      version: next.version + 1,
      loop: loop ? 1 : 0,
      roomId,
      mediaId: item?.id ?? null,
    })
    // Reads the row back, so that members receive the raised version and the same form that a GET
    // request returns.
    const now = snapshot(roomId, next.slot)
    core.push(roomId, { type: 'player', ...now })
    return now
  }

  // Slot, version and controller stay. Keeping the version matters: `change` adds one to it, so
  // devices see the empty slot as newer than the item it replaces.
  const clear = (before: PlayerSnapshot): PlayerSnapshot => ({
    ...before,
    ...nothing,
    anchorAt: Date.now(),
  })

  // Only the owner of an item can load it, so even a manager can't play somebody else's upload.
  function load(slot: PlayerSlot, mediaId: number, userId: number): MediaItem {
    const item = media.find(mediaId)
    if (!item) throw refuseKey('live.media.err.notFound', 404)
    if (item.ownerId !== userId) throw refuseKey('live.player.err.notOwner')
    if (item.status !== 'ready') throw refuseKey('live.player.err.mediaNotReady', 409)
    if (slot === 'bgm' && item.kind !== 'audio') throw refuseKey('live.player.err.bgmAudioOnly')
    return media.describe(item)
  }

  function after(before: PlayerSnapshot, command: Command, userId: number): PlayerSnapshot {
    const now = Date.now()
    // Clear and load are handled here because they also work on an empty slot, where
    // `playerCommand` would throw.
    if (command.action === 'clear') return clear(before)
    if (command.action === 'load') {
      const item = load(before.slot, command.mediaId, userId)
      return { ...before, ...loaded(item, now) }
    }
    return { ...before, ...playerCommand(before, command, now) }
  }

  function state(roomId: number) {
    const [main, bgm] = [snapshot(roomId, 'main'), snapshot(roomId, 'bgm')]
    // The anchors use the clock of the service. With serverNow a device can work out how far its
    // own clock differs.
    return { main, bgm, serverNow: Date.now() }
  }

  app.get(`${ROOM}/player`, inRoom, (request) => {
    return state(core.admitted(request).room.id)
  })

  app.post(
    `${ROOM}/player/:slot`,
    { schema: { params: z.object({ ...toRoom, slot: z.enum(['main', 'bgm']) }), body: command } },
    (request) => {
      const { userId } = accounts.session(request)
      const room = core.byCode(request.params.code)
      const { slot } = request.params
      // An unknown room code is refused in the same way as a room that has ended.
      if (room?.status !== 'live') throw refuseKey('live.player.err.roomGone', 410)
      const member = core.memberOf(room.id, userId)
      if (!member?.present) throw refuseKey('live.player.err.notInRoom')
      if (!isManager(member.role) && !member.canPresent) {
        throw refuseKey('live.player.err.noPermission')
      }
      // Nothing is awaited between reading the snapshot and saving the next one, so two commands
      // in this process can't both build on the same version.
      const next = after(snapshot(room.id, slot), request.body, userId)
      // Whoever sends the latest command becomes the controller, even if it only pauses.
      // `controls` relies on this.
      return { snapshot: change(room.id, { ...next, controllerId: userId }) }
    },
  )

  /** Returns the slots of live rooms that contain an item. */
  const holding = (mediaId: number) =>
    db.rows<Pick<Row, 'roomId' | 'slot' | 'controllerId'>>`
      select roomId, slot, controllerId from live_players
      join live_rooms on id = roomId where mediaId = ${mediaId} and status = 'live'`

  media.onChange((id) => {
    for (const { roomId, slot } of holding(id)) {
      const now = snapshot(roomId, slot)
      // A deleted item empties the slot. Otherwise the same state is saved again, which raises the
      // version so that devices accept the new description of the item.
      change(roomId, media.find(id) ? now : clear(now))
    }
  })

  // An ended room keeps its own row for the history, so the cascade of the table does not remove
  // its slots.
  core.onEnd(({ id }) => db.run`delete from live_players where roomId = ${id}`)

  return {
    state,
    /** Returns whether a user controls a slot with this item. */
    controls: (userId: number, mediaId: number) =>
      holding(mediaId).some(({ controllerId }) => controllerId === userId),
  }
}
