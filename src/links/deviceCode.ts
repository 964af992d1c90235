/** Connection data of the device that receives the wallet keys. */
export type DeviceCode = { sessionId: string; receiverPub: string; sasSalt: string }

const PREFIX = 'vxdl:'

/** The text of the QR code. "2of3" stands for threshold wallets. */
export const deviceCodeText = ({ sessionId, receiverPub, sasSalt }: DeviceCode) =>
  PREFIX + JSON.stringify({ s: sessionId, p: receiverPub, salt: sasSalt, w: '2of3' })

export const isDeviceCode = (scanned: string) => scanned.trim().startsWith(PREFIX)

/**
 * Passes a scanned code to the screen that sends the keys. It is not a route parameter, because banners
 * and notifications can set those.
 */
export const byCamera: { code?: string } = {}

/** Parses the JSON format and the short format "vxdl:SESSION.KEY.SALT". */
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
    return [] // Truncated JSON.
  }
}
