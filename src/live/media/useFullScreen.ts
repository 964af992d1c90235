import { useEffect, useState } from 'react'

/** Duration of the closing animation. On phones, only the last mounted view shows the picture. */
const FADE_OUT_MS = 250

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
    }, FADE_OUT_MS)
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
