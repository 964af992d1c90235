import { useEffect } from 'react'
import { Platform } from 'react-native'

/**
 * Calls the listener with the name of each pressed key, such as "7" or "Backspace". Ignores keys while a
 * sheet is open or a field has the focus. Only for browsers: phones use the keypad on the screen.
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
