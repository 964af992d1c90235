import { type CommandName, keyCommands } from '../../../workers/keyCommands'
import type { privateKeyCommands } from '../../../workers/privatekey/commands'
import type { signingCommands } from '../../../workers/signing/commands'
import type { thresholdCommands } from '../../../workers/threshold/commands'

/** The commands of both key pages. */
type ThresholdCommands = ReturnType<typeof thresholdCommands>
type PrivateKeyCommands = typeof privateKeyCommands

/** The public data of the active wallet, which signing commands include. */
export type WalletRef = {
  id: number
  addresses: Record<string, string>
}

/** A step of the wallet creation, reported by the threshold page. `msg` is a Chinese source text. */
export type WorkerProgress = {
  kind: 'progress'
  step: string
  status: string
  msg?: string
}

/** Returns the reason why a command must not run now, already translated, or nothing. */
export type SignGuard = (cmd: string, args: unknown) => string | null | undefined

type Inject = (script: string) => void

type Args<Command> = Command extends (args: infer Given, ...more: never) => unknown
  ? unknown extends Given
    ? []
    : [args: Given, onSending?: (answer: Answer<Command>) => void]
  : never
type Answer<Command> = Command extends (...args: never) => Promise<infer Result> ? Result : never

/**
 * Runs a command in the page and returns its result. Errors are Chinese source texts. `onSending` gets the
 * expected result right before a payment is broadcast.
 */
type Call<Commands> = <Name extends keyof Commands>(
  cmd: Name,
  ...args: Args<Commands[Name]>
) => Promise<Answer<Commands[Name]>>

type Settings = {
  idPrefix: string
  tokenKey: string
  wording: { notMounted: string; timedOut: string; failed: string }
}

type Pending = {
  cmd: CommandName
  /** The result of a payment, which the page reports right before it broadcasts the transaction. */
  sent?: unknown
  onSending?(answer: unknown): void
  resolve(result: unknown): void
  reject(error: Error): void
  timer: ReturnType<typeof setTimeout>
}

const PAGE_START_MS = 25_000
const TOKEN_REPEAT_MS = 400
const TOKEN_REPEATS = 30

/**
 * Rejects a command with an unknown outcome. A payment with a known hash counts as sent, because the chain
 * will show its status. Other payments may have been sent, too, so their error has a code for that.
 */
function rejectOrResolve({ cmd, sent, resolve, reject }: Pending, message: string): void {
  const uncertain = keyCommands[cmd].pays && { code: 'PAYMENT_UNCERTAIN' }
  if (sent) resolve(sent)
  else reject(Object.assign(new Error(message), uncertain))
}

/** Fails to compile if a command has no entry in workers/keyCommands.ts. */
type RequireEntries<Commands> = {
  [Name in keyof Commands]: Name extends CommandName ? unknown : never
}

class WorkerBridge<Commands extends RequireEntries<Commands>> {
  guard: SignGuard | null = null

  private inject: Inject | null = null
  private seq = 0
  private ready = false
  private authToken: string | null = null
  private authTimer: ReturnType<typeof setInterval> | undefined
  private readonly pending = new Map<string, Pending>()
  private waiters: (() => void)[] = []

  constructor(private readonly settings: Settings) {}

