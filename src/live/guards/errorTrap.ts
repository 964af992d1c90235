import { fmtT, translated } from '../../i18n/i18n'

type Handler = (error: unknown, isFatal?: boolean) => unknown

/** Hooks on the global object of React Native and browsers. */
type Runtime = {
  __liveActive__?: boolean
  __onLiveAgoraError__?(tag: string, error: unknown): void
  __onLiveJSError__?(error: unknown, fatal?: boolean): void
  /** Exists only on phones, where an uncaught error ends the app. */
  ErrorUtils?: { getGlobalHandler(): Handler; setGlobalHandler(handler: Handler): void }
}

const runtime = globalThis as Runtime

let isActive = false
let previousHandler: { handler: Handler | undefined } | null = null

/** While a live room is active, errors appear in the room and don't end the app. */
export function setLiveActive(on: boolean): void {
  isActive = on
  runtime.__liveActive__ = on
}

/** Calls `report` with the text of every captured error. */
export function installLiveErrorTrap(report: (text: string) => void): void {
  const capture = (prefix: string, error: unknown, isFatal = false) => {
    const { message = error ?? 'unknown', stack = '' } = Object(error)
    const text = `${prefix}${isFatal ? '[fatal] ' : ''}${message}`
    report(stack ? `${text}\n${stack}` : text)
    console.warn('[live-trap]', prefix, `${message}\n${stack}`)
  }

  runtime.__onLiveAgoraError__ = (tag, error) => {
    const prefix = fmtT(translated('[agora事件 {tag}] '), { tag })
    capture(prefix, error)
  }
  runtime.__onLiveJSError__ = (error, isFatal) => capture('', error, isFatal)

  const { ErrorUtils } = runtime
  if (!ErrorUtils) return
  // Runs once: a second call would wrap the first handler.
  previousHandler ??= { handler: ErrorUtils.getGlobalHandler() }
  const { handler } = previousHandler
  ErrorUtils.setGlobalHandler((error, isFatal) => {
    if (!isActive) return handler?.(error, isFatal) ?? false
    capture('', error, isFatal)
    return true
  })
}
