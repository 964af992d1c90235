import AsyncStorage from '@react-native-async-storage/async-storage'
import { create } from 'zustand'

const KEY = 'vx_app_lock_v1'

type AppLock = {
  enabled: boolean
  /** The stored switch has been read, or could not be. */
  hydrated: boolean
  /** Others watch this screen: with the screen guard on they would see nothing. */
  sharingScreen: boolean
  /** Nobody sees the app behind the lock. */
  locked: boolean
  setEnabled(enabled: boolean): void
}

export const useAppLock = create<AppLock>()((set) => ({
  enabled: false,
  hydrated: false,
  sharingScreen: false,
  locked: false,
  setEnabled(enabled) {
    set({ enabled })
    AsyncStorage.setItem(KEY, enabled ? '1' : '0').catch(() => {}) // holds until the app ends
  },
}))

AsyncStorage.getItem(KEY).then(
  // An app that starts asks first.
  (stored) =>
    useAppLock.setState({ enabled: stored === '1', locked: stored === '1', hydrated: true }),
  () => useAppLock.setState({ hydrated: true }),
)
