import type { RedpacketRequirement } from '../../../src/api/redpacket'
import type { Service } from '../../context'
import type { ServiceError } from '../../errors'
import { refuse } from './refuse'
import type { Packet } from './tables'

type Place = Pick<Packet, 'scene' | 'sceneId'>

/** Decides who may send a packet to a place, and who may claim it. */
export function scope(service: Service) {
  const { db } = service

  const isLive = (sceneId: number | null) => service.rooms.byId(sceneId ?? 0)?.status === 'live'

  /** Throws if the user may not send there. Returns the number of possible recipients. */
  function checkMaySend(userId: number, { scene, sceneId }: Place): number {
    const { chat } = service
    if (scene === 'feed') return Number.POSITIVE_INFINITY
    const place = sceneId ?? 0
    if (scene === 'live') {
      if (!isLive(place)) throw refuse('liveEnded')
      if (!service.rooms.members(place).includes(userId)) throw refuse('notInRoom')
      // The packet's greeting appears in the room's chat.
      if (service.rooms.isMuted(place, userId)) throw refuse('muted')
      return Number.POSITIVE_INFINITY // more people can still join
    }
    if ((scene === 'group') !== Boolean(chat.group(place))) throw refuse('badScene')
    const members = chat.members(place)
    if (!members.includes(userId)) throw refuse('notMember')
    chat.checkMayWrite(place, userId)
    return members.length
  }

  function checkRequirements(userId: number, requirements: RedpacketRequirement[]) {
    for (const requirement of requirements) {
      if (requirement?.type === 'follow') {
        if (requirement.userId !== userId) throw refuse('reqFollowSelf')
      } else if (requirement?.type === 'join_group') {
        const role = service.chat.group(requirement.convId)
          ? service.chat.role(requirement.convId, userId)
          : null
        if (role !== 'owner' && role !== 'admin') throw refuse('reqNotAdmin')
      } else {
        throw refuse('badRequirement')
      }
    }
    const kinds = new Set(requirements.map(({ type }) => type))
    if (kinds.size < requirements.length) throw refuse('badRequirement')
  }

  const isInGroup = (convId: number, userId: number) =>
    service.chat.members(convId).includes(userId)

  const isPosted = (packetId: number) =>
    Boolean(db.row`select 1 from posts where redpacket_id = ${packetId}`)

  /** Returns the first requirement that the user hasn't fulfilled. */
  const missing = ({ requirements, senderId }: Packet, userId: number) =>
    requirements.find((requirement) =>
      requirement.type === 'follow'
        ? userId !== senderId && !service.people.follows(userId, requirement.userId)
        : !isInGroup(requirement.convId, userId),
    )

  function placeRefusal(packet: Packet, userId: number): ServiceError | null {
    const { id, scene, senderId, requirements } = packet
    const place = packet.sceneId ?? 0
    switch (scene) {
      case 'dm':
        return userId !== senderId && isInGroup(place, userId) ? null : refuse('notInScope')
      case 'group': {
        // Remembers users who opened the link, because they may be asked to join the group. An ID alone is
        // not enough, since IDs can be guessed.
        const isInvited =
          requirements.some((one) => one.type === 'join_group') && readers.get(id)?.has(userId)
        return isInvited || isInGroup(place, userId) ? null : refuse('notInScope')
      }
      case 'feed':
        return isPosted(id) ? null : refuse('postGone')
      case 'live':
        if (!isLive(place)) return refuse('liveEnded')
        return service.rooms.members(place).includes(userId) ? null : refuse('notInRoom')
    }
  }

  /** Users who have the open packet on their screen. */
  const readers = new Map<number, Set<number>>()

  return {
    checkMaySend,
    checkRequirements,
    missing,

    /**
     * Returns whether anybody can still see the packet's card. It is gone for good when the room has ended,
     * the message was deleted, or the friend has deleted their account.
     */
    isOpen({ scene, sceneId, senderId, cardId }: Packet): boolean {
      if (scene === 'live') return isLive(sceneId)
      // Reports hide a message, but must not return the money.
      const isThere =
        !cardId || !!db.row`select 1 from messages where id = ${cardId} and type = 'redpacket'`
      if (scene !== 'dm') return isThere
      return isThere && service.chat.members(sceneId ?? 0).some((userId) => userId !== senderId)
    },

    /** Returns whether the user can see the packet's card. */
    isShownTo({ id, scene, sceneId, senderId }: Packet, userId: number): boolean {
      if (userId === senderId) return true
      if (scene === 'feed') return isPosted(id)
      const place = sceneId ?? 0
      return scene === 'live'
        ? service.rooms.members(place).includes(userId)
        : isInGroup(place, userId)
    },

    /** Returns why a user may not claim from a packet, independent of its shares. */
    refusal(packet: Packet, userId: number): ServiceError | null {
      const { senderId } = packet
      if (userId !== senderId && service.people.hasBlock(userId, senderId)) return refuse('blocked')
      const refused = placeRefusal(packet, userId)
      if (refused) return refused
      const requirement = missing(packet, userId)
      if (!requirement) return null
      if (requirement.type === 'follow') return refuse('needFollow')
      const needApproval = service.chat.needsApproval(requirement.convId, userId)
      return refuse('needJoin', { needJoin: true, needApproval })
    },

    reads({ id, status }: Packet, userId: number) {
      if (status !== 'active' && status !== 'funding') return
      readers.set(id, (readers.get(id) ?? new Set()).add(userId))
    },

    /** Returns the users to notify when a packet changes. */
    watchers({ id, scene, sceneId, senderId, status }: Packet, grabbers: number[]): number[] {
      const all = [...new Set([senderId, ...grabbers, ...(readers.get(id) ?? [])])]
      if (status !== 'active') readers.delete(id)
      return scene === 'dm' || scene === 'group' ? service.chat.members(sceneId ?? 0) : all
    },
  }
}

export type Scope = ReturnType<typeof scope>
