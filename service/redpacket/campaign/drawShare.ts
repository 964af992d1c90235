/** One cent of USDT on BNB Chain, and the least that anybody gets. */
export const CENT = 10n ** 16n

/**
 * The next share of what is left in the pot. The last one empties it. `random` is from 0 up to but
 * not including 1.
 */
export function drawShare(rest: bigint, sharesLeft: number, isRandom: boolean, random: number) {
  if (sharesLeft === 1) return rest
  const cents = Number(rest / CENT)
  const average = cents / sharesLeft
  if (!isRandom) return BigInt(Math.floor(average)) * CENT
  // Twice the average at most, so that late claimers can expect as much as early ones.
  const drawn = 1 + Math.floor(random * (2 * average - 1))
  const affordable = cents - (sharesLeft - 1)
  return BigInt(Math.min(drawn, affordable)) * CENT
}
