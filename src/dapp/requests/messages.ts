import type { Row } from './signRequest'

/** Text whose every sign can be seen, tabs and line breaks aside. */
const READABLE = /^[\t\n\r\x20-\x7e\u00a0-\u{10ffff}]*$/u

/** Strict: bytes that are no text give null. */
function utf8Text(bytes: Uint8Array): string | null {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return null
  }
}

/** The message in words, where its bytes are such. */
export function msgPreview(message: unknown): string {
  const text = typeof message === 'string' ? message : (JSON.stringify(message) ?? '')
  const digits = /^(?:0x)?((?:[0-9a-f]{2})+)$/i.exec(text)?.[1]
  const bytes = digits?.match(/../g)?.map((pair) => Number.parseInt(pair, 16))
  const words = bytes ? utf8Text(Uint8Array.from(bytes)) : null
  return words && READABLE.test(words) ? words : text
}

/** Rows for a message that arrives as base64. */
export function messageRows(network: string, message: unknown, t: (text: string) => string): Row[] {
  return [
    { k: t('网络'), v: network },
    { k: t('签名消息'), v: base64Text(String(message ?? '')) || t('(二进制消息)') },
  ]
}

function base64Text(base64: string): string | null {
  try {
    return utf8Text(Uint8Array.from(atob(base64), (character) => character.charCodeAt(0)))
  } catch {
    return null
  }
}
