import { useSession } from './session'
import type { SheetsState } from './sessionState'

/** Nothing lies on a recovery code, which shows only once, nor on the sign-in before it. */
const canInterrupt = ({ showOnboarding, showRecovery, pendingShowCode }: SheetsState) =>
  !showOnboarding && !showRecovery && pendingShowCode === null

export const useCanInterrupt = () => useSession(canInterrupt)

/** Now, or as soon as neither of them is open. Answers how to give it up. */
export function whenCanInterrupt(work: () => void): () => void {
  const look = (session: SheetsState) => {
    if (!canInterrupt(session)) return
    stop()
    work()
  }
  const stop = useSession.subscribe(look)
  look(useSession.getState())
  return stop
}
