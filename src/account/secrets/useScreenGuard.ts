import { useEffect } from 'react'
import { screenGuard } from '../../platform/screenGuard'

/** Blocks screen capture while the caller shows a secret. */
export function useScreenGuard(on = true) {
  useEffect(() => {
    if (!on) return
    screenGuard.enable()
    return () => screenGuard.disable()
  }, [on])
}
