import { type ReactNode, useEffect, useState } from 'react'

/** The least of a screen comes right after the rest, which is there sooner. */
export function NextFrame({ children }: { children: ReactNode }) {
  const [isTime, setIsTime] = useState(false)

  // React's deferred values come last of all: whatever arrives meanwhile goes before them.
  useEffect(() => {
    const frame = requestAnimationFrame(() => setIsTime(true))
    return () => cancelAnimationFrame(frame)
  }, [])

  return isTime && children
}
