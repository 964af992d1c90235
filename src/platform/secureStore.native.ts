import * as SecureItems from 'expo-secure-store'
import { chunkedStore } from './chunkedStore'

// Only readable while the device is unlocked, and not included in backups.
const options = { keychainAccessible: SecureItems.WHEN_UNLOCKED_THIS_DEVICE_ONLY }

// The records of earlier payments are long, and each payment reads them several times.
const isCached = (name: string) => name.includes('_payments_')

export const secureStore = chunkedStore(
  {
    get: (name) => SecureItems.getItemAsync(name, options),
    set: (name, value) => SecureItems.setItemAsync(name, value, options),
    remove: (name) => SecureItems.deleteItemAsync(name, options),
  },
  isCached,
)
