/*
 * Simulates push notifications in the browser with an in-memory state object. The `push` methods
 * read and change that object, while its `tap` and `receive` pass data to the listeners that
 * `onTap` and `onReceive` put into two sets.
 */
import { fake } from './fakes'
import type { Push, PushData, PushPermission } from './push.types'

type Listener = (data: PushData) => void

const taps = new Set<Listener>()
const arrivals = new Set<Listener>()

const service = fake('push', {
  isRealDevice: false,
  permission: 'undetermined' as PushPermission,
  /** The user's answer to the permission dialog. */
  answer: 'granted' as PushPermission,
  token: null as string | null,
  channel: null as string | null,
  launchTap: null as PushData | null,
  tap: (data: PushData) => {
    for (const listener of taps) listener(data)
  },
  receive: (data: PushData) => {
    for (const listener of arrivals) listener(data)
  },
})

const subscribe = (listeners: Set<Listener>, listener: Listener) => {
  listeners.add(listener)
  // Calling the returned function a second time has no effect.
  return () => void listeners.delete(listener)
}

export const push: Push = {
  isRealDevice: service.isRealDevice,
  async nameChannel(name) {
    service.channel = name
  },
  permission: async () => service.permission,
  async requestPermission() {
    // The answer counts once: after 'granted' or 'denied', another request returns the same
    // permission, even if `answer` has changed.
    if (service.permission === 'undetermined') service.permission = service.answer
    return service.permission
  },
  token: async () => service.token,
  async cancel() {
    service.token = null
  },
  showInForeground() {},
  onTap: (listener) => subscribe(taps, listener),
  launchTap: async () => service.launchTap,
  onReceive: (listener) => subscribe(arrivals, listener),
}
