/*
 * Shapes stored packets and shares into what the clients get: cards, packet details, short states
 * and lists of claims. The functions only read. Totals and shares remain strings of base units,
 * and `formatUnits` makes the readable amounts where a `display` is returned. What depends on the
 * reader, such as their own share, is worked out from the ID passed in.
 */
import { formatUnits } from 'viem'
import type {
  ReceivedShare,
  Redpacket,
  RedpacketClaimant,
  RedpacketState,
} from '../../../src/api/redpacket'
import type { Service } from '../../context'
import type { Database } from '../../db'
import { type Packet, packets, type Share, shares, tokenOf } from './tables'

/** The content of a packet's card in chats, posts and live rooms. */
export function card({ id: packetId, code, blessing, mode, shareCount: count, tokenId }: Packet) {
  const { symbol, chain } = tokenOf({ tokenId })
  return { packetId, code, blessing, symbol, chain, mode, count }
}

/**
 * The type guard also promises a time, which holds because a claim writes `userId` and `at` in one
 * update.
 */
export const grabbed = (all: Share[]) =>
  all.filter((share): share is Share & { userId: number; at: string } => share.userId !== null)

/**
 * `readerId` affects only `mine` and `isMine`. A reader without a share gets null for `mine`, also
 * if they are the sender.
 */
export function describe(db: Database, packet: Packet, readerId: number): Redpacket {
  const { symbol, decimals, chain } = tokenOf(packet)
  const all = shares(db, packet.id)
  const ownShare = all.find(({ userId }) => userId === readerId)
  const { id, code, blessing, mode, shareCount, status, requirements, scene, createdAt } = packet
  return {
    id,
    code,
    blessing,
    chain,
    token: { symbol, decimals },
    mode,
    shareCount,
    grabbedCount: grabbed(all).length,
    totalAmount: packet.total,
    refundedAmount: packet.refund ?? '0',
    status,
    requirements,
    mine: ownShare ? { amount: ownShare.amount } : null,
    isMine: packet.senderId === readerId,
    scene,
    createdAt,
  }
}

/**
 * Builds on `describe`, so both views count claims alike. With 6 decimals, an amount of 1500000 is
 * displayed as 1.5, and a null `mine` stays null.
 */
export function stateOf(db: Database, packet: Packet, readerId: number): RedpacketState {
  const { grabbedCount, mine, token } = describe(db, packet, readerId)
  const { id, status, shareCount: count, expiresAt } = packet
  return {
    id,
    status,
    grabbed: grabbedCount,
    count,
    mine: mine && { ...mine, display: formatUnits(BigInt(mine.amount), token.decimals) },
    expiresAt: expiresAt ?? undefined,
  }
}

/**
 * Falls back to the handle only if the display name is null or undefined, so an empty display name
 * is kept. Without either, the result is empty too and callers must cope with that.
 */
export function nameOf({ people }: Service, userId: number) {
  const { displayName, handle } = people.person(userId)
  return displayName ?? (handle && `@${handle}`)
}

export const senderOf = (service: Service, { senderId }: Packet) => ({
  name: nameOf(service, senderId),
  avatar: service.people.person(senderId).avatarUrl ?? undefined,
})

/** Returns whether the share is the largest one. Unknown until all shares are claimed. */
export const isBestLuck = ({ status }: Packet, { isBest }: Share) =>
  status === 'finished' && Boolean(isBest)

/** All claimed shares, newest first. */
export const claimants = (service: Service, packet: Packet): RedpacketClaimant[] =>
  grabbed(shares(service.db, packet.id))
    .sort((left, right) => right.at.localeCompare(left.at))
    .map((share) => ({
      userId: share.userId,
      name: nameOf(service, share.userId),
      avatarUrl: service.people.person(share.userId).avatarUrl,
      at: share.at,
      amount: share.amount,
      best: isBestLuck(packet, share),
    }))

export function received(service: Service, userId: number, limit: number): ReceivedShare[] {
  const { db } = service
  const ownShares = db.rows<Share>`select * from packet_shares where userId = ${userId} order by at desc
    limit ${limit}`
  // `flatMap` drops a share whose packet isn't found, so the list can be shorter than `limit`,
  // which counts shares.
  return ownShares.flatMap((share) => {
    const { id: shareId, packetId, amount, at } = share
    return packets(db, 'id = ?', packetId).map((packet) => {
      const { symbol, decimals } = tokenOf(packet)
      return {
        shareId,
        packetId,
        sender: { name: nameOf(service, packet.senderId) },
        scene: packet.scene,
        blessing: packet.blessing,
        at: at ?? '',
        display: formatUnits(BigInt(amount), decimals),
        symbol,
        best: isBestLuck(packet, share),
      }
    })
  })
}
