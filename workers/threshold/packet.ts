import { base64 } from '@scure/base'
import { decode, encode } from 'cbor-x/index-no-eval'

/** Browsers have a quick form inside, which `base64` finds; that of Node.js it does not know. */
const text: typeof base64 = globalThis.Buffer
  ? {
      encode: (bytes) =>
        Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length).toString('base64'),
      decode: (packet) => Uint8Array.from(Buffer.from(packet, 'base64')),
    }
  : base64

export const toBytes = (value: unknown): Uint8Array => Uint8Array.from(encode(value))

/** Before a list of bytes. */
const BYTES = 64
/** In a message, beside its bytes. Ours have some dozens; millions take seconds to read. */
const MAX_VALUES = 10_000

/**
 * Other tags stand for huge numbers, references and more. We write none, and a single one can keep its reader
 * busy for hours. Each value begins with its kind and a number, so they are found without reading any.
 */
function check(bytes: Uint8Array, mostValues: number): void {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length)
  for (let at = 0, values = 0; at < bytes.length; values += 1) {
    if (values > mostValues) throw new Error('A value of too many others')
    const first = view.getUint8(at++)
    const kind = first >> 5
    let number = first & 31
    if (number > 27) throw new Error('A value without a length')
    if (number > 23) {
      const end = at + 2 ** (number - 24)
      for (number = 0; at < end; at += 1) number = number * 256 + view.getUint8(at)
    }
    if (kind === 6 && number !== BYTES) throw new Error(`A value with the tag ${number}`)
    if (kind === 2 || kind === 3) at += number // bytes and texts follow
  }
}

/** The ECDSA library writes each byte as a value. */
export function fromBytes<Value>(bytes: Uint8Array, mostValues = Number.POSITIVE_INFINITY): Value {
  check(bytes, mostValues)
  return decode(bytes) as Value
}

/** Protocol messages are full of bytes; inside JSON they travel as one text. */
export const pack = (value: unknown): string => text.encode(toBytes(value))
export const unpack = <Value>(packet: string): Value => fromBytes(text.decode(packet), MAX_VALUES)
