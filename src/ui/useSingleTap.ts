import { useRef } from 'react'

/** Taps that waited for a busy phone arrive together, before the button is drawn anew: one counts. */
export function useSingleTap(onPress?: () => void) {
  const taken = useRef(false)
  return () => {
    if (taken.current) return
    taken.current = true
    setTimeout(() => {
      taken.current = false
    })
    onPress?.()
  }
}
