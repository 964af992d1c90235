import { type RefObject, useLayoutEffect, useRef } from 'react'

export type OwnPage = Window & { ReactNativeWebView?: { postMessage(text: string): void } }

type Listener = {
  /** Before anything else runs in the page. */
  onStart(page: OwnPage): void
  /** Whether it was one of these pages that loaded, and not the browser's or the service's excuse. */
  onLoad(hasStarted: boolean): void
}

/** Hears of the pages in a frame whose first script sends "pagestart": only one of our own origin reaches it. */
export function useOwnFrame(frame: RefObject<HTMLIFrameElement | null>, listener: Listener) {
  const latest = useRef(listener)
  latest.current = listener

  useLayoutEffect(() => {
    const element = frame.current
    if (!element) return
    let hasStarted = false
    function onStart() {
      hasStarted = true
      latest.current.onStart(element?.contentWindow as OwnPage)
    }
    const onLoad = () => latest.current.onLoad(hasStarted)
    element.addEventListener('pagestart', onStart)
    element.addEventListener('load', onLoad)
    return () => {
      element.removeEventListener('pagestart', onStart)
      element.removeEventListener('load', onLoad)
    }
  }, [frame])
}
