import { useEffect, useRef } from 'react'
import type { UseBackCloses, UseBackGesture } from './backGesture.types'

/** Sheets and dialogs close at Escape, as they do at a phone's back action. */
function closeTopDialog(): boolean {
  const dialogs = [...document.querySelectorAll('[aria-modal="true"], [data-layer]')]
  // One that is sliding away takes no touches any more.
  const isOpen = (dialog: Element) => getComputedStyle(dialog).pointerEvents !== 'none'
  if (!dialogs.some(isOpen)) return false
  for (const type of ['keydown', 'keyup']) {
    document.dispatchEvent(new KeyboardEvent(type, { key: 'Escape', bubbles: true }))
  }
  return true
}

const closers: (() => void)[] = []

function closeLatest(): boolean {
  const close = closers.at(-1)
  close?.()
  return close !== undefined
}

export const useBackCloses: UseBackCloses = (close) => {
  const latest = useRef(close)
  latest.current = close
  const active = close !== null

  useEffect(() => {
    if (!active) return
    const closer = () => latest.current?.()
    closers.push(closer)
    return () => void closers.splice(closers.indexOf(closer), 1)
  }, [active])
}

export const useBackGesture: UseBackGesture = (goBack) => {
  const latest = useRef(goBack)
  latest.current = goBack

  useEffect(() => {
    // One entry of our own ahead of the page: going back from it is the back action.
    const stepAhead = () => history.pushState(null, '')
    const onBack = () => {
      if (closeTopDialog() || closeLatest() || latest.current()) return stepAhead()
      window.removeEventListener('popstate', onBack)
      history.back()
    }
    stepAhead()
    window.addEventListener('popstate', onBack)
    return () => window.removeEventListener('popstate', onBack)
  }, [])
}
