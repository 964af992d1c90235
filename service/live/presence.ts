import type { Service } from '../context'
import { runPeriodically } from '../runPeriodically'
import { type Core, nowSec } from './core'
import type { MemberRow, RoomRow } from './tables'

const CHECK_INTERVAL_MS = 2000
/** The app reconnects after 31, 61, 91 and 121 seconds. */
const RECONNECT_TIMEOUT_MS = 70_000
/** After this time a co-host becomes the host, or the room ends. */
const HOST_RECONNECT_TIMEOUT_MS = 130_000
/** After this time the host can open another room. */
const HOST_AWAY_MS = 15_000

/** Removes disconnected members and ends rooms at their time limit. `also` runs at the same interval. */
export function presence(service: Service, core: Core, also: () => void) {
  const { db } = service
  const missing = new Map<string, number>()
  const key = (roomId: number, userId: number) => `${roomId}:${userId}`

  function lookFor({ roomId, userId, role }: MemberRow) {
    const place = key(roomId, userId)
    if (core.hears(roomId, userId)) return void missing.delete(place)
    const since = missing.get(place) ?? Date.now()
    missing.set(place, since)
    const timeoutMs = role === 'host' ? HOST_RECONNECT_TIMEOUT_MS : RECONNECT_TIMEOUT_MS
    if (Date.now() - since < timeoutMs) return
    missing.delete(place)
    const room = core.byId(roomId)
    if (!room) return
    if (role !== 'listener') core.announce(roomId, userId, '{name} 已离线,已自动下麦')
    if (role === 'host') core.loseHost(room)
    else core.exit(room, userId)
  }

  function round() {
    const rooms = db.rows<RoomRow>`select * from live_rooms where status = 'live'`
    for (const { id, endsAt } of rooms) {
      if (endsAt && endsAt <= nowSec()) core.end(id)
      else for (const member of core.membersOf(id)) lookFor(member)
    }
    also()
  }

  runPeriodically(
    service,
    CHECK_INTERVAL_MS,
    async () => round(),
    'Live rooms wait for the next round',
  )

  return {
    isAway(roomId: number, userId: number) {
      const since = missing.get(key(roomId, userId))
      return since !== undefined && Date.now() - since >= HOST_AWAY_MS
    },
  }
}
