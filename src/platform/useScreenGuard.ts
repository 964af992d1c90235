import { allowScreenCaptureAsync, preventScreenCaptureAsync } from 'expo-screen-capture'
import { useLayoutEffect, useState } from 'react'
import { Platform } from 'react-native'
import { create } from 'zustand'

/** How many secrets are shown now. */
const useHolders = create<number>()(() => 0)
let inForce = Promise.resolve()

/**
 * Keeps the app's windows off screenshots and recordings while at least one has it on. Ends when that is in
 * force, or when the device cannot do it, as no browser can: the screen shows either way.
 */
function hold(): Promise<void> {
  useHolders.setState((count) => count + 1)
  if (useHolders.getState() === 1) inForce = preventScreenCaptureAsync().catch(() => {})
  return inForce
}

function letGo() {
  useHolders.setState((count) => count - 1)
  if (useHolders.getState() === 0) allowScreenCaptureAsync().catch(() => {})
}

/** Whether the app itself has to hide something from a shared screen. Phones leave guarded windows black. */
export const useIsSecretExposed = () => useHolders((count) => Platform.OS === 'web' && count > 0)

/** Blocks screen capture while the caller shows a secret. Answers whether that is in force. */
export function useScreenGuard(on = true): boolean {
  const [isInForce, setInForce] = useState(false)
  // Before the secret is drawn: whoever watches a shared screen sees every picture of it.
  useLayoutEffect(() => {
    if (!on) return
    let isCurrent = true
    hold().then(() => isCurrent && setInForce(true))
    return () => {
      isCurrent = false
      setInForce(false)
      letGo()
    }
  }, [on])
  return isInForce
}
