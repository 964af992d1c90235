import { createHash } from 'node:crypto'
import { base58 } from '@scure/base'
import { type Blockhash, blockhash } from '@solana/kit'

const SLOT_MS = 400
const FIRST_SLOT_AT = Date.UTC(2024, 0, 1)
const SLOTS_PER_HASH = 25
/** For so many slots a transaction may name a block. */
const LIFETIME = 150

export const slotAt = (now: number) => Math.floor((now - FIRST_SLOT_AT) / SLOT_MS)

/** The hash to name in a transaction made now, and the last slot that takes it. */
export function latestBlockhash(seed: string, slot: number) {
  const number = Math.floor(slot / SLOTS_PER_HASH)
  return {
    blockhash: hashOf(seed, number),
    lastValidBlockHeight: (number + 1) * SLOTS_PER_HASH + LIFETIME,
  }
}

export function isRecentBlockhash(seed: string, slot: number, named: string): boolean {
  const newest = Math.floor(slot / SLOTS_PER_HASH)
  const oldest = Math.ceil((slot - LIFETIME) / SLOTS_PER_HASH) - 1
  for (let number = newest; number >= oldest; number -= 1) {
    if (hashOf(seed, number) === named) return true
  }
  return false
}

function hashOf(seed: string, number: number): Blockhash {
  return blockhash(base58.encode(createHash('sha256').update(`${seed} SOL ${number}`).digest()))
}
