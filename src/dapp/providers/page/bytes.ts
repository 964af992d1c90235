import { base58 } from '@scure/base'

export function toBase64(bytes: Uint8Array): string {
  let text = ''
  for (const byte of bytes) text += String.fromCharCode(byte)
  return btoa(text)
}

export const fromBase64 = (text: string): Uint8Array =>
  Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0))

/** No bytes for text that is not Base58. */
export function fromBase58(text: string): Uint8Array {
  try {
    return base58.decode(text)
  } catch {
    return new Uint8Array()
  }
}

/** Whether bytes, also those that another frame of the page made. */
export const isBytes = (value: unknown): value is Uint8Array =>
  ArrayBuffer.isView(value) && Object.prototype.toString.call(value) === '[object Uint8Array]'

/** A message to sign: bytes as they are, anything else as its text. */
export const messageToBase64 = (message: unknown): string =>
  toBase64(isBytes(message) ? message : new TextEncoder().encode(String(message)))
