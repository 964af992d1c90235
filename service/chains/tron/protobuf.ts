import { concatBytes } from '@noble/hashes/utils.js'

type Value = bigint | Uint8Array

/** A decoded message: field number to its values, in order. */
export class Message {
  private constructor(private readonly fields: Map<number, Value[]>) {}

  static decode(bytes: Uint8Array): Message {
    const fields = new Map<number, Value[]>()
    let at = 0
    const varint = () => {
      let value = 0n
      for (let shift = 0n; shift < 70n; shift += 7n) {
        const byte = bytes[at++]
        if (byte === undefined) break
        value |= BigInt(byte & 0x7f) << shift
        if (byte < 0x80) return BigInt.asIntN(64, value)
      }
      throw new Error('Broken number')
    }
    while (at < bytes.length) {
      const tag = Number(varint())
      const values = fields.get(tag >> 3) ?? []
      fields.set(tag >> 3, values)
      if ((tag & 7) === 0) {
        values.push(varint())
        continue
      }
      const length = Number(varint())
      if ((tag & 7) !== 2 || length < 0 || at + length > bytes.length)
        throw new Error('Broken field')
      values.push(bytes.slice(at, at + length))
      at += length
    }
    return new Message(fields)
  }

  number(field: number): bigint {
    const value = this.fields.get(field)?.at(-1) ?? 0n
    if (typeof value !== 'bigint') throw new Error(`Field ${field} is no number`)
    return value
  }

  all(field: number): Uint8Array[] {
    return (this.fields.get(field) ?? []).map((value) => {
      if (typeof value === 'bigint') throw new Error(`Field ${field} holds no bytes`)
      return value
    })
  }

  bytes(field: number): Uint8Array {
    return this.all(field).at(-1) ?? new Uint8Array()
  }

  message(field: number): Message {
    return Message.decode(this.bytes(field))
  }
}

function varint(value: bigint): number[] {
  return value > 0x7fn ? [Number(value & 0x7fn) | 0x80, ...varint(value >> 7n)] : [Number(value)]
}

/** Zeros and empty values are left out, as the format has it. */
export function encode(fields: [number: number, value: Value][]): Uint8Array {
  return concatBytes(
    ...fields.map(([field, value]) => {
      if (typeof value === 'bigint') {
        return Uint8Array.from(value ? [...varint(BigInt(field << 3)), ...varint(value)] : [])
      }
      if (!value.length) return value
      const head = [...varint(BigInt((field << 3) | 2)), ...varint(BigInt(value.length))]
      return concatBytes(Uint8Array.from(head), value)
    }),
  )
}
