/*
 * Builds the global object through which the app reaches its native modules, with answers drawn
 * from one fake phone. Reading a module name goes through a proxy, which wraps the matching table
 * entry, or an empty object if there is none, and keeps the wrapper. The wrapper in turn invents a
 * default for whatever the entry leaves out. Most answers read the phone at call time, so a test
 * can change them while the app runs, but the system, the device object and the notification tap
 * are picked up once, when the object is built.
 */
import { createHash, randomBytes, randomUUID } from 'node:crypto'
import { setTimeout as sleep } from 'node:timers/promises'
import app from '../../app.json'
import { expoHttp } from './http'
import type { NativePhone } from './NativePhone'

type Listener = (...values: unknown[]) => void

/** The base classes of Expo's native modules. */
class EventEmitter {
  private readonly listeners = new Map<string, Set<Listener>>()

  addListener(event: string, listener: Listener) {
    // A set holds the same listener once, however often it is added, so a single removal ends its
    // calls.
    const all = this.listeners.get(event) ?? new Set()
    this.listeners.set(event, all.add(listener))
    // Acts on the set captured here, so after `removeAllListeners` it leaves a newer set for the
    // same event alone.
    return { remove: () => all.delete(listener) }
  }

  removeListener(event: string, listener: Listener) {
    this.listeners.get(event)?.delete(listener)
  }

  removeAllListeners(event: string) {
    this.listeners.delete(event)
  }

  emit(event: string, ...values: unknown[]) {
    for (const listener of this.listeners.get(event) ?? []) listener(...values)
  }

  listenerCount = (event: string) => this.listeners.get(event)?.size ?? 0
}
class NativeModule extends EventEmitter {}
class SharedObject extends EventEmitter {
  release() {}
}

const folders = {
  documentDirectory: 'file:///documents/',
  cacheDirectory: 'file:///cache/',
  bundleDirectory: 'file:///app/',
}

const granted = { granted: true, status: 'granted', canAskAgain: true, expires: 'never' }

/** Adds default functions to a fake module: permissions are granted, all others return nothing. */
function moduleOf(functions: object): object {
  const module = Object.assign(new NativeModule(), functions)
  return new Proxy(module, {
    get(target, name) {
      // `in` also finds inherited members, so `addListener` and the other emitter methods win over
      // the defaults below.
      if (name in target || typeof name === 'symbol') return Reflect.get(target, name)
      // With a default function as `then`, a module would look like a promise, and awaiting it
      // would hang because that function calls nothing back.
      if (/^(then|toJSON|__esModule)$/.test(name)) return undefined
      // A capitalised name is taken for a class. Each read makes a new one, so two reads are not
      // equal.
      if (/^[A-Z]/.test(name)) return class extends SharedObject {}
      return () => {
        // Tested before the general `Async` case: `requestPermissionsAsync` resolves to the grant,
        // `playAsync` to undefined, and `play` returns undefined at once.
        if (/Permissions?Async$/.test(name)) return Promise.resolve(granted)
        return name.endsWith('Async') ? Promise.resolve() : undefined
      }
    },
  })
}

/** Voice recorders. On iOS, one that is prepared again without options reuses its file. */
const recorderClass = (phone: NativePhone) =>
  class extends SharedObject {
    uri = `file:///cache/${randomUUID()}.m4a`

    async prepareToRecordAsync(options?: object) {
      // On iOS, prepare, stop and prepare without options finds the same file among the finished
      // recordings and is reported. Preparing twice without a stop is not.
      if (options || phone.os === 'android') this.uri = `file:///cache/${randomUUID()}.m4a`
      else if (phone.recordings.includes(this.uri)) phone.reportError('A recording is overwritten')
    }

    record() {}

    async stop() {
      phone.recordings.push(this.uri)
    }
  }

