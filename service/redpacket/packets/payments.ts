import { parseUnits } from 'viem'
import type { Movement, Service } from '../../context'
import { comparable } from '../../wallet/base'
import { type Packet, packets } from './tables'
import { type PacketToken, tokenAt } from './tokens'
import { vaultAddress } from './vault'

/** The app reports a payment as soon as it is sent. Then nobody has to guess what it is for. */
const REPORTED_WITHIN_MS = 60_000

/**
 * Reads the payments into the vault off the chain and finds out what each is for. Whatever pays for
 * no packet belongs to the red-packet balance of whoever sent it.
 */
export function payments(service: Service, activate: (packet: Packet) => void) {
  const { db, chains, wallets } = service

  const isKnown = ({ chain, hash }: Movement) =>
    db.prepare('select 1 from packet_payments where chain = ? and hash = ?').get(chain, hash)

  /** Anybody can store an address: only those count whose keys the user surely has. */
  const ownersOf = (address: string) =>
    [...new Set(wallets.holding(address).map(({ userId }) => userId))].filter((userId) =>
      wallets.proven(userId).some((own) => comparable(own.address) === comparable(address)),
    )

  function packetFor({ hash, at }: Movement, ownerId: number, { id }: PacketToken, units: bigint) {
    const waiting = packets(db, `senderId = ? and status = 'funding'`, ownerId)
    const reported = waiting.find(({ txHash }) => txHash === hash)
    if (reported) return reported
    return waiting.find(
      ({ txHash, tokenId, total, createdAt }) =>
        !txHash && tokenId === id && BigInt(total) === units && Date.parse(createdAt) <= at,
    )
  }

  function settle(movement: Movement, token: PacketToken) {
    const { chain, hash, amount, at } = movement
    const units = parseUnits(amount, token.decimals)
    const owners = ownersOf(movement.from)
    const candidates = owners.flatMap((ownerId) => packetFor(movement, ownerId, token, units) ?? [])
    const packet = candidates.find(({ txHash }) => txHash === hash) ?? candidates[0]
    if (packet?.txHash !== hash && Date.now() - at < REPORTED_WITHIN_MS) return
    const userId = packet?.senderId ?? owners[0]
    if (!userId) return // until somebody proves to have sent it

    const pays = packet?.tokenId === token.id && BigInt(packet.total) === units
    db.transaction(() => {
      db.prepare('insert into packet_payments values (?, ?, ?, ?, ?, ?)').run(
        chain,
        hash,
        token.id,
        String(units),
        pays ? packet.id : null,
        userId,
      )
      if (!packet) return
      const expiresAt = new Date(Date.now() + packet.lifetime * 1000).toISOString()
      db.prepare('update packets set status = ?, expiresAt = ? where id = ?').run(
        pays ? 'active' : 'failed',
        expiresAt,
        packet.id,
      )
    })()
    if (packet && pays) activate(packet)
  }

  /** Until then some payment may still wait for its report. */
  let lookUntil = Date.now() + 2 * REPORTED_WITHIN_MS
  let hasNews = true
  chains.onChange(({ address }) => {
    if (address !== vaultAddress) return
    lookUntil = Date.now() + 2 * REPORTED_WITHIN_MS
    hasNews = true
  })

  wallets.onChange(() => {
    hasNews = true // an address may have been proved
  })

  async function collect() {
    hasNews = false
    const movements = await chains.history({ addresses: { EVM: vaultAddress }, addressList: [] })
    for (const movement of movements) {
      const { chain, to, tokenAddress, status, approval } = movement
      const token = tokenAt(chain, tokenAddress)
      const isPayment = token && to === vaultAddress && !approval && status === 'confirmed'
      if (isPayment && !isKnown(movement)) settle(movement, token)
    }
  }

  return {
    collect,
    /** Collects when there can be something new. */
    async watch() {
      if (hasNews || Date.now() < lookUntil) await collect()
    },
  }
}
