/*
 * Holds one simulated share and hands it to current listeners at once and to later ones when they
 * subscribe, until reset clears it.
 */
import { fake } from './fakes'
import type { ShareInbox, ShareIntent } from './shareIntent.types'

export type { ShareIntent } from './shareIntent.types'

const listeners = new Set<(intent: ShareIntent) => void>()

// Other apps can't share into a web page. Tests can simulate it.
const system = fake('shareIntent', {
  waiting: null as ShareIntent | null,
  share: (intent: ShareIntent) => {
    // Set before the listeners run, so that one calling reset leaves nothing waiting.
    system.waiting = intent
    for (const listener of listeners) listener(intent)
  },
})

export const shareInbox: ShareInbox = {
  onShare(listener) {
    listeners.add(listener)
    if (system.waiting) listener(system.waiting)
    return () => void listeners.delete(listener)
  },
  reset() {
    system.waiting = null
  },
}
