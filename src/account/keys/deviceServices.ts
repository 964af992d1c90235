import { askOwnNode } from '../../wallet/pickers/customNetworks'
import type { KeyItems } from './keyItems'

/** What a page asks of the device: `op` names the service. */
type ServiceRequest = { op: string; key?: unknown; value?: unknown }

export type DeviceServices = {
  items: KeyItems
  /** Begins the key of every item the page may touch. */
  keyPrefix?: string
  /** Asks for fingerprint, face or passcode; an empty reason gets the usual one. */
  confirm(reason: string): Promise<void>
  hardwareKey?: {
    generate(id: string): Promise<string>
    sign(id: string, dataB64: string): Promise<string>
  }
}

const textOf = (value: unknown) => (value == null ? '' : String(value))

/** Answers the request's result; the message of a failure goes to the page. */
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
