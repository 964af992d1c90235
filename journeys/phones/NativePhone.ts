import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type Context, createContext, Script } from 'node:vm'
import { wait } from '../../src/platform/durations'
import type { World } from '../harness'
import { expoGlobal } from './expoModules'
import { moduleNamed, nativeModules } from './nativeModules'
import { Presenter } from './Presenter'
import { isModal, isOn, isSwitch, ShadowTree, textOf, type ViewNode } from './ShadowTree'
import { WebViews } from './WebViews'
import { waitFor } from './waitFor'

export type System = 'android' | 'ios'

const built = join(import.meta.dirname, '../../dist/phones/_expo/static/js')
const scripts = new Map<string, Script>()

export function scriptFile(os: System): string {
  const [file = ''] = readdirSync(join(built, os))
  return join(built, os, file)
}

/** Returns the phone build of the app, with the service's address replaced by `origin`. */
function scriptFor(os: System, origin: string): Script {
  const key = `${os} ${origin}`
  const cached = scripts.get(key)
  if (cached) return cached
  const file = scriptFile(os)
  const text = readFileSync(file, 'utf8')
  const script = new Script(text.replaceAll('http://localhost:8080', origin), { filename: file })
  scripts.set(key, script)
  return script
}

type Launch = {
  url?: string
  tap?: Record<string, unknown>
}

/**
 * A simulated phone that runs the real Android or iOS bundle, with fakes instead of native modules. It has
 * no layout and renders no pictures, but follows the system's rules for modals, screenshots and web views.
 */
export class NativePhone {
  readonly screen = { width: 390, height: 844 }
  readonly insets = { top: 47, right: 0, bottom: 34, left: 0 }
  /** State of the device, which survives a restart of the app. */
  readonly device = {
    storage: new Map([['vx_lang_mode', 'en']]),
    secrets: new Map<string, string>(),
    /** Whether biometric authentication succeeds. */
    passesBiometrics: true,
    /** User agent of the web views. Defaults to that of the test browser. */
    userAgent: undefined as string | undefined,
  }
  /** Errors and warnings of the app, and violations of the system's rules. Must be empty after each test. */
  readonly errors: string[] = []
  /** Whether the app blocks screenshots. */
  blocksScreenshots = false
  isOnline = true
  /** Part of the URLs whose responses stop after their headers, as in a tunnel. */
  stalledPath?: string
  /** Text of the QR code in the photo that its user picks. Without it, the user cancels the picker. */
  photoCode?: string
  /** Link that its user taps in a message while the photo picker is open. */
  linkDuringPicker?: string
  /** Number of pickers and share sheets that the app has opened. */
  openedPickers = 0
  /** Files of the finished voice recordings. */
  readonly recordings: string[] = []
  launchUrl: string | null = null
  launchTap: Launch['tap'] | null = null

  private context: Context = createContext()
  private tree!: ShadowTree
  private presenter!: Presenter
  webViews!: WebViews
  private starts = 0
  private surface = 1
  private cleanups: (() => void)[] = []
  private readonly callableModules = new Map<
    string,
    () => Record<string, (...args: unknown[]) => void>
  >()

  constructor(
    readonly world: World,
    readonly os: System,
  ) {}

  /** Starts the app from the home screen, a link or a notification. */
  start({ url, tap }: Launch = {}) {
    this.launchUrl = url ?? null
    this.launchTap = tap ?? null
    this.blocksScreenshots = false
    this.tree = new ShadowTree(
      this.screen,
      (family, name, args) => void this.webViews.command(family, name, args),
      () => this.afterCommit(),
    )
    this.presenter = new Presenter(
      this.tree,
      this.os === 'ios',
      () => this.blocksScreenshots,
      (text) => this.reportError(text),
    )
    this.webViews = new WebViews(
      this.os,
      this.tree,
      this.world.chromium,
      this.device.userAgent,
      (text) => this.reportError(text),
    )
    this.context = createContext(this.globals())
    new Script('globalThis.global = globalThis').runInContext(this.context)
    scriptFor(this.os, this.world.origin).runInContext(this.context)
    this.show()
  }

  private show() {
    this.surface += 10
    const rootView = { rootTag: this.surface, fabric: true }
    this.callableModules.get('AppRegistry')?.().runApplication?.('main', rootView)
  }

  /** Reopens the app through a link after Back has closed it. On Android, the JavaScript keeps running. */
  reopen(url: string) {
    new Script(`RN$stopSurface(${this.surface})`).runInContext(this.context)
    this.launchUrl = url
    this.show()
  }

  /** Ends the app. Its stored data survives. */
  async end() {
    this.starts += 1
    for (const cleanup of this.cleanups.splice(0)) cleanup()
    await this.webViews?.close()
  }

  async restart(launch?: Launch) {
    await this.end()
    this.start(launch)
  }

  /** Moves the app to the background or the foreground. */
  setAppState(state: 'background' | 'active') {
    this.emit('appStateDidChange', { app_state: state })
  }

  /** Moves the phone into or out of a tunnel. */
  setOnline(isOnline: boolean) {
    this.isOnline = isOnline
    const state = { isConnected: isOnline, isInternetReachable: isOnline }
    this.context.expo.modules.ExpoNetwork.emit('onNetworkStateChanged', state)
  }

  showPicker<Result>(result: Result): Promise<Result> {
    this.openedPickers += 1
    const picked = this.presenter.showPicker(result)
    if (this.linkDuringPicker) this.emit('url', { url: this.linkDuringPicker })
    return picked
  }

