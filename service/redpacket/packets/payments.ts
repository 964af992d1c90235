import { parseUnits } from 'viem'
import type { Service } from '../../context'
import { ownersOf } from '../../ownersOf'
import { PAY_WITHIN_MS } from './lifecycle'
import { type Packet, packets } from './tables'
import { tokenAt } from './tokens'
import { vaultAddress } from './vault'

/** The app reports each payment as soon as it is sent, so this is rarely needed. */
const REPORTED_WITHIN_MS = 60_000

/** A payment that reached the vault before its packet is known. One transaction can contain several. */
type Arrival = {
  id: number
  chain: string
  hash: string
  tokenId: number
  /** Base units. */
  amount: string
  sender: string
  /** In milliseconds. */
  at: number
}

/**
 * Reads payments to the vault from the chain and assigns them to packets. A payment without a packet goes to
 * the red-packet balance of its sender.
 */
export function payments(service: Service, activate: (packet: Packet) => void) {
  const { db, chains } = service

  const waitingOf = (userId: number) => packets(db, `senderId = ? and status = 'funding'`, userId)

  /** Finds the packet of an unreported payment. If two match, one may belong to a thief, so neither gets it. */
  function packetFor({ at, tokenId, amount }: Arrival, owners: number[]) {
    const candidates = owners
      .flatMap(waitingOf)
      .filter(
        (packet) =>
          !packet.txHash &&
          packet.tokenId === tokenId &&
          packet.total === amount &&
          Date.parse(packet.createdAt) <= at,
      )
    return candidates.length === 1 ? candidates[0] : undefined
  }

  type Report = { userId: number; packetId: number }
  const reportOf = (userId: number, hash: string) =>
    db.rows<Report>`select user_id as userId, packetId from packet_reports
      where user_id = ${userId} and hash = ${hash}`

  /**
   * Returns whether a phone that was signed out remotely ordered a packet with this amount. A thief with a
   * stolen session could sign it out to claim its payment.
   */
  function isDoubtful({ id, senderId, tokenId, total }: Packet) {
    const lately = new Date(Date.now() - PAY_WITHIN_MS).toISOString()
    const equal = `senderId = ? and tokenId = ? and total = ? and id <> ? and createdAt > ?`
    const unpaid = `status in ('funding', 'failed') and sessionId not in (select 0 union select id from sessions)`
    return packets(db, `${equal} and ${unpaid}`, senderId, tokenId, total, id, lately).length > 0
  }

  function settle(arrival: Arrival) {
    const { id, chain, hash, tokenId, amount, sender, at } = arrival
    const owners = ownersOf(service, sender)
    const [report] = owners.flatMap((owner) => reportOf(owner, hash))
    if (!report && Date.now() - at < REPORTED_WITHIN_MS) return
    const packet = report
      ? waitingOf(report.userId).find(({ id }) => id === report.packetId)
      : packetFor(arrival, owners)
    const userId = report?.userId ?? packet?.senderId ?? owners[0]
    if (!userId) return // until somebody proves that they sent it

    const pays = packet?.tokenId === tokenId && packet.total === amount && !isDoubtful(packet)
    db.transaction(() => {
      db.run`delete from packet_arrivals where id = ${id}`
      db.run`insert into packet_payments values (${chain}, ${hash}, ${tokenId}, ${amount},
        ${pays ? packet.id : null}, ${userId})`
      if (!packet) return
      const expiresAt = new Date(Date.now() + packet.lifetime * 1000).toISOString()
      db.run`update packets set status = ${pays ? 'active' : 'failed'}, expiresAt = ${expiresAt}
        where id = ${packet.id}`
    })()
    if (packet && pays) activate(packet)
  }

  const readOn = chains.processFinished('red packets', (movements) => {
    for (const { chain, hash, from, to, tokenAddress, amount, at, status, approval } of movements) {
      const token = tokenAt(chain, tokenAddress)
      if (!token || to !== vaultAddress || approval || status !== 'confirmed') continue
      const units = String(parseUnits(amount, token.decimals))
      db.run`insert into packet_arrivals values (null, ${chain}, ${hash}, ${token.id}, ${units},
        ${from}, ${at})`
    }
  })

  // Limits the stored payments, because anybody can send thousands of tiny ones. The sender can still claim a
  // dropped one with a proof.
  const owned = `select * from packet_arrivals where exists (
    select 1 from wallet_addresses where address = sender collate nocase and proven)`
  const readOne = db.prepare(`${owned} and chain = ? and hash = ?`)
  const readDue = db.prepare(
    `${owned} and (at <= ? or exists (
       select 1 from packet_reports where hash = packet_arrivals.hash)) order by at`,
  )

  return {
    /** Assigns one payment, if its packet is known. */
    collect(chain: string, hash: string) {
      readOn()
      for (const arrival of readOne.all(chain, hash) as Arrival[]) settle(arrival)
    },
    /** Assigns all waiting payments. */
    watch() {
      const due = readDue.all(Date.now() - REPORTED_WITHIN_MS) as Arrival[]
      for (const arrival of due) settle(arrival)
    },
  }
}
