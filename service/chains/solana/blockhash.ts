import { createHash } from 'node:crypto'
import { base58 } from '@scure/base'
import { type Blockhash, blockhash } from '@solana/kit'

const SLOT_MS = 400
const FIRST_SLOT_AT = Date.UTC(2024, 0, 1)
/** A transaction may name a block up to this many slots old. */
const MAX_AGE_SLOTS = 150

export const slotAt = (now: number) => Math.floor((now - FIRST_SLOT_AT) / SLOT_MS)

/** Returns the hash for a new transaction, and the last slot that accepts it. */
export function latestBlockhash(seed: string, slot: number) {
  return { blockhash: hashOf(seed, slot), lastValidBlockHeight: slot + MAX_AGE_SLOTS }
}

export function isRecentBlockhash(seed: string, slot: number, named: string): boolean {
  for (let age = 0; age <= MAX_AGE_SLOTS; age += 1) {
    if (hashOf(seed, slot - age) === named) return true
  }
  return false
}

/** Differs in each slot, so that two equal payments become two transactions. */
function hashOf(seed: string, slot: number): Blockhash {
  return blockhash(base58.encode(createHash('sha256').update(`${seed} SOL ${slot}`).digest()))
}
