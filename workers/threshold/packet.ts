import { base64 } from '@scure/base'
import { decode, encode } from 'cbor-x/index-no-eval'

/** Protocol messages are full of bytes; inside JSON they travel as one text. */
export const pack = (value: unknown): string => base64.encode(Uint8Array.from(encode(value)))
export const unpack = <Value>(packet: string): Value => decode(base64.decode(packet)) as Value
