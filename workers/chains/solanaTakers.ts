import { SMALL_PART } from './terms'

/** By what somebody's holding of a thing changes. */
export type Shift = { holder: string; thing: string; units: bigint }

/** One part in so many of what comes to the wallet, or passes through, may stay with others as a fee. */
const FEE_PART = 5n

type Sums = ReadonlyMap<string, bigint>

/** Whom a holder's things lead to: with 1 those who give what it gets, with -1 those who get what it gives. */
function followed(holder: string, things: readonly Sums[], way: 1n | -1n): Set<string> {
  const found = new Set([holder])
  const left = new Set(things)
  // Whoever is added to a set while it is gone through has a turn, too.
  for (const next of found) {
    for (const sums of left) {
      if ((sums.get(next) ?? 0n) * way <= 0n) continue
      left.delete(sums)
      for (const [other, units] of sums) if (units * way < 0n) found.add(other)
    }
  }
  return found
}

type Holding = [holder: string, units: bigint]

const gainsIn = (holdings: Iterable<Holding>) => [...holdings].filter(([, units]) => units > 0n)
const total = (holdings: Holding[]) => holdings.reduce((sum, [, units]) => sum + units, 0n)

/**
 * Who gets more than the wallet pays, a usual fee aside, and does not stand between what it pays and what
 * it gets, as the pools of a swap do. It could be what the wallet keeps at the contract that is called,
 * such as a share of a pool.
 */
export function takersOfKept(wallet: string, shifts: Shift[]): string[] {
  const things = new Map<string, Map<string, bigint>>()
  for (const { holder, thing, units } of shifts) {
    const sums = things.get(thing) ?? new Map<string, bigint>()
    things.set(thing, sums.set(holder, (sums.get(holder) ?? 0n) + units))
  }
  const all = [...things.values()]
  const givers = followed(wallet, all, 1n)
  const getters = followed(wallet, all, -1n)
  const isBetween = ([holder]: Holding) => givers.has(holder) && getters.has(holder)
  const taken = [...things.values()].flatMap((sums) => {
    const own = sums.get(wallet) ?? 0n
    const gains = gainsIn(sums)
    // Nobody can pass on more of a thing than is paid of it.
    const takers = own < 0n ? gains : gains.filter((gain) => !isBetween(gain))
    const usual = own < 0n ? -own - own / SMALL_PART : (total(gains) - total(takers)) / FEE_PART
    return total(takers) > usual ? takers.map(([holder]) => holder) : []
  })
  return [...new Set(taken)]
}
