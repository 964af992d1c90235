import { useSession } from '../../account/session'
import type { LiveSeat } from '../../api/live'
import { isManagerRole } from '../store/records'
import { useLive } from '../useLive'

/** My user id. The room's socket tells it; until then the session does. */
export function useMyId(): number | null {
  const userId = useSession(({ user }) => user?.id)
  return useLive(({ myId }) => myId) ?? userId ?? null
}

/** Listeners have none. */
export function useMySeat(): LiveSeat | undefined {
  const myId = useMyId()
  return useLive(({ seats }) => seats.find(({ userId }) => userId === myId))
}

/** Whether I may drive the media player. */
export function useCanControl(): boolean {
  const myRole = useLive((live) => live.myRole)
  return !!useMySeat()?.canPresent || isManagerRole(myRole)
}
