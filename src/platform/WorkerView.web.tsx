/*
 * Runs a worker page in a nearly transparent iframe and exchanges scripts and messages with it.
 * `onStart` installs the message channel and then runs the first script, `inject` runs later ones,
 * and a page that starts twice or fails to load is reported through `onGone`.
 */
import { useEffect, useImperativeHandle, useRef } from 'react'
import { type OwnPage, useOwnFrame } from './useOwnFrame.web'
import type { WorkerViewProps } from './WorkerView.types'

const RELOAD_AFTER_MS = 5_000

function run(page: Window, script: string) {
  // An inline script runs synchronously when it is appended, so the element can go right
  // afterwards.
  const element = page.document.createElement('script')
  element.textContent = script
  page.document.documentElement.append(element)
  element.remove()
}

/** A hidden page. Its storage is deleted when it ends. */
export function WorkerView({ ref, url, firstScript, onMessage, onGone }: WorkerViewProps) {
  const frame = useRef<HTMLIFrameElement>(null)
  const latest = useRef({ onMessage, onGone })
  latest.current = { onMessage, onGone }
  const prepared = useRef<OwnPage>(null)
  const reload = useRef<ReturnType<typeof setTimeout>>(undefined)
  // An unmounted view must not report a failure later.
  useEffect(() => () => clearTimeout(reload.current), [])

  useImperativeHandle(ref, () => ({
    inject(script) {
      const page = frame.current?.contentWindow
      if (page) run(page, script)
    },
  }))

  useOwnFrame(frame, {
    onStart(page) {
      // The page has reloaded, so its pending tasks are lost.
      if (prepared.current) return onGone()
      prepared.current = page
      // Has to exist before the first script runs, which may already post messages.
      page.ReactNativeWebView = {
        postMessage: (text) =>
          queueMicrotask(() => {
            // The microtask delivers after the posting script has finished. By then the view may
            // be unmounted, and its message is dropped.
            if (frame.current) latest.current.onMessage(String(text))
          }),
      }
      run(page, firstScript)
    },
    onLoad(hasStarted) {
      // The pause keeps a page that can't load from being mounted again in a rapid loop.
      if (!hasStarted) reload.current = setTimeout(() => latest.current.onGone(), RELOAD_AFTER_MS)
    },
  })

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