/** The global `expo` object, which contains the native modules. */
export function expoGlobal(phone: NativePhone) {
  const { os, device } = phone

  const tap = phone.launchTap && {
    actionIdentifier: 'expo.modules.notifications.actions.DEFAULT',
    notification: {
      date: 1,
      request: { identifier: 'tapped', content: { data: phone.launchTap }, trigger: null },
    },
  }

  const modules: Record<string, object> = {
    ExpoFetchModule: expoHttp(phone, SharedObject),
    ExponentImagePicker: {
      // The result is built when the picker opens, so a `photoCode` set while it is showing comes
      // too late for it.
      launchImageLibraryAsync: () =>
        phone.showPicker(
          phone.photoCode
            ? { canceled: false, assets: [{ uri: 'file:///photo.jpg' }] }
            : { canceled: true, assets: null },
        ),
    },
    ExpoCamera: { scanFromURLAsync: async () => [{ data: phone.photoCode }] },
    ExpoCrypto: {
      getRandomValues: (array: Uint8Array) => array.set(randomBytes(array.byteLength)),
      randomUUID,
      // Node gets the algorithm name without its dash: `SHA-256` becomes `SHA256`.
      digestStringAsync: async (name: string, text: string) =>
        createHash(name.replace('-', '')).update(text).digest('hex'),
    },
    ExpoSecureStore: {
      getValueWithKeyAsync: async (key: string) => device.secrets.get(key) ?? null,
      // The value comes before the key. The limit counts UTF-8 bytes, not characters: 2048 bytes
      // pass, while 1000 characters of three bytes each throw and leave the old value in place.
      setValueWithKeyAsync: async (value: string, key: string) => {
        // Some phones reject longer values, others truncate them.
        if (Buffer.byteLength(value) > 2048) throw new Error(`${key} is too long for the key chain`)
        device.secrets.set(key, value)
      },
      deleteValueWithKeyAsync: async (key: string) => void device.secrets.delete(key),
    },
    ExpoLocalization: {
      getLocales: () => [{ languageTag: 'en-US', languageCode: 'en', textDirection: 'ltr' }],
      getCalendars: () => [{ timeZone: 'UTC' }],
    },
    ExpoApplication: { nativeApplicationVersion: '1.0.0', nativeBuildVersion: '1' },
    ExpoDevice: { isDevice: true },
    ExponentConstants: { manifest: JSON.stringify(app.expo), executionEnvironment: 'bare' },
    ExpoUpdates: { isEnabled: false, manifest: {}, manifestString: '', commitTime: '' },
    ExpoLocalAuthentication: {
      authenticateAsync: async () =>
        device.passesBiometrics ? { success: true } : { success: false, error: 'user_cancel' },
      hasHardwareAsync: async () => true,
      isEnrolledAsync: async () => true,
      getEnrolledLevelAsync: async () => 3,
      supportedAuthenticationTypesAsync: async () => [1],
    },
    ExpoScreenCapture: {
      // Takes a moment, as on a phone. Modals that open before are not protected.
      async preventScreenCapture() {
        await sleep(100)
        // Until this line runs, a modal that opens records that screenshots were allowed, and
        // keeps that record while it is open.
        phone.blocksScreenshots = true
      },
      async allowScreenCapture() {
        phone.blocksScreenshots = false
      },
    },
    ExpoNotificationPermissionsModule: {
      // The overrides must follow the spread to take effect. This answer stays undetermined even
      // after a request was granted.
      getPermissionsAsync: async () => ({ ...granted, granted: false, status: 'undetermined' }),
      async requestPermissionsAsync() {
        // The dialog would trigger the privacy cover, which hides the code while the user writes it down.
        if (phone.find('recovery-code'))
          phone.reportError('A permission dialog covers the recovery code')
        return granted
      },
    },
    ExpoNotificationsEmitter: {
      getLastNotificationResponse: () => tap,
      getLastNotificationResponseAsync: async () => tap,
    },
    ExpoAudio: { AudioRecorder: recorderClass(phone) },
    ExponentFileSystem: {
      ...folders,
      getInfoAsync: async () => ({ exists: true, size: 5000 }),
    },
    FileSystem: folders,
    'vx-android': {
      takeLink() {
        const link = phone.launchUrl
        // Cleared on reading, so a second call returns null and the same link is not handled
        // twice.
        phone.launchUrl = null
        return link
      },
    },
    ExpoSharing: { getSharedPayloads: () => [], getResolvedSharedPayloadsAsync: async () => [] },
  }
  // These names read as undefined, as if not installed. Other names missing from the table still
  // yield a module made of defaults.
  const missing = os === 'ios' ? ['ExpoGo', 'vx-live-keepalive', 'vx-android'] : ['ExpoGo']

  // Keeps one wrapper per name, so that a listener added through one read of a module is still
  // there on the next.
  const wrapped = new Map<string, object>()
  return {
    EventEmitter,
    NativeModule,
    SharedObject,
    SharedRef: class extends SharedObject {},
    uuidv4: randomUUID,
    getViewConfig: () => ({ validAttributes: {}, directEventTypes: {} }),
    modules: new Proxy(modules, {
      get(target, name) {
        if (typeof name === 'symbol' || missing.includes(name)) return undefined
        if (!wrapped.has(name)) wrapped.set(name, moduleOf(target[name] ?? {}))
        return wrapped.get(name)
      },
    }),
  }
}
