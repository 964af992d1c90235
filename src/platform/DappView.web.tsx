import { useEffect, useImperativeHandle, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../i18n/i18n'
import { EmptyState } from '../ui/EmptyState'
import { color } from '../ui/theme'
import type { DappViewProps } from './DappView.types'
import { openUrl } from './links'
import { originOf } from './originOf'
import { ProgressBar } from './ProgressBar'
import { FREE_FRAME } from './WebPage.web'

/** Time for a page to report its wallet script. It does so while loading, and when asked. */
const REPORT_TIMEOUT_MS = 500

type FromPage = {
  zelvian: 'opened' | 'here' | 'message' | 'window'
  url?: string
  text?: string
  name?: string
} | null

/** The service delays the page's own scripts until it has this one. */
const storeScript = (name: string, script: string) =>
  void fetch(`/dapps/first/${name}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ script }),
  }).catch(() => {}) // The page gets the script later, by message.

/**
 * Shows a DApp. Browsers can't inject scripts into pages of other origins, so a DApp that supports the
 * wallet loads /dapps/wallet.js, which runs the app's scripts. Other pages have no wallet.
 */
export function DappView({ ref, url, firstScript, ...props }: DappViewProps) {
  const frame = useRef<HTMLIFrameElement>(null)
  const latest = useRef({ firstScript, ...props })
  latest.current = { firstScript, ...props }
  const [state, setState] = useState<'loading' | 'silent' | 'open'>('loading')
  const reportTimeout = useRef<ReturnType<typeof setTimeout>>(undefined)
  /** URLs reported by the pages of this frame, the current one last. Empty for pages that reported none. */
  const visited = useRef<string[]>([])

  function send(script: string, origin = originOf(visited.current.at(-1) ?? '')) {
    if (origin) frame.current?.contentWindow?.postMessage({ zelvian: 'run', script }, origin)
  }
  const replace = (address: string) => frame.current?.contentWindow?.location.replace(address)

  /** The current page has no wallet script. Its URL is unknown, except for the first page. */
  function showNoWallet() {
    setState('silent')
    const urls = visited.current
    if (urls.length === 0 || urls.at(-1) === '') return
    urls.push('')
    latest.current.onNavigate('', true)
  }

  /** Time for a busy page to answer. */
  function onPageReported() {
    clearTimeout(reportTimeout.current)
    setState('open')
    const urls = visited.current
    if (urls.at(-1) !== '') return
    urls.pop()
    latest.current.onNavigate(urls.at(-1) ?? '', urls.length > 1)
  }

  useImperativeHandle(ref, () => ({
    inject: send,
    reload: () =>
      visited.current.at(-1) ? send('location.reload()') : replace(visited.current.at(-2) ?? url),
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
      if (data?.zelvian === 'here') return onPageReported()
      const address = String(data?.url)
      // As on phones, pages can open a new window only after a tap.
      if (data?.zelvian === 'window') {
        if (navigator.userActivation?.isActive !== false) current.onNewWindow(address)
        return
      }
      // The page reports its own URL, so check it against the origin of the message.
      if (data?.zelvian !== 'opened' || originOf(address) !== origin) return
      clearTimeout(reportTimeout.current)
      setState('open')
      const urls = visited.current
      if (urls.at(-1) === '') urls.pop()
      if (urls.at(-2) === address) urls.pop()
      else if (urls.at(-1) !== address) urls.push(address)
      current.onNavigate(address, urls.length > 1)
      const script = current.firstScript(address)
      if (/^[\w-]+$/.test(data.name ?? '')) storeScript(String(data.name), script)
      send(script, origin) // A second run does nothing.
    }
    window.addEventListener('message', onMessage)
    return () => {
      window.removeEventListener('message', onMessage)
      clearTimeout(reportTimeout.current)
    }
  }, [])

  return (
    <>
      <iframe
        ref={frame}
        // A "javascript:" URL would run with the app's origin.
        src={/^https?:/i.test(url) ? url : undefined}
        title={url}
        sandbox={FREE_FRAME}
        allow="clipboard-write"
        onLoad={() => {
          // A site that refuses to be framed looks the same as one without a wallet script.
          clearTimeout(reportTimeout.current)
          reportTimeout.current = setTimeout(showNoWallet, REPORT_TIMEOUT_MS)
          // A page without a wallet may have replaced one with a wallet.
          frame.current?.contentWindow?.postMessage({ zelvian: 'ask' }, '*')
        }}
        style={{ flex: 1, width: '100%', border: 0, backgroundColor: '#fff' }}
      />
      {state === 'loading' && <ProgressBar progress={0.6} />}
      {state === 'silent' && originOf(url) !== location.origin && (
        <PhoneOnly url={visited.current.length ? undefined : url} />
      )}
    </>
  )
}

/** Without a URL, there is no button to open the page in a new tab. */
function PhoneOnly({ url }: { url?: string }) {
  const t = useT()
  return (
    <View style={[StyleSheet.absoluteFill, styles.note]}>
      <EmptyState
        icon="compass"
        text={t('这个网站只能在手机 App 中连接钱包')}
        action={url && t('外部打开')}
        onPress={() => void openUrl(url ?? '').catch(() => {})} // The message stays visible.
      />
    </View>
  )
}

const styles = StyleSheet.create({
  note: { justifyContent: 'center', backgroundColor: color.bg },
})
