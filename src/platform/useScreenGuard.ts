import { allowScreenCaptureAsync, preventScreenCaptureAsync } from 'expo-screen-capture'
import { useLayoutEffect, useState } from 'react'
import { Platform } from 'react-native'
import { create } from 'zustand'

/** Number of visible secrets. */
const useHolders = create<number>()(() => 0)
let blocked = Promise.resolve()

/**
 * Blocks screenshots and recordings until `unblock` has been called for each call. Resolves when
 * the block is active, or if the device doesn't support it.
 */
function block(): Promise<void> {
  useHolders.setState((count) => count + 1)
  if (useHolders.getState() === 1) blocked = preventScreenCaptureAsync().catch(() => {})
  return blocked
}

function unblock() {
  useHolders.setState((count) => count - 1)
  if (useHolders.getState() === 0) allowScreenCaptureAsync().catch(() => {})
}

/** Whether the app has to hide a secret from a shared screen. Phones do this by themselves. */
export const useIsSecretExposed = () => useHolders((count) => Platform.OS === 'web' && count > 0)

/** Screen capture protection: blocks screenshots while the component shows a secret. Returns whether the block is active. */
export function useScreenGuard(on = true): boolean {
  const [isInForce, setInForce] = useState(false)
  // Runs before the secret is painted, because viewers of a shared screen see every frame.
  useLayoutEffect(() => {
    if (!on) return
    let isCurrent = true
    block().then(() => isCurrent && setInForce(true))
    return () => {
      isCurrent = false
      setInForce(false)
      unblock()
    }
  }, [on])
  return isInForce
}
