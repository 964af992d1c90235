import type { Job } from './job'
import { orderSolana } from './solana'
import { trySolana, WRAPPED_SOL, WRONG_ANSWER } from './solanaTrial'

/** In lamports: network fee, tips, new accounts of others, and what a bridge asks for itself. */
const MOST_BESIDE = 30_000_000n

/** What the user agreed to pay, in base units. */
type Price = { units: bigint; mint?: string }

/** Somebody else built the swap: it is tried out first, and signed if it takes what was typed. */
export async function swapSolana(job: Job, wire: string, wallet: string, price: Price) {
  const { lost, risks } = await trySolana(job.node, wire, wallet)
  const isCoin = !price.mint || price.mint === WRAPPED_SOL
  const takesMore = [...lost].some(([mint, units]) => {
    if (mint === WRAPPED_SOL) return units > (isCoin ? price.units : 0n) + MOST_BESIDE
    return units > (mint === price.mint ? price.units : 0n)
  })
  if (risks.size || takesMore) throw new Error(WRONG_ANSWER)
  return orderSolana(job, wire, wallet, `swap ${price.units} ${price.mint}`)
}
