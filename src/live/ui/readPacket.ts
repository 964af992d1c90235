import type { RedpacketCardPayload } from '../../redpacket/packets/cardPayload'

/** The live service's own kind of red packet. */
export type LiveRedpacket = { packetId: number; blessing?: string; symbol?: string }

/** `rp` marks one of the red-packet service. */
type ChatPacket = (RedpacketCardPayload & { rp: 1 }) | LiveRedpacket

/** The red packet of a chat line; null when the line holds none. */
export function readPacket(content: string): ChatPacket | null {
  try {
    const packet = JSON.parse(content)
    return packet && typeof packet === 'object' ? packet : null
  } catch {
    return null
  }
}
