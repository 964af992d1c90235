import { useRef } from 'react'

/** Ignores further taps until the next render, because a busy phone delivers several at once. */
export function useSingleTap(onPress?: () => void) {
  const isTapped = useRef(false)
  return () => {
    if (isTapped.current) return
    isTapped.current = true
    setTimeout(() => {
      isTapped.current = false
    })
    onPress?.()
  }
}
