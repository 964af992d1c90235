import { base64 } from '@scure/base'
import { decode, encode } from 'cbor-x/index-no-eval'

export const toBytes = (value: unknown): Uint8Array => Uint8Array.from(encode(value))
export const fromBytes = <Value>(bytes: Uint8Array): Value => decode(bytes) as Value

/** Protocol messages are full of bytes; inside JSON they travel as one text. */
export const pack = (value: unknown): string => base64.encode(toBytes(value))
export const unpack = <Value>(packet: string): Value => fromBytes(base64.decode(packet))
