import { useEffect } from 'react'
import { Platform } from 'react-native'

/**
 * Hears each key of a keyboard by its name, such as "7" or "Backspace", while there is a listener, no
 * sheet is open and no field takes what is typed. Phones have the keys that the app draws.
 */
export function useKeyPress(listener: ((key: string) => void) | null) {
  useEffect(() => {
    if (!listener || Platform.OS !== 'web') return
    const hear = ({ key, target, ctrlKey, metaKey, altKey }: KeyboardEvent) => {
      const isTaken = (target as Element).matches('input, textarea')
      const isCovered = document.querySelector('[aria-modal="true"]') !== null
      if (!isTaken && !isCovered && !ctrlKey && !metaKey && !altKey) listener(key)
    }
    window.addEventListener('keydown', hear)
    return () => window.removeEventListener('keydown', hear)
  }, [listener])
}
