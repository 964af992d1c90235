import { useEffect, useRef } from 'react'
import { addNeed, tryAgainSoon } from './tryAgain'

/** What did not come is asked for again until it does. */
export function useTryAgain(isMissing: boolean, ask: () => unknown) {
  const latest = useRef(ask)
  latest.current = ask
  useEffect(() => {
    if (!isMissing) return
    tryAgainSoon()
    return addNeed(() => {
      void latest.current()
      return true
    })
  }, [isMissing])
}
