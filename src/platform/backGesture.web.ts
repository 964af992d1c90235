import { useEffect, useLayoutEffect, useRef } from 'react'
import type { UseBackCloses, UseBackGesture } from './backGesture.types'

/** The `history.state` of the additional entry. */
const AHEAD = 'ahead'

type Closer = { height: number; close(): void }

/** Sorted by z-index, and by opening time if that is equal. */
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
    // The app adds one entry to the history. Leaving it is the back action. It survives a reload.
    const isAhead = () => history.state === AHEAD
    const pushEntry = () => {
      if (!isAhead()) history.pushState(AHEAD, '')
    }
    const onBack = () => {
      if (isAhead()) return
      if (closeTop() || latest.current()) pushEntry()
      else history.back()
    }
    pushEntry()
    window.addEventListener('popstate', onBack)
    // If the app was the first page, the user stays in it.
    const signs = ['pointerdown', 'keydown'] as const
    for (const sign of signs) window.addEventListener(sign, pushEntry, true)
    return () => {
      window.removeEventListener('popstate', onBack)
      for (const sign of signs) window.removeEventListener(sign, pushEntry, true)
    }
  }, [])
}
