type Bytes = Uint8Array<ArrayBuffer>

export const join = (...parts: ArrayLike<number>[]): Bytes => {
  const joined = new Uint8Array(parts.reduce((length, part) => length + part.length, 0))
  let offset = 0
  for (const part of parts) {
    joined.set(part, offset)
    offset += part.length
  }
  return joined
}

export const toBase64 = (bytes: Uint8Array): string => btoa(String.fromCharCode(...bytes))

export const fromBase64 = (text: string): Bytes =>
  Uint8Array.from(atob(text), (character) => character.charCodeAt(0))

export const toBase64Url = (bytes: Uint8Array): string =>
  toBase64(bytes).replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '')

export type CborValue = number | string | Uint8Array | Map<number | string, CborValue>

/** Writes the few kinds of CBOR that a credential needs; maps keep the order of their entries. */
export function cbor(value: CborValue): Bytes {
  if (typeof value === 'number' && Number.isSafeInteger(value)) {
    return value >= 0 ? join(head(0, value)) : join(head(1, -1 - value))
  }
  if (value instanceof Uint8Array) return join(head(2, value.length), value)
  if (typeof value === 'string') {
    const text = new TextEncoder().encode(value)
    return join(head(3, text.length), text)
  }
  if (value instanceof Map) {
    const entries = [...value].flatMap(([key, entry]) => [cbor(key), cbor(entry)])
    return join(head(5, value.size), ...entries)
  }
  throw new Error('cbor')
}

function head(major: number, argument: number): number[] {
  const type = major << 5
  if (argument < 24) return [type | argument]
  if (argument < 0x100) return [type | 24, argument]
  if (argument < 0x10000) return [type | 25, argument >> 8, argument & 0xff]
  return [
    type | 26,
    argument >>> 24,
    (argument >> 16) & 0xff,
    (argument >> 8) & 0xff,
    argument & 0xff,
  ]
}

/** A P-256 key for ES256 signatures, from its uncompressed point. */
export const coseKey = (point: Uint8Array): Bytes =>
  cbor(
    new Map<number, CborValue>([
      [1, 2],
      [3, -7],
      [-1, 1],
      [-2, point.slice(1, 33)],
      [-3, point.slice(33, 65)],
    ]),
  )

/** From r and s side by side, as scripts get a signature, to the form that verifiers expect. */
export function derSignature(raw: Uint8Array): Bytes {
  const body = join(derInteger(raw.slice(0, 32)), derInteger(raw.slice(32, 64)))
  return join([0x30, body.length], body)
}

function derInteger(bytes: Uint8Array): Bytes {
  const firstDigit = bytes.findIndex((byte) => byte !== 0)
  const digits = bytes.slice(firstDigit < 0 ? bytes.length - 1 : firstDigit)
  // A leading bit would make the number negative.
  const sign = (digits[0] ?? 0) & 0x80 ? [0] : []
  return join([0x02, sign.length + digits.length], sign, digits)
}
