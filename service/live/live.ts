/*
 * Assembles the voice room feature and returns the functions through which the rest of the server
 * can ask about rooms or post into them. It creates the tables, then builds one core and passes it
 * to the parts that work on rooms. The order follows the dependencies: opening a room needs isAway
 * from presence, and both the schedules and the room routes need open.
 */
import type { Rooms, Service } from '../context'
import type { Notices } from '../wallet/notices'
import { core as liveCore } from './core'
import { gifts } from './gifts'
import { media as mediaLibrary } from './media'
import { playerConfig, screenConfig } from './mediaConfig'
import { mediaRoutes } from './mediaRoutes'
import { openRoom } from './openRoom'
import { LIVE } from './paths'
import { player as roomPlayer } from './player'
import { presence } from './presence'
import { roomChat } from './roomChat'
import { roomRoutes } from './roomRoutes'
import { schedules } from './schedules'
import { screens as sharedScreens } from './screens'
import { seats } from './seats'
import { createTables, type RoomRow } from './tables'
import { voice as liveVoice } from './voice'

/** Voice rooms with seats, chat, shared media and screens. */
export function live(service: Service, news: Notices): Rooms {
  const { app, db, accounts } = service
  createTables(db)

  const core = liveCore(service)
  const voice = liveVoice(service, core)
  const screens = sharedScreens(service, core, voice)
  const media = mediaLibrary(service)
  const player = roomPlayer(service, core, media)
  // The callback refers to plans, which is created further down because it depends on open and so
  // on isAway. The callback must not run before that line is reached, or reading plans throws a
  // ReferenceError.
  const { isAway } = presence(service, core, () => {
    voice.age()
    screens.age()
    plans.remind()
  })
  const open = openRoom(service, core, isAway)
  const plans = schedules(service, core, news, open)
  roomRoutes(service, core, { voice, player, screens, open })
  roomChat(service, core, screens)
  seats(service, core)
  mediaRoutes(service, media, player)
  gifts(service, core)

  app.get(`${LIVE}/config`, () => ({ player: playerConfig, screen: screenConfig }))

  accounts.onDelete((userId) => {
    const rooms = db.rows<RoomRow>`
      select live_rooms.* from live_rooms join live_members on roomId = id
      where userId = ${userId} and present and status = 'live'`
    // Exits run before the deletes below, because the query finds the rooms through the membership
    // rows.
    for (const room of rooms) core.exit(room, userId)
    db.run`delete from live_lines where userId = ${userId}`
    db.run`delete from live_members where userId = ${userId}`
    db.run`delete from live_reports where reporterId = ${userId}`
    // This covers hosted rooms of every status, not just live ones.
    db.run`delete from live_rooms where hostUserId = ${userId}`
  })

  return {
    byCode: core.byCode,
    byId: core.byId,
    members: (roomId) => core.membersOf(roomId).map(({ userId }) => userId),
    isMuted: (roomId, userId) => Boolean(core.memberOf(roomId, userId)?.chatMuted),
    ofGroup: (convId) =>
      db.rows<RoomRow>`
        select * from live_rooms where groupId = ${convId} and status = 'live'`.filter(
        ({ hostUserId }) => service.chat.role(convId, hostUserId), // the host may have been removed from the group
      ),
    isInRoomOfGroup: (convId, userId) =>
      db.row`
        select 1 from live_rooms join live_members on roomId = id
        where groupId = ${convId} and status = 'live' and userId = ${userId} and present` !==
      undefined,
    postMessage(roomId, line) {
      // The kind comes after the spread so that it overrides the caller's value: "redpacket"
      // stays, and any other kind is posted as "system".
      core.say(roomId, { ...line, kind: line.kind === 'redpacket' ? 'redpacket' : 'system' })
    },
    push: core.push,
  }
}
