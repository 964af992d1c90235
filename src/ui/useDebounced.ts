import { useEffect, useState } from 'react'

/** The trimmed text as it was when the typing last rested; empty at once when nothing is left. */
export function useDebounced(text: string, restMs: number): string {
  const words = text.trim()
  const [rested, setRested] = useState(words)

  useEffect(() => {
    const timer = setTimeout(() => setRested(words), restMs)
    return () => clearTimeout(timer)
  }, [words, restMs])

  return words && rested
}
