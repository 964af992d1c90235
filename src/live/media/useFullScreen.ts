import { useEffect, useState } from 'react'

/** On phones only the last view that was mounted shows the picture. */
const FADED_MS = 250

/**
 * A view that can also be shown in full screen. Use `generation` as the key of the inline view: it is
 * mounted again after full screen, which restores the picture.
 */
export function useFullScreen() {
  const [isFull, setFull] = useState(false)
  const [generation, setGeneration] = useState(0)
  const [wasFull, setWasFull] = useState(false)
  useEffect(() => {
    if (isFull || !wasFull) return
    const timer = setTimeout(() => {
      setWasFull(false)
      setGeneration((before) => before + 1)
    }, FADED_MS)
    return () => clearTimeout(timer)
  }, [isFull, wasFull])

  return {
    isFull,
    generation,
    open() {
      setWasFull(true)
      setFull(true)
    },
    close: () => setFull(false),
  }
}
