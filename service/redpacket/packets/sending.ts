import { isHash } from 'viem'
import type { Redpacket, RedpacketPayInstruction } from '../../../src/api/redpacket'
import { wait } from '../../../src/platform/durations'
import { randomCode } from '../../chat/randomCode'
import type { Service, Session } from '../../context'
import { keepNewest } from '../../keepNewest'
import { type Draft, readWish, type Wish } from './draft'
import type { Lifecycle } from './lifecycle'
import { describe } from './packetViews'
import { refuse } from './refuse'
import type { Scope } from './scope'
import { packets, tokenOf } from './tables'
import { vaultAddress } from './vault'

const MAX_UNPAID = 5
/** Unpaid packets of one session. High enough that no packet is dropped before its payment arrives. */
const KEPT_REPORTS = 100_000
/** How long a report waits for the chain. The app's requests time out after 15 seconds. */
const CONFIRMATION_TIMEOUT_MS = 8000

/** Returns the index of the largest share, or -1 for equal shares. */
function bestOf({ mode, shares }: Draft): number {
  if (mode === 'equal' || shares.length === 1) return -1
  return shares.reduce((best, share, index) => (share > (shares[best] ?? 0n) ? index : best), 0)
}

export function sending(
  service: Service,
  scope: Scope,
  { find, own, setStatus }: Lifecycle,
  collect: (chain: string, hash: string) => void,
) {
  const { db, chains, wallets } = service

  const insert = db.transaction((session: Session, sceneId: number | null, draft: Draft) => {
    const { scene, token, mode, shares, total, blessing, requirements, lifetime } = draft
    const id = db.value<number>`insert into packets (code, senderId, sessionId, scene, sceneId,
      tokenId, mode, shareCount, total, blessing, requirements, status, lifetime, createdAt)
      values (${randomCode(10)}, ${session.userId}, ${session.sessionId}, ${scene}, ${sceneId},
      ${token.id}, ${mode}, ${shares.length}, ${String(total)}, ${blessing},
      ${JSON.stringify(requirements)}, 'funding', ${lifetime}, ${new Date().toISOString()})
      returning id`
    const best = bestOf(draft)
    shares.forEach((amount, index) => {
      db.run`insert into packet_shares (packetId, amount, isBest)
        values (${id}, ${String(amount)}, ${Number(index === best)})`
    })
    return find(id)
  })

  function placeOf(userId: number, { scene }: Draft, { sceneId, dmTargetId }: Wish) {
    if (scene === 'feed') return null
    if (scene !== 'dm' || sceneId) return sceneId ?? 0
    const otherId = dmTargetId ?? 0
    if (otherId === userId || !service.people.person(otherId).handle) throw refuse('badScene')
    return service.chat.directChat(userId, otherId)
  }

  return {
    create(
      session: Session,
      draftRequest: Wish,
    ): { packet: Redpacket; pay: RedpacketPayInstruction } {
      const { userId, sessionId } = session
      const draft = readWish(draftRequest)
      const { scene, token, shares, total, requirements } = draft
      if (!wallets.proven(userId).some(({ family }) => family === 'EVM')) throw refuse('noWallet')
      const sceneId = placeOf(userId, draft, draftRequest)
      const people = scope.checkMaySend(userId, { scene, sceneId })
      scope.checkRequirements(userId, requirements)
      // Users who have to join the group first aren't members yet.
      const isInviting = requirements.some(({ type }) => type === 'join_group')
      if (!isInviting && scene === 'group' && shares.length > people) {
        throw refuse('countOverMembers')
      }
      // Counts by session, so that a stolen one can't drop the owner's packets.
      const ofSession = `senderId = ? and sessionId = ? and status = 'funding'`
      const unpaid = packets(db, ofSession, userId, sessionId)
      if (unpaid.length >= MAX_UNPAID) {
        // Drops the oldest ones. A late payment for them goes to the sender's balance.
        const abandoned = unpaid.findLast(({ txHash }) => !txHash)
        if (!abandoned) throw refuse('tooManyFunding')
        db.run`delete from packet_shares where packetId = ${abandoned.id}`
        db.run`delete from packets where id = ${abandoned.id}`
      }

      const { chain, symbol, decimals, address } = token
      return {
        packet: describe(db, insert(session, sceneId, draft), userId),
        pay: { chain, symbol, to: vaultAddress, amount: String(total), decimals, token: address },
      }
    },

    /** Accepts the report of a payment and waits a moment for its confirmation. */
    async fund(userId: number, id: number, reported: string) {
      const txHash = reported.toLowerCase()
      if (!isHash(txHash)) throw refuse('badTx')
      // The app reports the hash before the transaction is public. The report stays valid even if a thief
      // with a stolen session had the packet dropped, so that the payment can't be assigned to the thief's
      // packet.
      db.run`insert or ignore into packet_reports values (${userId}, ${txHash}, ${id})`
      keepNewest(db, 'packet_reports', userId, KEPT_REPORTS)
      const packetId = db.value<number>`select packetId from packet_reports
        where user_id = ${userId} and hash = ${txHash}`
      const packet = own(id, userId)
      const { chain } = tokenOf(packet)
      const used = db.row<{ packetId: number | null }>`select packetId from packet_payments
        where chain = ${chain} and hash = ${txHash}`
      if (packetId !== id || (used && used.packetId !== id)) throw refuse('txUsed')
      db.run`update packets set txHash = ${txHash} where id = ${packet.id} and status = 'funding'`

      const deadline = Date.now() + CONFIRMATION_TIMEOUT_MS
      for (;;) {
        const { status: payment } = await chains.status(chain, txHash)
        collect(chain, txHash)
        const isTaken = find(packet.id).status !== 'funding'
        // The confirmed payment doesn't match this packet.
        if (!isTaken && payment !== 'pending') setStatus(packet.id, 'failed')
        if (isTaken || payment !== 'pending' || Date.now() > deadline) break
        await wait(300)
      }
      const now = describe(db, find(packet.id), userId)
      const isOpen = now.status !== 'funding' && now.status !== 'failed'
      return { state: isOpen ? 'active' : now.status, packet: now }
    },
  }
}
