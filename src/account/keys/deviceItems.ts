/*
 * Gives each key page its own prefix in the shared secure store.
 */
import { secureStore } from '../../platform/secureStore'
import { keyItems } from './keyItems'

export const thresholdItems = keyItems('vx2_', secureStore)
export const privateKeyItems = keyItems('vx3_', secureStore)
