import { HOUR } from '../../src/platform/durations'
import type { Service } from '../context'
import { addPost } from '../social/postRows'
import { type Core, nowSec } from './core'
import { refuse } from './refuse'
import { isSame, type RoomPlan } from './roomFields'
import type { RoomRow } from './tables'

/** Posts a new room in its linked group. */
export function announceInGroup(service: Service, core: Core, room: RoomRow) {
  if (!room.groupId) return
  const body = JSON.stringify({ code: room.code })
  service.chat.post({ convId: room.groupId, senderId: room.hostUserId, type: 'live', body })
  core.showInGroup(room.groupId)
}

type Opening = RoomPlan & {
  announcement?: string | null
  groupId?: number | null
  /** Also publishes a post. */
  autoPost?: boolean
}

/** Starts a room with its host. Each user can host one room at a time. */
export function openRoom(
  service: Service,
  core: Core,
  isAway: (roomId: number, userId: number) => boolean,
) {
  const { db } = service
  return db.transaction((hostUserId: number, plan: Opening): RoomRow => {
    const { announcement = null, groupId = null, autoPost, ...fields } = plan
    const previousRoom = core.hostedBy(hostUserId)
    if (previousRoom && !isAway(previousRoom.id, hostUserId)) {
      if (isSame(previousRoom, { ...fields, announcement, groupId })) return previousRoom
      throw refuse('alreadyLive')
    }
    if (previousRoom) core.loseHost(previousRoom)

    const room = db.insert<RoomRow>('live_rooms', {
      ...fields,
      code: core.newCode(),
      announcement,
      hostUserId,
      groupId,
      startedAt: nowSec(),
    })
    core.enter(room.id, hostUserId)
    // The host's app switches the microphone on as soon as the others can hear it.
    const seat = { role: 'host', micState: 'off', seatedAt: Date.now() } as const
    core.setMember(room.id, hostUserId, seat)
    announceInGroup(service, core, room)
    if (autoPost && room.joinMode === 'public') {
      // Several rooms in a short time appear as one post.
      db.run`
        delete from posts where user_id = ${hostUserId} and kind = 'live'
        and at > ${Date.now() - HOUR}`
      addPost(db, { user_id: hostUserId, kind: 'live', text: room.title, live_code: room.code })
    }
    return room
  })
}
