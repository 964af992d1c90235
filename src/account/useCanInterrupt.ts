import { useSession } from './session'
import type { SheetsState } from './sessionState'

/** Nothing may cover the sign-in or a recovery code, which is shown only once. */
const canInterrupt = ({ showOnboarding, showRecovery, pendingShowCode }: SheetsState) =>
  !showOnboarding && !showRecovery && pendingShowCode === null

export const useCanInterrupt = () => useSession(canInterrupt)

/** Runs `work` as soon as neither is open. Returns a function that cancels it. */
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
