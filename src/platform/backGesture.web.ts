import { useEffect, useLayoutEffect, useRef } from 'react'
import type { UseBackCloses, UseBackGesture } from './backGesture.types'

type Closer = { height: number; close(): void }

/** The lowest first, and what was opened last after what lies at the same height. */
const closers: Closer[] = []

function closeTop(): boolean {
  const top = closers.at(-1)
  top?.close()
  return top !== undefined
}

export const useBackCloses: UseBackCloses = (close, height = 0) => {
  const latest = useRef(close)
  latest.current = close
  const active = close !== null

  useLayoutEffect(() => {
    if (!active) return
    const closer = { height, close: () => latest.current?.() }
    closers.push(closer)
    closers.sort((a, b) => a.height - b.height)
    return () => void closers.splice(closers.indexOf(closer), 1)
  }, [active, height])
}

export const useBackGesture: UseBackGesture = (goBack) => {
  const latest = useRef(goBack)
  latest.current = goBack

  useEffect(() => {
    // One entry of our own ahead of the page: going back from it is the back action.
    const stepAhead = () => history.pushState(null, '')
    const onBack = () => {
      if (closeTop() || latest.current()) return stepAhead()
      window.removeEventListener('popstate', onBack)
      history.back()
    }
    stepAhead()
    window.addEventListener('popstate', onBack)
    return () => window.removeEventListener('popstate', onBack)
  }, [])
}
