import { concatBytes, utf8ToBytes } from '@noble/hashes/utils.js'

export type Value = bigint | number | string | Uint8Array
export type Field = [number: number, value: Value | undefined]

function varint(value: bigint): Uint8Array {
  const bytes: number[] = []
  let rest = value
  for (; rest > 0x7fn; rest >>= 7n) bytes.push(Number(rest & 0x7fn) | 0x80)
  return Uint8Array.from([...bytes, Number(rest)])
}

/** One message. As the format wants it, a zero is left out like an absent value. */
export function encodeMessage(fields: Field[]): Uint8Array {
  return concatBytes(
    ...fields.flatMap(([number, value]) => {
      if (!value) return []
      if (typeof value === 'bigint' || typeof value === 'number') {
        return [varint(BigInt(number << 3)), varint(BigInt(value))]
      }
      const bytes = typeof value === 'string' ? utf8ToBytes(value) : value
      return [varint(BigInt((number << 3) | 2)), varint(BigInt(bytes.length)), bytes]
    }),
  )
}

/** Field number to its values, in the order they stand. Numbers and byte strings only. */
export function decodeMessage(bytes: Uint8Array): Map<number, (bigint | Uint8Array)[]> {
  const fields = new Map<number, (bigint | Uint8Array)[]>()
  let at = 0
  const readVarint = () => {
    let value = 0n
    for (let shift = 0n; ; shift += 7n) {
      const byte = bytes[at++]
      if (byte === undefined || shift > 63n) throw new Error('交易数据无法识别')
      value |= BigInt(byte & 0x7f) << shift
      if (byte < 0x80) return value
    }
  }
  while (at < bytes.length) {
    const tag = readVarint()
    const number = Number(tag >> 3n)
    const values = fields.get(number) ?? []
    fields.set(number, values)
    if ((tag & 7n) === 0n) {
      values.push(readVarint())
    } else if ((tag & 7n) === 2n) {
      const end = Number(readVarint()) + at
      if (end > bytes.length) throw new Error('交易数据无法识别')
      values.push(bytes.slice(at, end))
      at = end
    } else {
      throw new Error('交易数据无法识别')
    }
  }
  return fields
}
