import type { Redpacket } from '../../api/redpacket'

/** The data of a packet's card, which chat messages and live rooms contain. */
export type RedpacketCardPayload = {
  packetId: number
  /** Used to load the packet. */
  code: string
  blessing?: string
  symbol: string
  logo?: string | null
  chain?: string
  mode: string
  /** Total number of shares. */
  count: number
}

export const cardPayload = (packet: Redpacket): RedpacketCardPayload => ({
  packetId: packet.id,
  code: packet.code,
  blessing: packet.blessing,
  symbol: packet.token?.symbol ?? '',
  logo: packet.token?.logo ?? null,
  chain: packet.chain,
  mode: packet.mode,
  count: packet.shareCount,
})
