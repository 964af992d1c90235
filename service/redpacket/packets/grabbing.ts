/*
 * Decides who may claim a share or see the claims, and hands out the shares. `grab` checks the
 * packet's state, then the user's scope, fulfils a missing requirement if allowed, and only then
 * takes a share in a transaction. Notifications follow once the share is stored. Refusals are
 * thrown as service errors, except by `refusal`, which returns them.
 */
import type { Service } from '../../context'
import type { ServiceError } from '../../errors'
import { inLanguage } from '../../language'
import type { Lifecycle } from './lifecycle'
import { nameOf } from './packetViews'
import { refuse } from './refuse'
import type { Scope } from './scope'
import { type Packet, type Share, shares } from './tables'

/** Returns why the packet can't be claimed, or not again by this user. */
function stateRefusal(
  { status, expiresAt }: Packet,
  all: Share[],
  readerId: number,
): ServiceError | null {
  // Comes first, so a claimant hears `already` even when the packet is finished or expired by now.
  if (all.some(({ userId }) => userId === readerId)) return refuse('already')
  if (status === 'funding') return refuse('notReady')
  if (status === 'finished') return refuse('finished')
  if (status !== 'active') return refuse(status === 'failed' ? 'badState' : 'expired')
  // The status stays active until `age` runs, so the time counts here too. ISO strings in UTC sort
  // by time.
  return expiresAt && expiresAt <= new Date().toISOString() ? refuse('expired') : null
}

/** Requirements that the app can fulfil for the user. */
const canBeMet = (refused: ServiceError | null) =>
  refused?.errKey === 'rp.err.needJoin' || refused?.errKey === 'rp.err.needFollow'

export function grabbing(service: Service, scope: Scope, { find, tell: notifyChange }: Lifecycle) {
  const { db } = service

  // Reads packet and shares again, because `grab` may have waited in `meet` since its own check.
  // Of two simultaneous taps, the second finds the user's share here and is refused.
  const takeShare = db.transaction((packetId: number, userId: number): Share => {
    const all = shares(db, packetId)
    const refused = stateRefusal(find(packetId), all, userId)
    if (refused) throw refused
    const [share, ...others] = all.filter((candidate) => !candidate.userId)
    if (!share) throw refuse('finished')
    const at = new Date().toISOString()
    db.run`update packet_shares set userId = ${userId}, at = ${at} where id = ${share.id}`
    // `others` are the free shares besides this one, so none left means that this was the last.
    if (!others.length) {
      db.run`update packets set status = 'finished' where id = ${packetId}`
    }
    return share
  })

  async function meet(requirement: ReturnType<Scope['missing']>, userId: number) {
    if (requirement?.type === 'follow') service.people.follow(userId, requirement.userId)
    if (requirement?.type === 'join_group') await service.chat.join(requirement.convId, userId)
  }

  // `packet` was read before the claim, so the status has to be looked up again to notice that the
  // last share is gone.
  function tip({ id, scene, sceneId }: Packet, takerId: number) {
    if (scene !== 'group' && scene !== 'dm') return
    const convId = sceneId ?? 0
    const others = service.chat.members(convId).filter((userId) => userId !== takerId)
    const name = nameOf(service, takerId) ?? ''
    const sentence = name ? '{name} 领到了红包' : '有人领到了红包'
    // In a direct chat the last share is the only one, so name the friend.
    const isGone = scene === 'group' && find(id).status === 'finished'
    const text = isGone ? '红包已被领完' : sentence
    for (const userId of others) {
      const message = inLanguage(text, service.accounts.languageOf(userId), { name })
      service.chat.push([userId], { type: 'rp_tip', convId, text: message })
    }
  }

  return {
    refusal: (packet: Packet, userId: number) =>
      stateRefusal(packet, shares(db, packet.id), userId) ?? scope.refusal(packet, userId),

    /** `mayMeet`: fulfils the first missing requirement, such as following the sender. */
    async grab(packet: Packet, userId: number, mayMeet: boolean): Promise<Share> {
      const isOver = stateRefusal(packet, shares(db, packet.id), userId)
      if (isOver) throw isOver
      let refused = scope.refusal(packet, userId)
      if (mayMeet && canBeMet(refused)) {
        // Fulfils one requirement per call. If another is still missing, the second check refuses
        // with it and the user has to tap again.
        await meet(scope.missing(packet, userId), userId)
        refused = scope.refusal(packet, userId)
      }
      if (refused) throw refused
      const share = takeShare(packet.id, userId)
      notifyChange(packet.id)
      tip(packet, userId)
      return share
    },

    /** Only users who could claim may see the claims. Otherwise anybody could iterate over the IDs. */
    checkMayRead(packet: Packet, userId: number) {
      const claimants = shares(db, packet.id).map((share) => share.userId)
      if (packet.senderId === userId || claimants.includes(userId)) return
      const refused = scope.refusal(packet, userId)
      // A user who could still join or follow isn't refused yet. Whether the packet was shown to
      // them decides.
      if (refused && !canBeMet(refused)) throw refused
      if (!scope.isShownTo(packet, userId)) throw refuse('notInScope')
    },
  }
}
