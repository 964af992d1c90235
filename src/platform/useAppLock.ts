import AsyncStorage from '@react-native-async-storage/async-storage'
import { create } from 'zustand'
import { secureStore } from './secureStore'

const KEY = 'vx_app_lock_v1'

type AppLock = {
  enabled: boolean
  /** The setting has been loaded, or loading has failed. */
  hydrated: boolean
  /** The user shares the screen, which would be black with screen capture protection. */
  sharingScreen: boolean
  /** The lock screen covers the app. */
  locked: boolean
  /** The privacy cover hides the app, because it is in the background. */
  covered: boolean
  setEnabled(enabled: boolean): void
}

export const useAppLock = create<AppLock>()((set) => ({
  enabled: false,
  hydrated: false,
  sharingScreen: false,
  locked: false,
  covered: false,
  setEnabled(enabled) {
    set({ enabled })
    const value = enabled ? '1' : '0'
    // If storing fails, the setting is lost when the app ends.
    AsyncStorage.setItem(KEY, value).catch(() => {})
    secureStore.set(KEY, value).catch(() => {})
  },
}))

/** iOS keeps the secure store when the app is deleted, and with it the session. The lock must survive, too. */
const stored = async () => (await AsyncStorage.getItem(KEY)) ?? (await secureStore.get(KEY))

stored().then(
  // The app starts locked.
  (value) => useAppLock.setState({ enabled: value === '1', locked: value === '1', hydrated: true }),
  () => useAppLock.setState({ hydrated: true }),
)

const isOpen = ({ hydrated, locked, covered }: AppLock) => hydrated && !locked && !covered

/** Modals must not open above the lock or the privacy cover, where anybody could read and use them. */
export const useIsAppVisible = () => useAppLock(isOpen)

/** Runs the callback as soon as the app is neither locked nor covered. */
export function whenAppVisible(callback: () => void): void {
  if (isOpen(useAppLock.getState())) {
    callback()
    return
  }
  const stop = useAppLock.subscribe((lock) => {
    if (!isOpen(lock)) return
    stop()
    callback()
  })
}
