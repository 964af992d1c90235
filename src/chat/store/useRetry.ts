import { useEffect, useRef } from 'react'
import { addRetry, scheduleRetry } from './retry'

/** Repeats a request until its data has arrived. */
export function useRetry(isMissing: boolean, load: () => unknown) {
  const latest = useRef(load)
  latest.current = load
  useEffect(() => {
    if (!isMissing) return
    scheduleRetry()
    return addRetry(() => {
      void latest.current()
      return true
    })
  }, [isMissing])
}
