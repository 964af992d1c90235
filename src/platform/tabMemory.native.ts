import type { TabMemory } from './tabMemory.types'

/** An app on a phone is never loaded anew while somebody uses it. */
export const tabMemory: TabMemory = { read: () => null, write() {} }
