import type { Service } from '../../context'
import { ServiceError } from '../../errors'
import { card, grabbed } from './packetViews'
import { refuse } from './refuse'
import type { Scope } from './scope'
import { type Packet, packets, shares, unclaimed } from './tables'

export const PAY_WITHIN_MS = 30 * 60_000

export type Lifecycle = ReturnType<typeof lifecycle>

/** Changes the status of packets and notifies the users who see them. */
export function lifecycle(service: Service, scope: Scope) {
  const { db } = service

  function find(id: number): Packet {
    const [packet] = packets(db, 'id = ?', id)
    if (!packet) throw refuse('notFound')
    return packet
  }

  /** Updates the cards of a packet on all phones. */
  function notifyChange(packetId: number) {
    const packet = find(packetId)
    const { status, shareCount: count, scene, sceneId } = packet
    const claimants = grabbed(shares(db, packetId)).map(({ userId }) => userId)
    const frame = { type: 'rp_update', packetId, status, grabbed: claimants.length, count }
    service.chat.push(scope.watchers(packet, claimants), frame)
    if (scene === 'live') service.rooms.push(sceneId ?? 0, frame)
  }

  function setStatus(id: number, status: Packet['status']) {
    const isOver = status === 'expired' || status === 'ended'
    const refund = isOver ? String(unclaimed(db, id)) : null
    db.run`update packets set status = ${status}, refund = ${refund} where id = ${id}`
    notifyChange(id)
  }

  /** Posts the card of a paid packet where its recipients are. */
  function show(packet: Packet) {
    const { id, scene, sceneId, senderId } = packet
    const place = sceneId ?? 0
    let cardId: number | null = null
    try {
      scope.checkMaySend(senderId, packet) // also if the sender was removed from the room since
      if (scene === 'dm' || scene === 'group') {
        const body = JSON.stringify(card(packet))
        cardId = service.chat.post({ convId: place, senderId, type: 'redpacket', body }).id
      } else if (scene === 'live') {
        const content = JSON.stringify({ ...card(packet), rp: 1 })
        service.rooms.postMessage(place, { userId: senderId, kind: 'redpacket', content })
      }
      db.run`update packets set isShown = 1, cardId = ${cardId} where id = ${id}`
      notifyChange(id)
    } catch (error) {
      if (!(error instanceof ServiceError)) {
        console.error('Could not post the card of a red packet, refunding it:', error)
      }
      setStatus(id, 'ended')
    }
  }

  return {
    find,
    tell: notifyChange,
    setStatus,
    show,

    own(id: number, userId: number): Packet {
      const packet = find(id)
      if (packet.senderId !== userId) throw refuse('notYours')
      return packet
    },

    /** Expires and refunds packets. */
    age() {
      const now = new Date().toISOString()
      const unpaidSince = new Date(Date.now() - PAY_WITHIN_MS).toISOString()
      for (const { id } of packets(db, `status = 'funding' and createdAt < ?`, unpaidSince)) {
        setStatus(id, 'failed')
      }
      for (const { id } of packets(db, `status = 'active' and expiresAt <= ?`, now)) {
        setStatus(id, 'expired')
      }
      // Nobody can claim any more, so return the rest before the packet expires.
      for (const packet of packets(
        db,
        `status = 'active' and isShown = 1 and scene in ('dm', 'group', 'live')`,
      )) {
        if (!scope.isOpen(packet)) setStatus(packet.id, 'ended')
      }
      // The service stopped between the payment and the card.
      packets(db, `status = 'active' and isShown = 0`).forEach(show)
    },
  }
}
