import { fromBytes, toBytes } from './packet'

/** Length of a key or hash. Shorter lists may contain other numbers. */
const MIN_BYTES = 32

/**
 * Halves the size of the ECDSA library's messages. The library writes bytes as lists of numbers, but also
 * accepts byte strings, which it reads five times as fast.
 */
export const compactBytes = (written: Uint8Array): Uint8Array =>
  toBytes(withBytes(fromBytes(written)))

const isRecord = (value: unknown): value is object =>
  (value as object | null)?.constructor === Object

function withBytes(value: unknown): unknown {
  if (Array.isArray(value)) return bytesIn(value) ?? value.map(withBytes)
  if (!isRecord(value)) return value
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, withBytes(part)]))
}

/** Returns null if the list contains anything except bytes. */
function bytesIn(list: unknown[]): Uint8Array | null {
  if (list.length < MIN_BYTES || typeof list[0] !== 'number') return null
  const bytes = new Uint8Array(list.length)
  for (let at = 0; at < list.length; at += 1) {
    bytes[at] = list[at] as number
    if (bytes[at] !== list[at]) return null
  }
  return bytes
}
