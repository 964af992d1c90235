import type { Service } from '../../context'
import { ServiceError } from '../../errors'
import { card, grabbed } from './packetViews'
import { refuse } from './refuse'
import type { Scope } from './scope'
import { type Packet, packets, shares, unclaimed } from './tables'

export const PAY_WITHIN_MS = 30 * 60_000

export type Lifecycle = ReturnType<typeof lifecycle>

/** How a packet's status changes, and who hears of it. */
export function lifecycle(service: Service, places: Scope) {
  const { db } = service

  function find(id: number): Packet {
    const [packet] = packets(db, 'id = ?', id)
    if (!packet) throw refuse('notFound')
    return packet
  }

  /** Redraws the cards of a packet wherever they are shown. */
  function tell(packetId: number) {
    const packet = find(packetId)
    const { status, shareCount: count, scene, sceneId } = packet
    const takers = grabbed(shares(db, packetId)).map(({ userId }) => userId)
    const frame = { type: 'rp_update', packetId, status, grabbed: takers.length, count }
    service.chat.push(places.watchers(packet, takers), frame)
    if (scene === 'live') service.rooms.push(sceneId ?? 0, frame)
  }

  function setStatus(id: number, status: Packet['status']) {
    const isOver = status === 'expired' || status === 'ended'
    const refund = isOver ? String(unclaimed(db, id)) : null
    db.run`update packets set status = ${status}, refund = ${refund} where id = ${id}`
    tell(id)
  }

  /** Brings the card of a packet that was paid for to the people it is for. */
  function show(packet: Packet) {
    const { id, scene, sceneId, senderId } = packet
    const place = sceneId ?? 0
    let cardId: number | null = null
    try {
      places.checkMaySend(senderId, packet) // its greeting comes from whoever was sent out since, too
      if (scene === 'dm' || scene === 'group') {
        const body = JSON.stringify(card(packet))
        cardId = service.chat.post({ convId: place, senderId, type: 'redpacket', body }).id
      } else if (scene === 'live') {
        const content = JSON.stringify({ ...card(packet), rp: 1 })
        service.rooms.say(place, { userId: senderId, kind: 'redpacket', content })
      }
      db.run`update packets set isShown = 1, cardId = ${cardId} where id = ${id}`
      tell(id)
    } catch (error) {
      if (!(error instanceof ServiceError)) {
        console.error('A red packet goes back: its place is gone', error)
      }
      setStatus(id, 'ended')
    }
  }

  return {
    find,
    tell,
    setStatus,
    show,

    own(id: number, userId: number): Packet {
      const packet = find(id)
      if (packet.senderId !== userId) throw refuse('notYours')
      return packet
    },

    /** What happens by itself as time goes by. */
    age() {
      const now = new Date().toISOString()
      const unpaidSince = new Date(Date.now() - PAY_WITHIN_MS).toISOString()
      for (const { id } of packets(db, `status = 'funding' and createdAt < ?`, unpaidSince)) {
        setStatus(id, 'failed')
      }
      for (const { id } of packets(db, `status = 'active' and expiresAt <= ?`, now)) {
        setStatus(id, 'expired')
      }
      // Nobody can claim any more: what is left need not wait for the end of its time.
      for (const packet of packets(
        db,
        `status = 'active' and isShown = 1 and scene in ('dm', 'group', 'live')`,
      )) {
        if (!places.isOpen(packet)) setStatus(packet.id, 'ended')
      }
      // The service stopped between the payment and the card.
      packets(db, `status = 'active' and isShown = 0`).forEach(show)
    },
  }
}
