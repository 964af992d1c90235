import { type CommandName, keyCommands } from './keyCommands'

/** What a command gets besides its arguments. */
export type Run = {
  /**
   * Call it right before every signature and every broadcast, after all prompts. It fails once the
   * app has given up on the command: the user was told that nothing happened, and would pay twice.
   */
  ensureInTime(): void
  /**
   * Tells the app right before a broadcast what the command is going to answer: with that it can show
   * the transaction even if the page ends now.
   */
  sending(answer: unknown): void
  /** Its owner has confirmed it together with the command before. */
  isConfirmed?: boolean
}

/**
 * One command of a page: takes what the app sent (null when it sent nothing) and answers a JSON
 * value. The message of a failure is shown to the user: a short Chinese sentence.
 */
type Command<Args = never> = (args: Args, run: Run) => Promise<unknown>
export type Commands = Record<string, Command>

/**
 * Signing and its broadcast must end before the app stops waiting, so they start this much earlier: a
 * node may take 20 seconds to answer.
 */
const RESERVE_MS = 25_000

export function startRun(command: CommandName, requestId?: string, until = Infinity): Run {
  const endsAt = Math.min(Date.now() + keyCommands[command].seconds * 1000 - RESERVE_MS, until)
  return {
    ensureInTime() {
      if (Date.now() > endsAt) throw new Error('等待太久,已停止签名,请重试')
    },
    sending: (payload) => post({ kind: 'sending', id: requestId, payload }),
  }
}

/** Puts the command table in place and tells the app that the page is ready. */
export function serve(commands: Commands): void {
  const host: Record<string, (given: unknown, requestId: string) => Promise<unknown>> = {}
  for (const [name, command] of Object.entries(commands)) {
    host[name] = (given, requestId) => {
      // Whoever asked may wait for less long than the app.
      const { until, ...args } = Object(given)
      return command((given && args) as never, startRun(name as CommandName, requestId, until))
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

/** Steps of a wallet's creation, as the sign-up sheet shows them. `msg` is a Chinese source text. */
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
 * The device's secure store, the only place for secrets. The key of every item of one account has
 * ":<user id>:" in it, as in "share:12:7"; the keys of the private-key page begin "pk:".
 */
export const keystore = {
  get: async (key: string) => services('__VX_NATIVE_KEYSTORE__').get(key),
  set: async (key: string, value: string) => {
    await services('__VX_NATIVE_KEYSTORE__').set(key, value)
  },
  /** For the keys of a wallet: another one's may lie under the same name, and there is no other copy. */
  add: async (key: string, value: string) => {
    if (await keystore.get(key)) throw new Error('这台手机上有另一个钱包占用了编号,请重试')
    await keystore.set(key, value)
  },
  remove: async (key: string) => {
    await services('__VX_NATIVE_KEYSTORE__').remove(key)
  },
}

/** This page may reach no server but ours: the app asks the node of a network that the user added. */
export const askOwnNode = async (chain: string, question: string) =>
  services('__VX_NATIVE_NODE__').ask(chain, question)

/** Asks for the fingerprint, face or device code; fails with the platform's error code. */
export async function confirmOnDevice(reason: string): Promise<void> {
  await services('__VX_NATIVE_BIOMETRIC__').authenticate(reason)
}
