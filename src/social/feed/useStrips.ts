import { create } from 'zustand'
import { useSession } from '../../account/session'
import { type GroupSummary, Im } from '../../api/im'
import { Live, type LiveRoomInfo } from '../../api/live'

type Strips = {
  /** Live now. */
  rooms: LiveRoomInfo[]
  /** Recommended, joined ones included. */
  groups: GroupSummary[]
  load(): Promise<void>
}

const none = { rooms: [], groups: [] }

/** What the feed recommends between its posts. */
export const useStrips = create<Strips>()((set) => {
  useSession.subscribe(({ user }, { user: before }) => {
    if (user?.id !== before?.id) set(none)
  })
  return {
    ...none,
    async load() {
      const { user } = useSession.getState()
      // One that fails is left out; the feed does without.
      const [hall, recommended] = await Promise.all([
        Live.hall().catch(() => null),
        user && Im.recommendedGroups().catch(() => null),
      ])
      if (useSession.getState().user?.id !== user?.id) return
      set({ rooms: hall?.rooms ?? [], groups: recommended?.groups ?? [] })
    },
  }
})

/** The room in which a user is live now. */
export const liveCodeOf = (rooms: readonly LiveRoomInfo[], userId: number): string | undefined =>
  rooms.find(({ hostUserId }) => Number(hostUserId) === userId)?.code
