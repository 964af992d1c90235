import { useImperativeHandle, useLayoutEffect, useRef } from 'react'
import type { ServicePageType } from './ServicePage.types'

type Page = Window & { ReactNativeWebView?: { postMessage(text: string): void } }

export const ServicePage: ServicePageType = ({ ref, url, ...props }) => {
  const frame = useRef<HTMLIFrameElement>(null)
  const latest = useRef(props)
  latest.current = props

  // Pages in a frame share the browser's history: it has stepped back before the app hears of it.
  useImperativeHandle(ref, () => ({ goBack() {} }))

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
        if (!latest.current.allows(event.destination.url)) event.preventDefault()
      })
    }
    const onLoad = () => (started ? latest.current.onShown() : latest.current.onFailed())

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
