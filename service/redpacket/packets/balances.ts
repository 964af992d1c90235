/*
 * Derives red-packet balances from the stored records on each call, so a changed record shows up
 * in the next result. Amounts are added per token in its smallest units and become dollars only at
 * the end, because tokens can differ in decimals. The per-token balance feeds both the list for
 * the app and the total of held money, which also counts packets still open.
 */
import { formatUnits } from 'viem'
import type { RedpacketBalance } from '../../../src/api/redpacket'
import { evmChains } from '../../chains/catalogue'
import type { Database } from '../../db'
import { valueUsd } from '../../wallet/prices'
import { packets, sum, unclaimed } from './tables'
import { type PacketToken, packetTokens } from './tokens'

type Amounts = { amount: string }[]

/**
 * Calculates the available and the locked balance of a token: shares, refunds and unassigned payments, minus
 * withdrawals. Only these records are stored, not the balance.
 */
export function balanceOf(db: Database, userId: number, { id }: PacketToken) {
  // Binds the user first and the token second, so each query needs its two placeholders in that
  // order.
  const read = (sql: string) => sum(db.prepare(sql).all(userId, id) as Amounts)
  const claimedShares = read(
    `select amount from packet_shares join packets on packets.id = packetId
     where userId = ? and tokenId = ?`,
  )
  // A payment tied to a packet is left out, since its money is counted through that packet's
  // shares and refund.
  const paid = read(
    'select amount from packet_payments where userId = ? and tokenId = ? and packetId is null',
  )
  const refunds = read(
    'select refund as amount from packets where senderId = ? and tokenId = ? and refund is not null',
  )
  const claims = 'select amount from packet_claims where userId = ? and tokenId = ?'
  const locked = read(`${claims} and status in ('signed', 'submitted')`)
  const withdrawn = read(`${claims} and status = 'confirmed'`)
  // With 100 received and a signed claim of 100, available is 0 and locked 100. Confirmation
  // leaves both at 0, while expiry drops the claim from both sums and makes the 100 available
  // again.
  return { available: claimedShares + paid + refunds - locked - withdrawn, locked }
}

/**
 * Uses the same two statuses as the locked sum; if they diverged, money could be locked with no
 * claim to continue.
 */
export const openClaimId = (db: Database, userId: number, { id }: PacketToken) =>
  db.row<{ id: number }>`select id from packet_claims
    where userId = ${userId} and tokenId = ${id} and status in ('signed', 'submitted')`?.id

/** Returns all red-packet money of a user in dollars: balances, pending withdrawals and open packets. */
export function heldUsd(db: Database, userId: number): number {
  // The parentheses keep the sender condition on both alternatives. A funding packet counts only
  // once it has a transaction hash.
  const open = packets(
    db,
    `senderId = ? and (status = 'active' or status = 'funding' and txHash is not null)`,
    userId,
  )
  return packetTokens.reduce((usd, token) => {
    const { available, locked } = balanceOf(db, userId, token)
    // Starts from available plus locked, then adds what is unclaimed in each open packet: 30 + 20
    // + 50 gives 100.
    const units = open
      .filter(({ tokenId }) => tokenId === token.id)
      .reduce((total, { id }) => total + unclaimed(db, id), available + locked)
    return usd + valueUsd(token.symbol, formatUnits(units, token.decimals))
  }, 0)
}

export function balances(db: Database, userId: number) {
  const items = packetTokens.flatMap((token): RedpacketBalance[] => {
    const { available, locked } = balanceOf(db, userId, token)
    // A token whose money is entirely in open packets is skipped here but still counts in heldUsd.
    if (!available && !locked) return []
    const { id: tokenId, symbol, chain, decimals } = token
    const claimId = openClaimId(db, userId, token)
    return [
      {
        tokenId,
        symbol,
        chain,
        chainName: evmChains[chain]?.name,
        available: String(available),
        locked: String(locked),
        decimals,
        usd: valueUsd(symbol, formatUnits(available, decimals)),
        claimEnabled: true,
        frozen: false,
        openClaim: claimId ? { id: claimId } : null,
      },
    ]
  })
  // Covers available money only, as pending withdrawals are totalled separately below.
  const totalUsd = items.reduce((total, { usd }) => total + (usd ?? 0), 0)
  const lockedUsd = items.reduce(
    (total, { symbol, locked = '0', decimals }) =>
      total + valueUsd(symbol, formatUnits(BigInt(locked), decimals)),
    0,
  )
  return {
    items,
    totalUsd,
    lockedUsd,
    unknownUsd: false,
    heldUsd: heldUsd(db, userId), // earlier app versions need it to delete an account
  }
}
