import { base64 } from '@scure/base'
import { decode, encode } from 'cbor-x/index-no-eval'

/** `base64` uses the fast version of browsers, but not the one of Node.js. */
const text: typeof base64 = globalThis.Buffer
  ? {
      encode: (bytes) =>
        Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length).toString('base64'),
      decode: (packet) => Uint8Array.from(Buffer.from(packet, 'base64')),
    }
  : base64

export const toBytes = (value: unknown): Uint8Array => Uint8Array.from(encode(value))

/** Marks a byte string. */
const BYTES = 64
/**
 * Maximum number of values in a message, excluding byte strings. Ours have a few dozen, and millions would
 * take seconds to read.
 */
const MAX_VALUES = 10_000

/**
 * Rejects CBOR tags for big numbers, references and other types. We don't use them, and a single one can
 * block the reader for hours. Each value starts with its type and length, so this check doesn't have to
 * decode them.
 */
function check(bytes: Uint8Array, maxValues: number): void {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length)
  for (let at = 0, values = 0; at < bytes.length; values += 1) {
    if (values > maxValues) throw new Error('Expected fewer values')
    const first = view.getUint8(at++)
    const kind = first >> 5
    let number = first & 31
    if (number > 27) throw new Error('Expected a value with a length')
    if (number > 23) {
      const end = at + 2 ** (number - 24)
      for (number = 0; at < end; at += 1) number = number * 256 + view.getUint8(at)
    }
    if (kind === 6 && number !== BYTES) throw new Error(`Unexpected tag ${number}`)
    if (kind === 2 || kind === 3) at += number // skips the content of bytes and texts
  }
}

/** The ECDSA library writes each byte as a separate value. */
export function fromBytes<Value>(bytes: Uint8Array, maxValues = Number.POSITIVE_INFINITY): Value {
  check(bytes, maxValues)
  return decode(bytes) as Value
}

/** Serializes a protocol message as CBOR in base64, because it consists mostly of bytes. */
export const pack = (value: unknown): string => text.encode(toBytes(value))
export const unpack = <Value>(packet: string): Value => fromBytes(text.decode(packet), MAX_VALUES)
