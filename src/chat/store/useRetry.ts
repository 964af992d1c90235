import { useEffect, useRef } from 'react'
import { addRetry, scheduleRetry } from './retry'

/** What did not come is asked for again until it does. */
export function useRetry(isMissing: boolean, ask: () => unknown) {
  const latest = useRef(ask)
  latest.current = ask
  useEffect(() => {
    if (!isMissing) return
    scheduleRetry()
    return addRetry(() => {
      void latest.current()
      return true
    })
  }, [isMissing])
}
