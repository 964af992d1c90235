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

const text = (value: string) => new TextEncoder().encode(value)

/** Encodes a P-256 key for ES256 signatures as CBOR: {1: 2, 3: -7, -1: 1, -2: x, -3: y}. */
export const coseKey = (point: Uint8Array): Bytes =>
  join(
    [0xa5, 1, 2, 3, 0x26, 0x20, 1],
    [0x21, 0x58, 32],
    point.slice(1, 33),
    [0x22, 0x58, 32],
    point.slice(33, 65),
  )

/** Encodes {fmt: "none", attStmt: {}, authData} as CBOR. */
export const attestation = (authData: Uint8Array): Bytes =>
  join(
    [0xa3, 0x63],
    text('fmt'),
    [0x64],
    text('none'),
    [0x67],
    text('attStmt'),
    [0xa0, 0x68],
    text('authData'),
    [0x58, authData.length],
    authData,
  )

/** Converts a signature from the format of Web Crypto (r and s) to DER. */
export function derSignature(raw: Uint8Array): Bytes {
  const body = join(derInteger(raw.slice(0, 32)), derInteger(raw.slice(32, 64)))
  return join([0x30, body.length], body)
}

function derInteger(bytes: Uint8Array): Bytes {
  const firstDigit = bytes.findIndex((byte) => byte !== 0)
  const digits = bytes.slice(firstDigit < 0 ? bytes.length - 1 : firstDigit)
  // Without the zero byte, the number would be negative.
  const sign = (digits[0] ?? 0) & 0x80 ? [0] : []
  return join([0x02, sign.length + digits.length], sign, digits)
}
