import type { RedpacketRequirement } from '../../../src/api/redpacket'
import type { Service } from '../../context'
import type { ServiceError } from '../../errors'
import { refuse } from './refuse'
import type { Packet } from './tables'

type Place = Pick<Packet, 'scene' | 'sceneId'>

/** Who may send a packet where, and who may grab from it. */
export function scope(service: Service) {
  const { db } = service

  const isLive = (sceneId: number | null) => service.rooms.byId(sceneId ?? 0)?.status === 'live'

  /** Refuses unless the user may send there; answers how many people are there. */
  function checkMaySend(userId: number, { scene, sceneId }: Place): number {
    const { chat } = service
    if (scene === 'feed') return Number.POSITIVE_INFINITY
    const place = sceneId ?? 0
    if (scene === 'live') {
      if (!isLive(place)) throw refuse('liveEnded')
      if (!service.rooms.members(place).includes(userId)) throw refuse('notInRoom')
      // Its greeting stands in the room's chat.
      if (service.rooms.isMuted(place, userId)) throw refuse('muted')
      return Number.POSITIVE_INFINITY // others may still come in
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

  /** What the sender asks for and this user has not done yet. */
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
        // Whoever came by its link and is asked to join that group may still come in. Ids can be counted up.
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

  /** Whoever has an open packet on screen. */
  const readers = new Map<number, Set<number>>()

  return {
    checkMaySend,
    checkRequirements,
    missing,

    /**
     * Whether somebody can still come across its card. It never comes back once the room has ended,
     * the card was taken out of the chat, or the friend has no account any more.
     */
    isOpen({ scene, sceneId, senderId, cardId }: Packet): boolean {
      if (scene === 'live') return isLive(sceneId)
      // Reports hide a message, which must not move anybody's money.
      const isThere =
        !cardId || !!db.row`select 1 from messages where id = ${cardId} and type = 'redpacket'`
      if (scene !== 'dm') return isThere
      return isThere && service.chat.members(sceneId ?? 0).some((userId) => userId !== senderId)
    },

    /** Whether a user can come across the packet's card. */
    isShownTo({ id, scene, sceneId, senderId }: Packet, userId: number): boolean {
      if (userId === senderId) return true
      if (scene === 'feed') return isPosted(id)
      const place = sceneId ?? 0
      return scene === 'live'
        ? service.rooms.members(place).includes(userId)
        : isInGroup(place, userId)
    },

    /** Why a user may not grab from a packet, whatever is left in it. */
    refusal(packet: Packet, userId: number): ServiceError | null {
      const { senderId } = packet
      if (userId !== senderId && service.people.apart(userId, senderId)) return refuse('blocked')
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

    /** Everybody who should see a packet change. */
    watchers({ id, scene, sceneId, senderId, status }: Packet, grabbers: number[]): number[] {
      const all = [...new Set([senderId, ...grabbers, ...(readers.get(id) ?? [])])]
      if (status !== 'active') readers.delete(id)
      return scene === 'dm' || scene === 'group' ? service.chat.members(sceneId ?? 0) : all
    },
  }
}

export type Scope = ReturnType<typeof scope>
