import { useSession } from './session'
import type { SheetsState } from './sessionState'

/** Nothing lies on a recovery code, which shows only once, nor on the sign-in before it. */
const isUndisturbed = ({ showOnboarding, showRecovery, pendingShowCode }: SheetsState) =>
  !showOnboarding && !showRecovery && pendingShowCode === null

export const useIsUndisturbed = () => useSession(isUndisturbed)

/** Now, or as soon as neither of them is open. Answers how to give it up. */
export function onceUndisturbed(work: () => void): () => void {
  const look = (session: SheetsState) => {
    if (!isUndisturbed(session)) return
    stop()
    work()
  }
  const stop = useSession.subscribe(look)
  look(useSession.getState())
  return stop
}
