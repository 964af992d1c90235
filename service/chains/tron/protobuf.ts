/**
 * Reads the protobuf wire format without a schema. `fieldsOf` collects the raw values by field
 * number, and `readMessage` checks their type only when a field is asked for. A missing field
 * reads as zero or as empty bytes.
 */
type Value = bigint | Uint8Array

/** Returns the values of each field, by field number. */
function fieldsOf(bytes: Uint8Array): Map<number, Value[]> {
  const fields = new Map<number, Value[]>()
  let at = 0
  const varint = () => {
    let value = 0n
    // Each byte adds seven bits, lowest first, so 0xac 0x02 gives 44 + 256 = 300. Ten bytes are
    // enough for 64 bits, and a longer number is malformed.
    for (let shift = 0n; shift < 70n; shift += 7n) {
      const byte = bytes[at++]
      if (byte === undefined) break
      value |= BigInt(byte & 0x7f) << shift
      if (byte < 0x80) return BigInt.asIntN(64, value)
    }
    throw new Error('Malformed varint')
  }
  while (at < bytes.length) {
    const tag = Number(varint())
    let value: Value = varint()
    // The low three bits are the wire type, and the rest is the field number: 90 is field 11 with
    // type 2. For type 2, the number just read is the length of the bytes that follow.
    if (tag & 7) {
      const end = at + Number(value)
      if ((tag & 7) !== 2 || value < 0n || end > bytes.length) throw new Error('Malformed field')
      value = bytes.slice(at, end)
      at = end
    }
    fields.set(tag >> 3, [...(fields.get(tag >> 3) ?? []), value])
  }
  return fields
}

/** Decodes a message. If a field occurs more than once, the last value counts. */
export function readMessage(message: Uint8Array) {
  const fields = fieldsOf(message)
  const all = (field: number) =>
    (fields.get(field) ?? []).map((value) => {
      if (typeof value === 'bigint') throw new Error(`Field ${field} does not contain bytes`)
      return value
    })
  return {
    all,
    bytes: (field: number) => all(field).at(-1) ?? new Uint8Array(),
    number(field: number): bigint {
      const value = fields.get(field)?.at(-1) ?? 0n
      if (typeof value !== 'bigint') throw new Error(`Field ${field} is not a number`)
      return value
    },
  }
}
