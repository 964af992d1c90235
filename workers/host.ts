import { type CommandName, keyCommands } from './keyCommands'

/**
 * Connects a key page with the app: commands and their results, the secure store, and the biometric prompt.
 * Change this file and `src/account/keys/page/` together.
 */

/** The context of a running command. */
export type Run = {
  /**
   * Throws if the app has stopped waiting. Call it after all prompts, right before each signature and
   * broadcast: the user was told that nothing happened, and may pay again.
   */
  ensureInTime(): void
  /**
   * Sends the result to the app right before a broadcast, so that it can show the transaction even if the
   * page crashes.
   */
  onSending(answer: unknown): void
  /** The user has confirmed it together with the previous command. */
  isConfirmed?: boolean
}

/**
 * Takes the arguments from the app (null without any) and returns a JSON value. The app shows the message
 * of an error, so it has to be a short Chinese source text.
 */
type Command<Args = never> = (args: Args, run: Run) => Promise<unknown>
export type Commands = Record<string, Command>

/** Time that the broadcast needs before the app's timeout. A node may take 20 seconds to respond. */
const RESERVE_MS = 25_000

export function startRun(command: CommandName, requestId?: string, until = Infinity): Run {
  const endsAt = Math.min(Date.now() + keyCommands[command].seconds * 1000 - RESERVE_MS, until)
  return {
    ensureInTime() {
      if (Date.now() > endsAt) throw new Error('等待太久,已停止签名,请重试')
    },
    onSending: (payload) => post({ kind: 'sending', id: requestId, payload }),
  }
}

/** Registers the commands and tells the app that the page is ready. */
export function serve(commands: Commands): void {
  const host: Record<string, (payload: unknown, requestId: string) => Promise<unknown>> = {}
  for (const [name, command] of Object.entries(commands)) {
    host[name] = (payload, requestId) => {
      // `until` is an earlier timeout, such as that of a linked site.
      const { until, ...args } = Object(payload)
      return command((payload && args) as never, startRun(name as CommandName, requestId, until))
    }
  }
  Object.assign(globalThis, { __vxMpcHost: host })
  post({ kind: 'ready' })
}

type Shim = {
  ReactNativeWebView?: { postMessage(text: string): void }
  __VX_NATIVE_KEYSTORE__?: {
    get(key: string): Promise<string | null>
    set(key: string, value: string): Promise<unknown>
    remove(key: string): Promise<unknown>
  }
  __VX_NATIVE_BIOMETRIC__?: { authenticate(reason: string): Promise<unknown> }
  __VX_NATIVE_NODE__?: { ask(chain: string, question: string): Promise<string> }
}
const shim = globalThis as Shim

/** Sends the app a message, such as {kind: 'progress', …} or {kind: 'wc_confirm', …}. */
export function post(message: { kind: string; [field: string]: unknown }): void {
  shim.ReactNativeWebView?.postMessage(JSON.stringify(message))
}

/** Reports a step of the wallet's creation to the sign-up sheet. `msg` is a Chinese source text. */
export function progress(
  step: 'dkg' | 'finalize',
  status: 'active' | 'done' | 'failed',
  msg?: string,
): void {
  post({ kind: 'progress', step, status, msg })
}

const services = <Name extends Exclude<keyof Shim, 'ReactNativeWebView'>>(name: Name) => {
  const service = shim[name]
  if (!service) throw new Error('请在 App 内打开')
  return service as NonNullable<Shim[Name]>
}

/**
 * The device's secure store, the only place for secrets. The names of an account's items contain
 * ":<user id>:", such as "share:12:7". Those of the private-key page start with "pk:".
 */
export const keystore = {
  get: async (key: string) => services('__VX_NATIVE_KEYSTORE__').get(key),
  set: async (key: string, value: string) => {
    await services('__VX_NATIVE_KEYSTORE__').set(key, value)
  },
  /** Never overwrites an item. Use it for wallet keys, which may have no other copy. */
  add: async (key: string, value: string) => {
    if (await keystore.get(key)) throw new Error('这台手机上有另一个钱包占用了编号,请重试')
    await keystore.set(key, value)
  },
  remove: async (key: string) => {
    await services('__VX_NATIVE_KEYSTORE__').remove(key)
  },
}

/** Calls the node of a network that the user added. The page's security policy blocks it, so the app does it. */
export const askOwnNode = async (chain: string, question: string) =>
  services('__VX_NATIVE_NODE__').ask(chain, question)

/** Asks for the fingerprint, face or device code. Throws the platform's error code. */
export async function confirmOnDevice(reason: string): Promise<void> {
  await services('__VX_NATIVE_BIOMETRIC__').authenticate(reason)
}
