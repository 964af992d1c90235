/*
 * Runs a table of page requests through `serveDevice` and compares the result or error message
 * with the expected outcome. One set of services limits item keys to 'pk:' and has no hardware
 * key, the other has a hardware key and no prefix. The rows share these sets and run in order, so
 * the 'get' of 'pk:1:2' relies on the 'set' before it.
 */
import { expect, test } from 'vitest'
import { type DeviceServices, serveDevice } from './deviceServices'
import { keyItems } from './keyItems'

function services(overrides: Partial<DeviceServices> = {}): DeviceServices {
  const stored = new Map<string, string>()
  const store = {
    get: async (name: string) => stored.get(name) ?? null,
    set: async (name: string, value: string) => void stored.set(name, value),
    remove: async (name: string) => void stored.delete(name),
  }
  return {
    items: keyItems('vx_', store),
    confirm: async () => {
      throw new Error('user_cancel')
    },
    ...overrides,
  }
}

const privateKeyPage = services({ keyPrefix: 'pk:' })
const thresholdPage = services({
  hardwareKey: {
    generate: async (id) => `key of ${id}`,
    sign: async (id, data) => `${id} ${data}`,
  },
})

// Without `hardwareKey`, 'hwgen' falls through to the item operations; its key passes the prefix
// check, so it ends as an unknown op.
test.each([
  [thresholdPage, { op: 'get', key: 'never set' }, null],
  [thresholdPage, { op: 'hwsign', key: 'a', value: 'AA==' }, 'a AA=='],
  [thresholdPage, { op: 'list', key: 'a' }, 'unknown op'],
  [thresholdPage, { op: 'bio', key: '' }, 'user_cancel'],
  [privateKeyPage, { op: 'set', key: 'pk:1:2', value: 'x' }, 'ok'],
  [privateKeyPage, { op: 'get', key: 'pk:1:2' }, 'x'],
  [privateKeyPage, { op: 'get', key: 'cred:x' }, 'forbidden key'],
  [privateKeyPage, { op: 'get' }, 'forbidden key'],
  [privateKeyPage, { op: 'hwgen', key: 'pk:a' }, 'unknown op'],
])('the key page request %# gets its result or error', async (page, request, outcome) => {
  const answer = await serveDevice(page, request).catch((error: Error) => error.message)
  expect(answer).toBe(outcome)
})