  async call<Name extends keyof Commands>(
    name: Name,
    ...commandArgs: Args<Commands[Name]>
  ): Promise<Answer<Commands[Name]>> {
    const cmd = name as CommandName
    const [args = null, onSending] = commandArgs as [unknown?, Pending['onSending']?]
    const { idPrefix, wording } = this.settings
    const { signs, seconds } = keyCommands[cmd]
    const timeoutMs = seconds * 1000
    const refusal = signs ? this.guard?.(cmd, args) : null
    if (refusal) throw Object.assign(new Error(refusal), { code: 'SIGNING_REFUSED' })

    await this.whenReady(Math.min(timeoutMs, PAGE_START_MS))
    const { inject } = this
    if (!inject) throw new Error(wording.notMounted)

    this.seq += 1
    const id = `${idPrefix}${this.seq}`
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => {
        this.pending.delete(id)
        rejectOrResolve(command, `${wording.timedOut}${cmd}`)
      }, timeoutMs)
      const callbacks = { resolve: resolve as Pending['resolve'], reject }
      const command: Pending = { cmd, onSending, ...callbacks, timer }
      this.pending.set(id, command)
      const request = JSON.stringify(JSON.stringify({ id, cmd, args }))
      inject(`window.__vxMpcHandle && window.__vxMpcHandle(${request}); true`)
    })
  }

  /** Waits until the page has loaded its commands, at most `ms` milliseconds (0: no limit). */
  whenReady(ms = 0): Promise<void> {
    if (this.ready) return Promise.resolve()
    return new Promise((resolve, reject) => {
      const timer = ms
        ? setTimeout(() => {
            this.waiters = this.waiters.filter((waiter) => waiter !== release)
            reject(new Error('钱包服务还没准备好,请关闭后重新打开 App 再试。'))
          }, ms)
        : undefined
      const release = () => {
        clearTimeout(timer)
        resolve()
      }
      this.waiters.push(release)
    })
  }

  /** Sets or removes the page's session token. */
  setAuth(token: string | null): void {
    this.authToken = token
    this.injectAuth()
  }

  injectAuth(): void {
    if (!this.inject || !this.ready) return
    this.clearAuthTimer()
    const script = tokenScript(this.settings.tokenKey, this.authToken ?? '')
    this.inject(script)
    let repeats = 0
    this.authTimer = setInterval(() => {
      repeats += 1
      if (repeats > TOKEN_REPEATS || !this.inject) this.clearAuthTimer()
      else this.inject(script)
    }, TOKEN_REPEAT_MS)
  }

  clearAuthTimer(): void {
    clearInterval(this.authTimer)
    this.authTimer = undefined
  }

  _attach(inject: Inject): void {
    this.inject = inject
  }

  _ready(): void {
    this.ready = true
    this.injectAuth()
    const waiters = this.waiters
    this.waiters = []
    for (const release of waiters) release()
  }

  /** Called when the page has closed or crashed. Running commands fail, waiting ones wait for the next page. */
  _dead(): void {
    this.ready = false
    this.clearAuthTimer()
    const pending = [...this.pending.values()]
    this.pending.clear()
    for (const command of pending) {
      clearTimeout(command.timer)
      rejectOrResolve(command, '钱包服务已重启,请重试')
    }
  }

  _authAck(): void {
    this.clearAuthTimer()
  }

  _sending(id: string, answer: unknown): void {
    const command = this.pending.get(id)
    if (!command) return
    command.sent = answer
    command.onSending?.(answer)
  }

  _resolve(id: string, ok: boolean, payload: unknown): void {
    const command = this.pending.get(id)
    if (!command) return
    this.pending.delete(id)
    clearTimeout(command.timer)
    if (ok) command.resolve(payload)
    else command.reject(failureFrom(payload, this.settings.wording.failed))
  }
}

/** The methods that a mounted key page needs. */
export type KeyWorkerBridge = Omit<WorkerBridge<object>, 'call' | 'guard'>

/** Restores an error from the page, see workers/failures.ts. */
function failureFrom(payload: unknown, otherwise: string): Error {
  if (typeof payload === 'string') return new Error(payload)
  const { message, code, status, facts } = Object(payload)
  return Object.assign(new Error(message ? String(message) : otherwise), { code, status, facts })
}

const tokenScript = (key: string, token: string) =>
  `try {
  window.localStorage.setItem(${JSON.stringify(key)}, ${JSON.stringify(token)});
  window.ReactNativeWebView.postMessage('{"kind":"auth_ack"}');
} catch (e) {}
true`

/** Connects to the page with this device's shares of threshold wallets. */
export class MpcBridge extends WorkerBridge<ThresholdCommands> {
  private progressCb: ((event: WorkerProgress) => void) | null = null

  constructor() {
    super({
      idPrefix: 'm',
      tokenKey: 'vx_jwt',
      wording: {
        notMounted: 'MPC worker 未挂载',
        timedOut: 'MPC 超时: ', // not shown
        failed: 'mpc error',
      },
    })
  }

  onProgress(callback: ((event: WorkerProgress) => void) | null): void {
    this.progressCb = callback
  }

  _progress(event: WorkerProgress): void {
    this.progressCb?.(event)
  }
}

/** Connects to the page with recovery phrases and private keys. */
export class PkBridge extends WorkerBridge<PrivateKeyCommands> {
  constructor() {
    super({
      idPrefix: 'p',
      tokenKey: 'vx_jwt_pk',
      wording: {
        notMounted: '私钥钱包内核未挂载',
        timedOut: '私钥内核超时: ', // not shown
        failed: 'pk error',
      },
    })
  }
}

export const mpc2 = new MpcBridge()
export const mpcPk = new PkBridge()

export const setSignGuard = (guard: () => string | null | undefined) => {
  mpc2.guard = guard
}
export const setSignGuardPk = (guard: SignGuard) => {
  mpcPk.guard = guard
}

let activeScheme: string | undefined

export const setActiveSignScheme = (scheme: string | undefined) => {
  activeScheme = scheme
}

/** Commands that work the same way in both pages. */
type SharedCommands = Pick<
  ThresholdCommands,
  keyof ReturnType<typeof signingCommands> | 'wcPair' | 'wcSessions'
>
export type SigningBridge = { call: Call<SharedCommands> }

/** Returns the bridge to the page that can sign for the active wallet. */
export const signMpc = (): SigningBridge => (activeScheme === 'privatekey' ? mpcPk : mpc2)

export type PasskeyTier = { platform: 'android'; tier: 'device'; pkSupported: boolean }

/** The app stores passkeys itself, on this device only. */
export const detectPasskeyTier = (): PasskeyTier => ({
  platform: 'android',
  tier: 'device',
  pkSupported: false,
})
