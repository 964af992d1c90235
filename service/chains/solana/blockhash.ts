import { createHash } from 'node:crypto'
import { base58 } from '@scure/base'
import { type Blockhash, blockhash } from '@solana/kit'

const SLOT_MS = 400
const FIRST_SLOT_AT = Date.UTC(2024, 0, 1)
/** For so many slots a transaction may name a block. */
const LIFETIME = 150

export const slotAt = (now: number) => Math.floor((now - FIRST_SLOT_AT) / SLOT_MS)

/** The hash to name in a transaction made now, and the last slot that takes it. */
export function latestBlockhash(seed: string, slot: number) {
  return { blockhash: hashOf(seed, slot), lastValidBlockHeight: slot + LIFETIME }
}

export function isRecentBlockhash(seed: string, slot: number, named: string): boolean {
  for (let age = 0; age <= LIFETIME; age += 1) {
    if (hashOf(seed, slot - age) === named) return true
  }
  return false
}

/** Each slot has its own: the same payment made twice is two transactions. */
function hashOf(seed: string, slot: number): Blockhash {
  return blockhash(base58.encode(createHash('sha256').update(`${seed} SOL ${slot}`).digest()))
}
