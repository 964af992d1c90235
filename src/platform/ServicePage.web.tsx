import { useImperativeHandle, useLayoutEffect, useRef } from 'react'
import type { ServicePageType } from './ServicePage.types'

type Page = Window & { ReactNativeWebView?: { postMessage(text: string): void } }

export const ServicePage: ServicePageType = ({ ref, url, ...props }) => {
  const frame = useRef<HTMLIFrameElement>(null)
  const latest = useRef(props)
  latest.current = props

  /** The pages of the frame, up to the one that shows. */
  const visited = useRef<string[]>([])

  useImperativeHandle(ref, () => ({
    goBack() {
      const before = visited.current.at(-2)
      if (before) frame.current?.contentWindow?.location.replace(before)
    },
  }))

  useLayoutEffect(() => {
    const element = frame.current
    if (!element) return
    let started = false

    // The page's first script sends this. Only a page of our own origin can reach its frame.
    function onStart() {
      started = true
      const page = element?.contentWindow as Page
      Object.assign(page, latest.current.globals)
      page.ReactNativeWebView = { postMessage: (text) => latest.current.onMessage(String(text)) }
      page.navigation?.addEventListener('navigate', (event) => {
        const { url: address } = event.destination
        const allowed = latest.current.allows(address)
        if (allowed && event.navigationType !== 'push') return
        event.preventDefault()
        // Without an entry in the browser's history, so that going back always reaches the app first.
        if (allowed) page.location.replace(address)
      })
    }

    function onLoad() {
      if (!started) return latest.current.onFailed()
      const address = element?.contentDocument?.URL ?? ''
      if (visited.current.at(-2) === address) visited.current.pop()
      else if (visited.current.at(-1) !== address) visited.current.push(address)
      latest.current.onShown()
    }

    element.addEventListener('pagestart', onStart)
    element.addEventListener('load', onLoad)
    return () => {
      element.removeEventListener('pagestart', onStart)
      element.removeEventListener('load', onLoad)
    }
  }, [])

  return (
    <iframe
      ref={frame}
      src={url}
      title={url}
      // Without leave to lead the app itself elsewhere.
      sandbox="allow-scripts allow-same-origin allow-forms"
      style={{ flex: 1, width: '100%', border: 0 }}
    />
  )
}
