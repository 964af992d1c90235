import { useSession } from '../../account/session'
import type { LiveSeat } from '../../api/live'
import { isManagerRole } from '../store/records'
import { useLive } from '../useLive'

/** Returns the user's own id. */
export function useMyId(): number | null {
  const userId = useSession(({ user }) => user?.id)
  return useLive(({ myId }) => myId) ?? userId ?? null
}

/** Returns the user's own seat. Most listeners have none. */
export function useMySeat(): LiveSeat | undefined {
  const myId = useMyId()
  return useLive(({ seats }) => seats.find(({ userId }) => userId === myId))
}

/** Returns whether the user can control the media player. */
export function useCanControl(): boolean {
  const myRole = useLive((live) => live.myRole)
  return !!useMySeat()?.canPresent || isManagerRole(myRole)
}
