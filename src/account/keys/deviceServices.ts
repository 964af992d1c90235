import { askOwnNode } from '../../wallet/pickers/customNetworks'
import type { KeyItems } from './keyItems'

/** A request from a page to the device. `op` is the name of the service. */
type ServiceRequest = { op: string; key?: unknown; value?: unknown }

export type DeviceServices = {
  items: KeyItems
  /** Prefix of all item keys that the page may access. */
  keyPrefix?: string
  /** Asks for the fingerprint, face or passcode. An empty reason is replaced by the default. */
  confirm(reason: string): Promise<void>
  hardwareKey?: {
    generate(id: string): Promise<string>
    sign(id: string, dataB64: string): Promise<string>
  }
}

const textOf = (value: unknown) => (value == null ? '' : String(value))

/** Returns the result of a request. The page gets the message of an error. */
export async function serveDevice(
  services: DeviceServices,
  request: ServiceRequest,
): Promise<string | null> {
  const { items, keyPrefix = '', hardwareKey } = services
  const key = textOf(request.key)
  const value = textOf(request.value)

  if (request.op === 'bio') {
    await services.confirm(key)
    return 'ok'
  }
  if (request.op === 'node') return askOwnNode(key, value)
  if (hardwareKey && request.op === 'hwgen') return hardwareKey.generate(key)
  if (hardwareKey && request.op === 'hwsign') return hardwareKey.sign(key, value)

  if (!key.startsWith(keyPrefix)) throw new Error('forbidden key')
  switch (request.op) {
    case 'get':
      return items.get(key)
    case 'set':
      await items.set(key, value)
      return 'ok'
    case 'remove':
      await items.remove(key)
      return 'ok'
    default:
      throw new Error('unknown op')
  }
}
