import { useSession } from './session'
import type { SheetsState } from './sessionState'

/** Nothing may cover the sign-in or a recovery code, which is shown only once. */
const canInterrupt = ({ showOnboarding, showRecovery, pendingShowCode }: SheetsState) =>
  !showOnboarding && !showRecovery && pendingShowCode === null

export const useCanInterrupt = () => useSession(canInterrupt)

/** Runs `callback` as soon as neither is open. Returns a function that cancels it. */
export function whenCanInterrupt(callback: () => void): () => void {
  const check = (session: SheetsState) => {
    if (!canInterrupt(session)) return
    stop()
    callback()
  }
  const stop = useSession.subscribe(check)
  check(useSession.getState())
  return stop
}
