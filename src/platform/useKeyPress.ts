import { useEffect } from 'react'
import { Platform } from 'react-native'

/**
 * Calls the listener with the name of each pressed key, such as "7" or "Backspace". Ignores keys while a
 * sheet is open or a field has the focus. Only for browsers: phones use the keypad on the screen.
 */
export function useKeyPress(listener: ((key: string) => void) | null) {
  useEffect(() => {
    if (!listener || Platform.OS !== 'web') return
    const onKeyDown = ({ key, target, ctrlKey, metaKey, altKey }: KeyboardEvent) => {
      const isInField = (target as Element).matches('input, textarea')
      const isCovered = document.querySelector('[aria-modal="true"]') !== null
      if (!isInField && !isCovered && !ctrlKey && !metaKey && !altKey) listener(key)
    }
    window.addEventListener('keydown', onKeyDown)
    return () => window.removeEventListener('keydown', onKeyDown)
  }, [listener])
}
