/*
 * Shows a page of the service in an iframe and imitates what the phone web view offers: globals, a
 * message channel, a check before navigations, and going back. `onStart` prepares each page, and
 * `onLoad` records its address in the list that `goBack` reads.
 */
import { useImperativeHandle, useRef } from 'react'
import type { ServicePageType } from './ServicePage.types'
import { useOwnFrame } from './useOwnFrame.web'

export const ServicePage: ServicePageType = ({ ref, url, ...props }) => {
  const frame = useRef<HTMLIFrameElement>(null)
  // Listeners inside the page outlive a render, so they read the callbacks from here.
  const latest = useRef(props)
  latest.current = props

  /** The visited pages, the current one last. */
  const visited = useRef<string[]>([])

  useImperativeHandle(ref, () => ({
    goBack() {
      // With fewer than two visited pages, nothing happens. The list stays as it is until the
      // earlier page has loaded.
      const before = visited.current.at(-2)
      if (before) frame.current?.contentWindow?.location.replace(before)
    },
  }))

  useOwnFrame(frame, {
    onStart(page) {
      Object.assign(page, props.globals)
      page.ReactNativeWebView = { postMessage: (text) => latest.current.onMessage(String(text)) }
      page.navigation?.addEventListener('navigate', (event) => {
        const { url: address } = event.destination
        const allowed = latest.current.allows(address)
        // The `replace` below raises this event again, now with the type `replace`, and that
        // second round ends here.
        if (allowed && event.navigationType !== 'push') return
        event.preventDefault()
        // Adds no entry to the browser's history, so that the back button always controls the app.
        if (allowed) page.location.replace(address)
      })
    },
    onLoad(hasStarted) {
      if (!hasStarted) return props.onFailed()
      const address = frame.current?.contentDocument?.URL ?? ''
      // Arriving at the last page but one counts as going back: with [A, B], loading A leaves [A].
      // Reloading B changes nothing.
      if (visited.current.at(-2) === address) visited.current.pop()
      else if (visited.current.at(-1) !== address) visited.current.push(address)
      props.onShown()
    },
  })

  return (
    <iframe
      ref={frame}
      src={url}
      title={url}
      // The page must not navigate the app's own page.
      sandbox="allow-scripts allow-same-origin allow-forms"
      style={{ flex: 1, width: '100%', border: 0 }}
    />
  )
}
