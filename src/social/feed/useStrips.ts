import { create } from 'zustand'
import { useSession } from '../../account/session'
import { type GroupSummary, Im } from '../../api/im'
import { Live, type LiveRoomInfo } from '../../api/live'
import { Radar, type RadarSignal } from '../../api/social'

type Strips = {
  /** Live rooms. */
  rooms: LiveRoomInfo[]
  /** Recommended groups, including joined ones. */
  groups: GroupSummary[]
  /** The latest trade of each tracked trader, newest first. */
  signals: RadarSignal[]
  /** Whether the strips are loaded or late. Later ones would move the posts while the user reads. */
  isSettled: boolean
  load(): Promise<void>
}

const none = { rooms: [], groups: [], signals: [], isSettled: false }
/** Posts appear after this time, even without the strips. */
const MAX_WAIT_MS = 1000

/** Number of trades to load, and of traders to show. */
const LOADED_SIGNALS = 50
const MAX_SIGNALS = 10

/** Recommendations between the posts of the feed. */
export const useStrips = create<Strips>()((set) => {
  useSession.subscribe(({ user }, { user: before }) => {
    if (user?.id !== before?.id) set(none)
  })
  return {
    ...none,
    async load() {
      const { user } = useSession.getState()
      setTimeout(set, MAX_WAIT_MS, { isSettled: true })
      // Keep the last content of a strip that fails to load.
      const [hall, recommended, radar] = await Promise.all([
        Live.hall().catch(() => null),
        user && Im.recommendedGroups().catch(() => null),
        Radar.feed({ limit: LOADED_SIGNALS }).catch(() => null),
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

/** Shows one trade of each trader, because they trade all day and would bury the posts. */
function latestOfEach(signals: readonly RadarSignal[]): RadarSignal[] {
  const seen = new Set<number | undefined>()
  return signals.filter(({ trader }) => !seen.has(trader?.id) && seen.add(trader?.id))
}

/** Returns the code of the room in which the user is live. */
export const liveCodeOf = (rooms: readonly LiveRoomInfo[], userId: number): string | undefined =>
  rooms.find(({ hostUserId }) => Number(hostUserId) === userId)?.code
