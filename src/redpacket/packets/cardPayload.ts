import type { Redpacket } from '../../api/redpacket'

/** What a card shows and what the open sheet opens. Chat messages and live-room lines carry it. */
export type RedpacketCardPayload = {
  packetId: number
  /** The open sheet loads the packet by it. */
  code: string
  blessing?: string
  symbol: string
  logo?: string | null
  chain?: string
  mode: string
  /** Shares in all. */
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
