/*
 * Keeps a key page running out of sight and carries messages both ways. Commands go in as scripts
 * through the bridge; whatever the page posts reaches `receive` as JSON text, is sorted by its
 * `kind`, and goes on to the bridge or to `serveDevice`. When the page is gone, a higher
 * `restarts` count mounts a fresh view, and the same change lets the effect's cleanup report the
 * old page as dead.
 */
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { readerId } from '../../api/readerId'
import { webHost } from '../../platform/settings'
import { WorkerView } from '../../platform/WorkerView'
import type { WorkerViewHandle, WorkerViewProps } from '../../platform/WorkerView.types'
import type { KeyWorkerBridge } from './bridge'
import { type DeviceServices, serveDevice } from './deviceServices'

export type PageMessage = { kind?: string; [field: string]: unknown }

type KeyWorkerPageProps = {
  bridge: KeyWorkerBridge
  /** Whether the page is mounted. */
  active: boolean
  page: WorkerViewProps['page']
  firstScript: string
  services: DeviceServices
  /** Called for every message, after the common ones have been handled. */
  onMessage?: (message: PageMessage, inject: (script: string) => void) => void
  /** Called when the page has crashed or closed. Its commands are lost. */
  onGone?: () => void
}

const paths = { threshold: '/vessik-v2/?worker=1', privateKey: '/vessik-pk/?worker=1' }

/** A hidden key page. Connects it with its bridge and the services of the device. */
export function KeyWorkerPage(props: KeyWorkerPageProps) {
  const { bridge, active, page, firstScript, services, onMessage, onGone } = props
  const view = useRef<WorkerViewHandle>(null)
  const [restarts, setRestarts] = useState(0)
  const latestOnGone = useRef(onGone)
  // Refreshed on each render, so that the cleanup below calls the latest callback. As a dependency
  // of that effect, a new function from the parent would declare a living page dead.
  latestOnGone.current = onGone

  useEffect(() => {
    // Looks the view up at each call, so the bridge needs no new attachment after a restart has
    // replaced the view.
    bridge._attach((script) => view.current?.inject(script))
  }, [bridge])

  useEffect(() => {
    if (!active) return
    // The effect does its work only in this cleanup, which runs when the page is deactivated,
    // restarted or unmounted.
    return () => {
      bridge._dead()
      latestOnGone.current?.()
    }
  }, [active, restarts, bridge])

  if (!active) return null

  const inject = (script: string) => view.current?.inject(script)

  const serve = async (message: PageMessage) => {
    // A prompt can stay open longer than its page, and the next page reuses the same request IDs.
    const requester = view.current
    const respond = (ok: boolean, value: string | null) => {
      // The ID and the value are written as JSON, so that quotes or line breaks in them can't
      // break the script. An ID of 7 becomes "7" with its quotes.
      const id = JSON.stringify(String(message.id))
      requester?.inject(
        `window.__VX_BRIDGE_RESOLVE__(${id}, ${ok}, ${JSON.stringify(value)}); true`,
      )
    }
    try {
      const { op, key, value } = message
      respond(true, await serveDevice(services, { op: String(op), key, value }))
    } catch (error) {
      // The page gets an answer for errors too; otherwise its request would stay open.
      respond(false, (error as Error | null)?.message || 'bridge error')
    }
  }

  const receive = (text: string) => {
    const message = parse(text)
    if (!message) return
    if (message.kind === 'ready') {
      bridge._ready()
      // The ID is read asynchronously, so the page may already be handling commands when it
      // arrives.
      void readerId().then((id) => inject(readerScript(id)))
    } else if (message.kind === 'auth_ack') bridge._authAck()
    else if (message.kind === 'bridge') void serve(message)
    else if (message.kind === 'sending') bridge._sending(String(message.id), message.payload)
    else if (message.kind === 'mpc') {
      bridge._resolve(String(message.id), Boolean(message.ok), message.payload)
    }
    onMessage?.(message, inject)
  }

  return (
    <View style={styles.hidden}>
      <WorkerView
        key={restarts}
        ref={view}
        page={page}
        url={`${webHost}${paths[page]}`}
        firstScript={firstScript}
        onMessage={receive}
        onGone={() => setRestarts((count) => count + 1)}
      />
    </View>
  )
}

const readerScript = (id = '') => `localStorage.setItem('vx_reader', ${JSON.stringify(id)}); true`

function parse(text: string): PageMessage | null {
  try {
    const message = JSON.parse(text)
    // Lets arrays through as well, but no null, number or string, because the caller reads `kind`
    // from the result.
    return message && typeof message === 'object' ? message : null
  } catch {
    return null
  }
}

const styles = StyleSheet.create({
  hidden: { position: 'absolute', width: 0, height: 0, opacity: 0, pointerEvents: 'none' },
})
