import { type ReactNode, useEffect, useState } from 'react'

/** Renders less important content one frame after the rest of the screen, which appears sooner. */
export function NextFrame({ children }: { children: ReactNode }) {
  const [isReady, setIsReady] = useState(false)

  // Not `useDeferredValue`, because any other update would delay it further.
  useEffect(() => {
    const frame = requestAnimationFrame(() => setIsReady(true))
    return () => cancelAnimationFrame(frame)
  }, [])

  return isReady && children
}
