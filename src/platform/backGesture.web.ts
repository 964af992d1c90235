import { useEffect, useLayoutEffect, useRef } from 'react'
import type { UseBackCloses, UseBackGesture } from './backGesture.types'

/** The state of the browser's entry ahead of the page. */
const AHEAD = 'ahead'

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
    // One entry of our own ahead of the page: going back from it is the back action. It is still there
    // when the page is loaded again.
    const isAhead = () => history.state === AHEAD
    const stepAhead = () => {
      if (!isAhead()) history.pushState(AHEAD, '')
    }
    const onBack = () => {
      if (isAhead()) return
      if (closeTop() || latest.current()) stepAhead()
      else history.back()
    }
    stepAhead()
    window.addEventListener('popstate', onBack)
    // Where nothing lies before the app, or forward leads to it again, the user goes on.
    const signs = ['pointerdown', 'keydown'] as const
    for (const sign of signs) window.addEventListener(sign, stepAhead, true)
    return () => {
      window.removeEventListener('popstate', onBack)
      for (const sign of signs) window.removeEventListener(sign, stepAhead, true)
    }
  }, [])
}
