import { useEffect, useState } from 'react'

/** On phones the picture goes with the view that showed it last. */
const FADED_MS = 250

/**
 * A view that can also be seen over the whole screen. `generation` is the inline view's key: once the
 * large one is gone it is built anew, which brings the picture back.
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
