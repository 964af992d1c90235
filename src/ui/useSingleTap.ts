import { useRef } from 'react'

/** Ignores further taps until the next render: a busy phone delivers several at once. */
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
