import { concatBytes, utf8ToBytes } from '@noble/hashes/utils.js'

type Value = bigint | number | string | Uint8Array
export type Field = [number: number, value: Value | undefined]

function varint(value: bigint): Uint8Array {
  // A negative number would never end, and the bytes after it would be read as other fields.
  if (value < 0n) throw new Error('交易数据无法识别')
  const bytes: number[] = []
  let rest = value
  for (; rest > 0x7fn; rest >>= 7n) bytes.push(Number(rest & 0x7fn) | 0x80)
  return Uint8Array.from([...bytes, Number(rest)])
}

/** Encodes a message by field numbers. Lists may repeat a number. Protobuf leaves out zeros. */
export function encodeMessage(fields: Field[] | Record<number, Field[1]>): Uint8Array {
  const list = Array.isArray(fields) ? fields : Object.entries(fields)
  return concatBytes(
    ...list.flatMap(([number, value]) => {
      if (!value) return []
      const tag = Number(number) << 3
      if (typeof value === 'bigint' || typeof value === 'number') {
        return [varint(BigInt(tag)), varint(BigInt(value))]
      }
      const bytes = typeof value === 'string' ? utf8ToBytes(value) : value
      return [varint(BigInt(tag | 2)), varint(BigInt(bytes.length)), bytes]
    }),
  )
}
