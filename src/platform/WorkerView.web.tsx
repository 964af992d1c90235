import { useImperativeHandle, useLayoutEffect, useRef } from 'react'
import type { WorkerViewProps } from './WorkerView.types'

type Page = Window & { ReactNativeWebView?: { postMessage(text: string): void } }

declare global {
  interface Window {
    /** A key-worker page calls it from its first script, before anything else runs in it. */
    __vxPrepareFrame?: (page: Window) => void
  }
}

const RELOAD_AFTER_MS = 5_000

const frames = new Map<HTMLIFrameElement, (page: Page) => void>()

if (typeof window !== 'undefined') {
  window.__vxPrepareFrame = (page) => {
    for (const [frame, prepare] of frames) {
      if (frame.contentWindow === page && page.location.origin === location.origin) prepare(page)
    }
  }
}

function run(page: Page, script: string) {
  const element = page.document.createElement('script')
  element.textContent = script
  page.document.documentElement.append(element)
  element.remove()
}

/** A page that works unseen. Nothing it keeps outlives it. */
export function WorkerView({ ref, url, firstScript, onMessage, onGone }: WorkerViewProps) {
  const frame = useRef<HTMLIFrameElement>(null)
  const latest = useRef({ onMessage, onGone })
  latest.current = { onMessage, onGone }

  useImperativeHandle(ref, () => ({
    inject(script) {
      const page = frame.current?.contentWindow
      if (page) run(page, script)
    },
  }))

  useLayoutEffect(() => {
    const element = frame.current
    if (!element) return
    let prepared = false
    let reload: ReturnType<typeof setTimeout> | undefined

    frames.set(element, (page) => {
      // The page was there before and has started anew: what it was working on is lost.
      if (prepared) return latest.current.onGone()
      prepared = true
      page.ReactNativeWebView = {
        postMessage: (text) =>
          queueMicrotask(() => {
            if (frames.has(element)) latest.current.onMessage(String(text))
          }),
      }
      run(page, firstScript)
    })

    const onLoad = () => {
      if (!prepared) reload = setTimeout(() => latest.current.onGone(), RELOAD_AFTER_MS)
    }
    element.addEventListener('load', onLoad)
    return () => {
      frames.delete(element)
      element.removeEventListener('load', onLoad)
      clearTimeout(reload)
    }
  }, [firstScript])

  return (
    <iframe
      ref={frame}
      src={url}
      title="Key worker"
      aria-hidden
      tabIndex={-1}
      style={{ width: '100%', height: '100%', border: 0, opacity: 0.01 }}
    />
  )
}
