import { base58 } from '@scure/base'

export function toBase64(bytes: Uint8Array): string {
  let text = ''
  for (const byte of bytes) text += String.fromCharCode(byte)
  return btoa(text)
}

export const fromBase64 = (text: string): Uint8Array =>
  Uint8Array.from(atob(text), (character) => character.charCodeAt(0))

/** Returns no bytes if the text isn't valid Base58. */
export function fromBase58(text: string): Uint8Array {
  try {
    return base58.decode(text)
  } catch {
    return new Uint8Array()
  }
}

/** Also recognizes arrays of other frames, for which `instanceof` returns false. */
export const isBytes = (value: unknown): value is Uint8Array =>
  ArrayBuffer.isView(value) && Object.prototype.toString.call(value) === '[object Uint8Array]'

/** Encodes a message for signing. Converts everything except bytes to text. */
export const messageToBase64 = (message: unknown): string =>
  toBase64(isBytes(message) ? message : new TextEncoder().encode(String(message)))
