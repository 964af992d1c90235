/** What a device that sends wallet keys needs to know of the receiving one. */
export type DeviceCode = { sessionId: string; receiverPub: string; sasSalt: string }

const PREFIX = 'vxdl:'

/** The text of the QR code. "2of3" names the kind of wallets: threshold wallets. */
export const deviceCodeText = ({ sessionId, receiverPub, sasSalt }: DeviceCode) =>
  PREFIX + JSON.stringify({ s: sessionId, p: receiverPub, salt: sasSalt, w: '2of3' })

export const isDeviceCode = (scanned: string) => scanned.trim().startsWith(PREFIX)

/**
 * What the camera saw goes from the scanner to the screen that sends keys by this way alone. As a parameter
 * of its route, a banner could name a code, too.
 */
export const byCamera: { code?: string } = {}

/** Reads the JSON form and the short one, "vxdl:" with session, key and salt joined by ".". */
export function readDeviceCode(scanned: string): DeviceCode {
  const text = scanned.trim().slice(PREFIX.length)
  const [sessionId, receiverPub, sasSalt] = text.startsWith('{') ? jsonParts(text) : text.split('.')
  if (!sessionId || !receiverPub || !sasSalt) throw new Error('二维码内容不完整')
  return { sessionId, receiverPub, sasSalt }
}

function jsonParts(text: string): string[] {
  try {
    const { s, p, salt } = JSON.parse(text)
    return [s, p, salt].filter((part) => typeof part === 'string')
  } catch {
    return [] // cut off
  }
}
