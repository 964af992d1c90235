import { memoryStorage } from './memoryStorage'

type Handler = (args: unknown, requestId: string) => unknown

/** The global object of a key page, as far as the app's scripts use it. */
export type Page = {
  ReactNativeWebView: { postMessage(text: string): void }
  __vxMpcHost?: Record<string, Handler>
  __vxMpcHandle?: (raw: string) => void
  __VX_BRIDGE_RESOLVE__?: (id: string, ok: boolean, value: unknown) => void
  __VX_NATIVE_KEYSTORE__?: {
    get(key: string): Promise<string | null>
    set(key: string, value: string): Promise<unknown>
    remove(key: string): Promise<unknown>
  }
  __VX_NATIVE_BIOMETRIC__?: { authenticate(reason?: string): Promise<unknown> }
  __VX_NATIVE_NODE__?: { ask(chain: string, question: string): Promise<string> }
  __VX_NATIVE_HWAUTH__?: {
    generate(credId: string): Promise<string>
    sign(credId: string, dataB64: string): Promise<string>
  }
}

type Open = { resolve(value: unknown): void; reject(error: Error): void }

/**
 * The page's side of the bridge: receives commands through `__vxMpcHandle` and sends requests to the device.
 */
export function installBridgeShim(page: Page, withHardwareKeys: boolean): void {
  if (page.__VX_NATIVE_KEYSTORE__) return

  // The app stores the session token there. It must be gone when the page closes.
  for (const name of ['localStorage', 'sessionStorage']) {
    Object.defineProperty(page, name, { configurable: true, value: memoryStorage() })
  }

  const post = (message: object) => page.ReactNativeWebView.postMessage(JSON.stringify(message))

  const open = new Map<string, Open>()
  let lastId = 0

  const ask = <Answer>(op: string, key: string, value: string | null = null) =>
    new Promise<Answer>((resolve, reject) => {
      lastId += 1
      const id = `b${lastId}`
      open.set(id, { resolve: resolve as Open['resolve'], reject })
      post({ kind: 'bridge', id, op, key, value })
    })

  page.__VX_BRIDGE_RESOLVE__ = (id, ok, value) => {
    const request = open.get(id)
    if (!request) return
    open.delete(id)
    if (ok) request.resolve(value)
    else request.reject(new Error(String(value || 'bridge error')))
  }

  page.__VX_NATIVE_KEYSTORE__ = {
    get: (key) => ask('get', key),
    set: (key, value) => ask('set', key, value),
    remove: (key) => ask('remove', key),
  }
  page.__VX_NATIVE_BIOMETRIC__ = { authenticate: (reason) => ask('bio', reason || '') }
  page.__VX_NATIVE_NODE__ = { ask: (chain, request) => ask('node', chain, request) }
  if (withHardwareKeys) {
    page.__VX_NATIVE_HWAUTH__ = {
      generate: (credId) => ask('hwgen', credId),
      sign: (credId, dataB64) => ask('hwsign', credId, dataB64),
    }
  }

  page.__vxMpcHandle = (raw) => {
    let request: { id: string; cmd: string; args: unknown }
    try {
      request = JSON.parse(raw)
    } catch {
      return // without an ID, no response is possible
    }
    const { id, cmd, args } = request
    const answer = (ok: boolean, payload: unknown) => post({ kind: 'mpc', id, ok, payload })

    const host = page.__vxMpcHost
    // Runs before the polyfills for old web views are loaded.
    const handler = host && Object.keys(host).includes(cmd) ? host[cmd] : undefined
    if (typeof handler !== 'function') return answer(false, `unknown cmd: ${cmd}`)
    Promise.resolve()
      .then(() => handler(args, id))
      .then(
        (result) => answer(true, result),
        (error) => answer(false, failureOf(error)),
      )
  }
}

/** The app checks the code. The message is for the user. */
function failureOf(error: unknown) {
  const { message, code, status, facts } = Object(error)
  return { message: message || String(error), code, status, facts }
}
