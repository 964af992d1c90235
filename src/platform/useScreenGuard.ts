import { useLayoutEffect, useState } from 'react'
import { screenGuard } from './screenGuard'

/** Blocks screen capture while the caller shows a secret. Answers whether that is in force. */
export function useScreenGuard(on = true): boolean {
  const [isInForce, setInForce] = useState(false)
  // Before the secret is drawn: whoever watches a shared screen sees every picture of it.
  useLayoutEffect(() => {
    if (!on) return
    let isCurrent = true
    screenGuard.enable().then(() => isCurrent && setInForce(true))
    return () => {
      isCurrent = false
      setInForce(false)
      screenGuard.disable()
    }
  }, [on])
  return isInForce
}
