import { useEffect, useRef } from 'react'
import { useChat } from './useChat'

/** What did not come is asked for again as soon as the service is heard. */
export function useHeardAgain(isMissing: boolean, ask: () => unknown) {
  const latest = useRef(ask)
  latest.current = ask
  useEffect(() => {
    if (!isMissing) return
    return useChat.subscribe((now, before) => {
      if (now.signsOfLife > before.signsOfLife) void latest.current()
    })
  }, [isMissing])
}
