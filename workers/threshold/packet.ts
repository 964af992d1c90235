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
export const fromBytes = <Value>(bytes: Uint8Array): Value => decode(bytes) as Value

/** Protocol messages are full of bytes; inside JSON they travel as one text. */
export const pack = (value: unknown): string => text.encode(toBytes(value))
export const unpack = <Value>(packet: string): Value => fromBytes(text.decode(packet))
