/*
 * Stands in for the native side that React Native's JavaScript calls. `nativeModules` builds the
 * fakes for one phone, and `moduleNamed` turns them into a lookup that answers with null, a fake,
 * or a module whose functions do nothing. Calls read and change the state of the phone and its
 * device, and results return through callbacks, promises or phone events.
 */
import { WebSocket } from 'ws'
import { reactNativeHttp } from './http'
import type { NativePhone } from './NativePhone'

type Callback = (...results: unknown[]) => void
type Module = Record<string, unknown>

/** Adds functions without an effect for everything that a fake module does not implement. */
const withDefaults = (functions: Module = {}): Module =>
  new Proxy(functions, {
    // `then` must stay undefined, or `await` would take the module for a promise and never finish.
    // Other missing functions return an empty object, so callers can read fields of the result.
    get: (_, name: string) => (name in functions || name === 'then' ? functions[name] : () => ({})),
  })

/** Fakes of React Native's native modules. Those without an entry do nothing. */
export function nativeModules(phone: NativePhone): Record<string, Module> {
  const { os, device, screen } = phone
  const isIos = os === 'ios'
  // The two densities agree: 480 dpi is 3 times Android's base of 160.
  const size = { ...screen, scale: 3, fontScale: 1, densityDpi: 480 }
  // Android reports physical pixels. A width of 400 would be passed on as 1200.
  const pixels = { ...size, width: 3 * size.width, height: 3 * size.height }
  const reactNativeVersion = { major: 0, minor: 85, patch: 3 }

  // `launchUrl` is read when the app asks, not when the modules are built.
  const links = { getInitialURL: async () => phone.launchUrl }
  // No test expects an alert.
  const alert = ({ title, message }: { title: string; message?: string }) =>
    phone.reportError(`The app shows an alert: ${title} ${message}`)

  return {
    PlatformConstants: {
      getConstants: () =>
        isIos
          ? { reactNativeVersion, osVersion: '26.0', systemName: 'iOS', interfaceIdiom: 'phone' }
          : { reactNativeVersion, Version: 36, Release: '16', Model: 'Phone', uiMode: 'normal' },
    },
    DeviceInfo: {
      getConstants: () => ({
        isEdgeToEdge: true,
        Dimensions: isIos
          ? { window: size, screen: size }
          : { windowPhysicalPixels: pixels, screenPhysicalPixels: pixels },
      }),
    },
    RNCSafeAreaContext: {
      getConstants: () => ({
        initialWindowMetrics: { insets: phone.insets, frame: { x: 0, y: 0, ...screen } },
      }),
    },
    I18nManager: {
      getConstants: () => ({ isRTL: false, localeIdentifier: 'en_US' }),
      allowRTL() {},
      forceRTL() {},
    },
    AppState: {
      getConstants: () => ({ initialAppState: 'active' }),
      getCurrentAppState: (callback: Callback) => callback({ app_state: 'active' }),
    },
    NativeReactNativeFeatureFlagsCxx: {}, // All flags have their defaults.
    NativeMicrotasksCxx: { queueMicrotask: (work: () => void) => queueMicrotask(work) },
    IntentAndroid: links,
    LinkingManager: links,

    RNCAsyncStorage: {
      // Answers come in the order of the keys, with null for a missing one. The timer makes the
      // callback run after the call has returned, as with a real native module.
      multiGet: (keys: string[], callback: Callback) =>
        setTimeout(() =>
          callback(
            null,
            keys.map((key) => [key, device.storage.get(key) ?? null]),
          ),
        ),
      multiSet: (entries: [string, string][], callback: Callback) => {
        // The device is changed at once and only the callback waits, so a write survives if the
        // app ends in between.
        for (const [key, value] of entries) device.storage.set(key, value)
        setTimeout(() => callback(null))
      },
      multiRemove: (keys: string[], callback: Callback) => {
        for (const key of keys) device.storage.delete(key)
        setTimeout(() => callback(null))
      },
      getAllKeys: (callback: Callback) =>
        setTimeout(() => callback(null, [...device.storage.keys()])),
    },

    ActionSheetManager: {
      // `onEnd` runs when the picker closes. The error callback is never used.
      showShareActionSheetWithOptions: (_options: object, _onError: Callback, onEnd: Callback) =>
        phone.showPicker(true).then(onEnd),
    },
    AlertManager: { alertWithArgs: alert },
    DialogManagerAndroid: { showAlert: alert },

    RNCWebViewModule: {
      shouldStartLoadWithLockIdentifier: (mayLoad: boolean, id: number) =>
        phone.webViews.decide(mayLoad, id),
    },
    ...reactNativeHttp(phone),
    WebSocketModule: webSockets(phone),
    // Animations end immediately.
    NativeAnimatedModule: animations(),
    NativeAnimatedTurboModule: animations(),
  }
}

/** Optional modules that React Native can do without. */
const absent =
  /Performance|ObserverCxx|DevTools|DevLoading|DevMenu|DevSettings|LogBox|RedBox|HeapCapture|LocalStorage|SQLite|^(UIManager|Expo|EX|vx-)/

/**
 * Null tells React Native that a module does not exist. The pattern is tested first, so it wins
 * over an entry in `modules`. Its last group matches only at the start of a name, the other words
 * anywhere in it. A name that is in neither gets a module without effects.
 */
export const moduleNamed = (modules: Record<string, Module>) => (name: string) =>
  absent.test(name) ? null : withDefaults(modules[name])

/**
 * Connects the app's sockets to real ones. The app chooses the IDs, and every event carries the ID
 * so that the app can find its socket.
 */
function webSockets(phone: NativePhone): Module {
  const open = new Map<number, WebSocket>()
  return {
    connect(url: string, protocols: string[] | null, _options: object, id: number) {
      const socket = new WebSocket(url, protocols ?? [])
      open.set(id, socket)
      socket.on('open', () => phone.emit('websocketOpen', { id, protocol: socket.protocol }))
      // Each message is passed on as text, so binary data would not arrive unchanged.
      socket.on('message', (data) =>
        phone.emit('websocketMessage', { id, type: 'text', data: String(data) }),
      )
      socket.on('close', (code, reason) =>
        phone.emit('websocketClosed', { id, code, reason: String(reason) }),
      )
      socket.on('error', ({ message }) => phone.emit('websocketFailed', { id, message }))
      phone.onEnd(() => {
        // After a restart, new sockets get the same IDs again.
        socket.removeAllListeners().on('error', () => {})
        socket.terminate()
      })
    },
    // A call with an unknown ID is ignored.
    send: (text: string, id: number) => open.get(id)?.send(text),
    close: (_code: number, _reason: string, id: number) => open.get(id)?.close(),
  }
}

function animations(): Module {
  return {
    getValue: (_: number, callback: Callback) => callback(0),
    startAnimatingNode(_id: number, _node: number, config: Animation, done: Callback) {
      // An animation with -1 iterations repeats forever, so it has no end to report and `done` is
      // not called.
      if (config.iterations !== -1) {
        // The end value is reported as if the animation had run. Without a `toValue`, it is 0.
        setTimeout(() => done({ finished: true, value: config.toValue ?? 0 }))
      }
    },
  }
}

type Animation = { iterations?: number; toValue?: number }
