/*
 * Nets what a transaction did to each holder, token by token, and turns the gains into transfers.
 * Each account counts negatively as it was before and positively as it is after.
 */
import type { Address, EncodedAccount } from '@solana/kit'
import type { Leg } from '../ledger'
import { SYSTEM_PROGRAM, tokenAccount } from './accounts'

export type Change = { before: EncodedAccount | null; after: EncodedAccount | null }

/**
 * Derives the transfers from the accounts that a transaction has changed. The fee is not a
 * transfer.
 */
export function legsOf(changes: Change[], payer: Address, fee: bigint, program: string): Leg[] {
  /** Balance changes by token ('' for SOL) and holder. */
  const gains = new Map<string, Map<string, bigint>>()
  const gain = (token: string, holder: string, units: bigint) => {
    const holders = gains.get(token) ?? new Map<string, bigint>()
    gains.set(token, holders.set(holder, (holders.get(holder) ?? 0n) + units))
  }
  // Adds the fee back. A payer who goes from 100 to 65 with a fee of 5 has transferred 30: 5 - 100
  // + 65 = -30.
  gain('', payer, fee)
  for (const { before, after } of changes) {
    for (const [account, sign] of [
      [before, -1n],
      [after, 1n],
    ] as const) {
      if (!account) continue
      const token = tokenAccount(account)
      if (token) gain(token.mint, token.owner, sign * token.amount)
      else if (account.programAddress === SYSTEM_PROGRAM) {
        gain('', account.address, sign * account.lamports)
      }
    }
  }

  const legs: Leg[] = []
  for (const [token, holders] of gains) {
    // Ascending, so the first holder lost the most and counts as the giver. If nobody lost any, as
    // when minting, the payer does.
    const byGain = [...holders].sort(([, a], [, b]) => (a < b ? -1 : a > b ? 1 : 0))
    const [giver, given] = byGain[0] ?? [payer, 0n]
    for (const [to, units] of byGain) {
      if (units > 0n) legs.push({ from: given < 0n ? giver : payer, to, token, units })
    }
  }
  return legs.length ? legs : [{ from: payer, to: program, token: '', units: 0n }]
}