  onEnd(cleanup: () => void) {
    this.cleanups.push(cleanup)
  }

  emit(event: string, body: object) {
    this.callableModules.get('RCTDeviceEventEmitter')?.().emit?.(event, body)
  }

  /** Returns the last view with this test ID, label or text. */
  find(name: string): [ViewNode, ViewNode[]] | undefined {
    const matches = (view: ViewNode) =>
      view.props.testID === name || view.props.accessibilityLabel === name || textOf(view) === name
    return [...this.tree.views(this.presenter.shows)].findLast(([view]) => matches(view))
  }

  /** Whether a view appears in screenshots. On Android, this depends on the state when its modal opened. */
  canBeCaptured(name: string): boolean {
    const modal = this.find(name)?.[1].find(isModal)
    if (modal && this.os === 'android') return !this.presenter.blockedScreenshots(modal)
    return !this.blocksScreenshots
  }

  /** Returns all visible texts, one per line. */
  text(): string {
    const views = [...this.tree.views(this.presenter.shows)].map(([view]) => textOf(view))
    return views.filter(Boolean).join('\n')
  }

  async sees(name: string): Promise<ViewNode> {
    const [view] = await waitFor(
      () => this.find(name),
      () => this.failure(`"${name}" is not`),
    )
    return view
  }

  async reads(name: string): Promise<string> {
    return textOf(await this.sees(name))
  }

  async tap(name: string) {
    const isEnabled = () => {
      const [view, above] = this.find(name) ?? []
      if (view && isSwitch(view)) return view
      const target = view && [view, ...(above ?? [])].find((candidate) => candidate.props.onClick)
      return target?.props.accessibilityState?.disabled ? undefined : target
    }
    const target = await waitFor(isEnabled, () => this.failure(`"${name}" cannot be tapped`))
    if (isSwitch(target)) this.tree.send(target.family, 'topChange', { value: !isOn(target) })
    else this.tree.send(target.family, 'topClick')
  }

  /** Holds a button for a second. */
  async hold(name: string) {
    const { family } = await this.sees(name)
    const send = (type: string, isDown: boolean) => {
      const place = { identifier: 0, pageX: 100, pageY: 100, target: family.tag }
      const touch = { ...place, timestamp: Date.now() }
      const touches = isDown ? [touch] : []
      this.tree.send(family, type, { ...touch, touches, changedTouches: [touch] })
    }
    send('topTouchStart', true)
    await wait(1000)
    send('topTouchEnd', false)
  }

  private failure(problem: string) {
    return [`${problem} on the ${this.os} screen:`, this.text(), ...this.errors].join('\n')
  }

  async type(name: string, text: string) {
    const { family } = await this.sees(name)
    this.tree.send(family, 'topChange', { text, eventCount: 1 })
  }

  reportError(text: string) {
    // A dependency uses a deprecated function of React Native.
    if (!text.includes('getViewManagerConfig')) this.errors.push(text)
  }

  private afterCommit() {
    this.presenter.update()
    this.webViews.update()
    this.layOut()
  }

  private readonly laidOut = new WeakSet<object>()

  /** Reports made-up sizes to views with `onLayout`, because there is no layout. */
  private layOut() {
    const frame = { x: 0, y: 0, ...this.screen }
    for (const [{ view, family, props }] of this.tree.views()) {
      if (this.laidOut.has(family)) continue
      this.laidOut.add(family)
      const height = /ScrollView/.test(view)
        ? 600
        : (props.height ?? (props.flex ? frame.height : 60))
      if (props.onLayout) this.tree.send(family, 'topLayout', { layout: { ...frame, height } })
      if (view === 'RNCSafeAreaProvider') {
        this.tree.send(family, 'topInsetsChange', { insets: this.insets, frame })
      }
    }
  }

  private globals() {
    const { starts } = this
    const whileRunning =
      (set: typeof setTimeout | typeof setInterval, clear: typeof clearTimeout) =>
      (callback: (...args: unknown[]) => void, ms?: number, ...args: unknown[]) => {
        // Late responses can still reach the JavaScript of an ended app, which must not continue.
        if (starts !== this.starts) return 0
        const timer = set(callback, ms, ...args)
        this.onEnd(() => clear(timer))
        return Number(timer)
      }
    const modules = nativeModules(this)
    return {
      setTimeout: whileRunning(setTimeout, clearTimeout),
      setInterval: whileRunning(setInterval, clearInterval),
      clearTimeout,
      clearInterval,
      requestAnimationFrame: (callback: (now: number) => void) =>
        whileRunning(setTimeout, clearTimeout)(() => callback(performance.now()), 16),
      cancelAnimationFrame: clearTimeout,
      nativePerformanceNow: () => performance.now(),
      atob,
      btoa,
      TextEncoder,
      expo: expoGlobal(this),
      nativeFabricUIManager: this.tree.nativeFabricUIManager,
      __turboModuleProxy: moduleNamed(modules),
      nativeModuleProxy: modules,
      nativeLoggingHook: (text: string, level: number) => level >= 3 && this.reportError(text),
      RN$Bridgeless: true,
      RN$isRuntimeReady: () => true,
      RN$registerCallableModule: (name: string, module: () => never) =>
        void this.callableModules.set(name, module),
      RN$handleException: (error: Error) => {
        this.reportError(error.stack ?? error.message)
        return true
      },
    }
  }
}
