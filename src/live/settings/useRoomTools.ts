import { useState } from 'react'
import type { RedpacketCardPayload } from '../../redpacket/packets/cardPayload'
import { useLinkedGroup } from '../shelf/useLinkedGroup'
import type { LiveRedpacket } from '../ui/readPacket'

type RoomSheet =
  | { name: 'settings' | 'tokens' | 'banned' | 'group' | 'dapps' | 'newPacket' }
  | { name: 'forward'; card: 'live' | 'group'; toFriends?: boolean }
  | { name: 'packet'; packet: RedpacketCardPayload }
  | { name: 'livePacket'; packet: LiveRedpacket }

export type RoomTools = ReturnType<typeof useRoomTools>

/**
 * The state of the room's settings, linked group, DApps, pinned tokens and red packets.
 * `RoomShelf` and `RoomSheets` show them.
 */
export function useRoomTools() {
  const [sheet, open] = useState<RoomSheet | null>(null)
  const linkedGroup = useLinkedGroup()
  return {
    sheet,
    open,
    close: () => open(null),
    linkedGroup,
  }
}
