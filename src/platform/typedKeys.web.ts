/*
 * Passes key presses in the browser window to a listener. The handler is replaced whenever the
 * listener changes, so a function created anew in each render subscribes again each time.
 */
import { useEffect } from 'react'
import type { UseTypedKeys } from './typedKeys.types'

export const useTypedKeys: UseTypedKeys = (listener) => {
  useEffect(() => {
    if (!listener) return
    const hear = ({ key, target, ctrlKey, metaKey, altKey }: KeyboardEvent) => {
      const isTaken = (target as Element).matches('input, textarea')
      const isCovered = document.querySelector('[aria-modal="true"]') !== null
      // Ctrl, Cmd and Alt mark shortcuts: Ctrl+7 must not count as "7". Shift is let through.
      if (!isTaken && !isCovered && !ctrlKey && !metaKey && !altKey) listener(key)
    }
    window.addEventListener('keydown', hear)
    return () => window.removeEventListener('keydown', hear)
  }, [listener])
}
