import { useEffect, useImperativeHandle, useRef } from 'react'
import type { DappViewProps } from './DappView.types'
import { originOf } from './originOf'

/** The page may do what it likes in its frame, but not lead the app itself elsewhere. */
const ALLOWED = 'allow-scripts allow-same-origin allow-forms allow-modals allow-popups'

type FromPage = { zelvian: 'opened' | 'message' | 'window'; url?: string; text?: string } | null

/**
 * A page of somebody else. A browser lets nobody put scripts into it: a page that wants the wallet
 * loads /dapps/wallet.js, which runs what the app sends. Other pages just show.
 */
export function DappView({ ref, url, firstScript, ...props }: DappViewProps) {
  const frame = useRef<HTMLIFrameElement>(null)
  const latest = useRef({ firstScript, ...props })
  latest.current = { firstScript, ...props }
  /** Addresses that pages of this frame told, up to the one that shows. */
  const visited = useRef<string[]>([])

  function send(script: string, origin = originOf(visited.current.at(-1) ?? '')) {
    if (origin) frame.current?.contentWindow?.postMessage({ zelvian: 'run', script }, origin)
  }
  const replace = (address: string) => frame.current?.contentWindow?.location.replace(address)

  useImperativeHandle(ref, () => ({
    inject: send,
    reload: () => (visited.current.length ? send('location.reload()') : replace(url)),
    goBack() {
      const before = visited.current.at(-2)
      if (before) replace(before)
    },
  }))

  useEffect(() => {
    function onMessage({ source, origin, data }: MessageEvent<FromPage>) {
      if (source !== frame.current?.contentWindow) return
      const { current } = latest
      if (data?.zelvian === 'message') return current.onMessage(String(data.text), originOf(origin))
      const address = String(data?.url)
      if (data?.zelvian === 'window') return current.onNewWindow(address)
      // A page tells its own address, and could claim to be another site.
      if (data?.zelvian !== 'opened' || originOf(address) !== origin) return
      const known = visited.current
      if (known.at(-2) === address) known.pop()
      else if (known.at(-1) !== address) known.push(address)
      current.onNavigate(address, known.length > 1)
      send(current.firstScript(address), origin)
    }
    window.addEventListener('message', onMessage)
    return () => window.removeEventListener('message', onMessage)
  }, [])

  return (
    <iframe
      ref={frame}
      // A script address would run as the app itself.
      src={/^https?:/i.test(url) ? url : undefined}
      title={url}
      sandbox={`${ALLOWED} allow-popups-to-escape-sandbox`}
      allow="clipboard-write"
      style={{ flex: 1, width: '100%', border: 0, backgroundColor: '#fff' }}
    />
  )
}
