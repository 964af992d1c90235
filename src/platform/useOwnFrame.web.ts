import { type RefObject, useLayoutEffect, useRef } from 'react'

export type OwnPage = Window & { ReactNativeWebView?: { postMessage(text: string): void } }

type Listener = {
  /** Called before any other script runs in the page. */
  onStart(page: OwnPage): void
  /** Called with false if an error page of the browser or the service was loaded instead. */
  onLoad(hasStarted: boolean): void
}

/** Handles pages of our own origin in a frame. Their first script sends "pagestart". */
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
