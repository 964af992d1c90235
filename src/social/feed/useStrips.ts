import { create } from 'zustand'
import { useSession } from '../../account/session'
import { type GroupSummary, Im } from '../../api/im'
import { Live, type LiveRoomInfo } from '../../api/live'
import { Radar, type RadarSignal } from '../../api/social'

type Strips = {
  /** Live now. */
  rooms: LiveRoomInfo[]
  /** Recommended, joined ones included. */
  groups: GroupSummary[]
  /** What tracked traders did last: one each, newest first. */
  signals: RadarSignal[]
  /** Whether there is no more to wait for: what came in later would push the posts under the finger. */
  isSettled: boolean
  load(): Promise<void>
}

const none = { rooms: [], groups: [], signals: [], isSettled: false }
/** Posts wait for nothing longer. */
const MAX_WAIT_MS = 1000

/** So many trades are looked through, and so many traders shown. */
const LOOKED_AT = 50
const MAX_SIGNALS = 10

/** What the feed recommends between its posts. */
export const useStrips = create<Strips>()((set) => {
  useSession.subscribe(({ user }, { user: before }) => {
    if (user?.id !== before?.id) set(none)
  })
  return {
    ...none,
    async load() {
      const { user } = useSession.getState()
      setTimeout(set, MAX_WAIT_MS, { isSettled: true })
      // Of one that fails, what was there stays.
      const [hall, recommended, radar] = await Promise.all([
        Live.hall().catch(() => null),
        user && Im.recommendedGroups().catch(() => null),
        Radar.feed({ limit: LOOKED_AT }).catch(() => null),
      ])
      if (useSession.getState().user?.id !== user?.id) return
      set({
        isSettled: true,
        ...(hall && { rooms: hall.rooms ?? [] }),
        ...(recommended && { groups: recommended.groups ?? [] }),
        ...(radar && { signals: latestOfEach(radar.items ?? []).slice(0, MAX_SIGNALS) }),
      })
    },
  }
})

/** They trade all day long: one trade of each is news, all of them would bury the posts. */
function latestOfEach(signals: readonly RadarSignal[]): RadarSignal[] {
  const seen = new Set<number | undefined>()
  return signals.filter(({ trader }) => !seen.has(trader?.id) && seen.add(trader?.id))
}

/** The room in which a user is live now. */
export const liveCodeOf = (rooms: readonly LiveRoomInfo[], userId: number): string | undefined =>
  rooms.find(({ hostUserId }) => Number(hostUserId) === userId)?.code
