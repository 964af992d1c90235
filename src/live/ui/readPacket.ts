import type { RedpacketCardPayload } from '../../redpacket/packets/cardPayload'

/** A red packet of the live service. */
export type LiveRedpacket = { packetId: number; blessing?: string; symbol?: string }

/** A red packet of the red-packet service, marked by `rp`. */
type ChatPacket = (RedpacketCardPayload & { rp: 1 }) | LiveRedpacket

/** Returns the red packet of a chat line, or null. */
export function readPacket(content: string): ChatPacket | null {
  try {
    const packet = JSON.parse(content)
    return packet && typeof packet === 'object' ? packet : null
  } catch {
    return null
  }
}
