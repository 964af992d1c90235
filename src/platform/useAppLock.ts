import AsyncStorage from '@react-native-async-storage/async-storage'
import { create } from 'zustand'
import { secureStore } from './secureStore'

const KEY = 'vx_app_lock_v1'

type AppLock = {
  enabled: boolean
  /** The stored switch has been read, or could not be. */
  hydrated: boolean
  /** Others watch this screen: with the screen guard on they would see nothing. */
  sharingScreen: boolean
  /** Nobody sees the app behind the lock. */
  locked: boolean
  /** The app is not in use: the privacy cover hides it. */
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
    // What fails holds until the app ends.
    AsyncStorage.setItem(KEY, value).catch(() => {})
    secureStore.set(KEY, value).catch(() => {})
  },
}))

/** An iPhone keeps the session when the app is deleted, and with it the lock: only there. */
const stored = async () => (await AsyncStorage.getItem(KEY)) ?? (await secureStore.get(KEY))

stored().then(
  // An app that starts asks first.
  (value) => useAppLock.setState({ enabled: value === '1', locked: value === '1', hydrated: true }),
  () => useAppLock.setState({ hydrated: true }),
)

const isOpen = ({ hydrated, locked, covered }: AppLock) => hydrated && !locked && !covered

/** Nothing opens above the lock or the cover that it follows, where anybody could read and answer it. */
export const useIsAppVisible = () => useAppLock(isOpen)

/** Now, or as soon as the owner sees the app again. */
export function whenAppVisible(work: () => void): void {
  if (isOpen(useAppLock.getState())) {
    work()
    return
  }
  const stop = useAppLock.subscribe((lock) => {
    if (!isOpen(lock)) return
    stop()
    work()
  })
}
