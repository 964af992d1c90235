import { useEffect, useState } from 'react'

/** Returns the trimmed text after typing has paused for `delayMs`. An empty text is returned at once. */
export function useDebounced(text: string, delayMs: number): string {
  const trimmed = text.trim()
  const [debounced, setDebounced] = useState(trimmed)

  useEffect(() => {
    const timer = setTimeout(() => setDebounced(trimmed), delayMs)
    return () => clearTimeout(timer)
  }, [trimmed, delayMs])

  return trimmed && debounced
}
