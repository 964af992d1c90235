import { addNetworkStateListener } from 'expo-network'

/** Calls the listener when the device is online again, or on another network. */
export function onOnline(listener: () => void): void {
  addNetworkStateListener(({ isInternetReachable }) => {
    if (isInternetReachable) listener()
  })
}
