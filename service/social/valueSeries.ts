/*
 * Walks backwards from the current balances, one day at a time, and undoes the movements that came
 * after each day's end. What remains is priced at that moment. The walk ends before the first
 * payment or after `MAX_DAYS`.
 */
import { DAY } from '../../src/platform/durations'
import type { Holding, Movement } from '../context'
import { comparable } from '../wallet/base'
import { priceAt } from '../wallet/prices'
import { type Amount, listedAmount } from './swapTrades'

const MAX_DAYS = 90

/**
 * Calculates the value of a wallet at the end of each day since its first payment, oldest first. Starts with
 * the current balances and subtracts later changes. Network fees are ignored.
 */
export function valueSeries(
  holdings: Holding[],
  movements: Movement[],
  ownAddresses: Set<string>,
  now: number,
) {
  const held = new Map<string, Amount>()
  function change(chain: string, token: string, qty: number) {
    // Holdings and movements must produce the same key, or a payment would not change its balance.
    const key = `${chain} ${comparable(token)}`
    const amount = held.get(key) ?? listedAmount(chain, token, 0)
    if (amount) held.set(key, { ...amount, qty: amount.qty + qty })
  }
  for (const { chain, tokenAddress, amount } of holdings)
    change(chain, tokenAddress, Number(amount))

  const past = movements
    .filter(({ status, approval }) => status === 'confirmed' && !approval)
    .sort((a, b) => b.at - a.at)
  // Without movements, only today's point remains.
  const first = past.at(-1)?.at ?? now
  const points: { usd: number; date: string }[] = []
  let nextChange = 0
  for (let day = 0; day < MAX_DAYS; day++) {
    // Today ends now, earlier days a millisecond before midnight UTC. At noon on March 10, day 1
    // ends on March 9 at 23:59:59.999.
    const end = day === 0 ? now : Math.floor(now / DAY) * DAY - (day - 1) * DAY - 1
    if (end < first) break
    // `nextChange` carries over between days, so each movement is undone once. This needs the
    // newest-first order.
    for (let move = past[nextChange]; move && move.at > end; move = past[++nextChange]) {
      const { chain, tokenAddress, amount, from, to } = move
      // Both conditions hold for a transfer between own addresses, which then cancels out.
      if (ownAddresses.has(comparable(to))) change(chain, tokenAddress, -Number(amount))
      if (ownAddresses.has(comparable(from))) change(chain, tokenAddress, Number(amount))
    }
    const usd = [...held.values()].reduce(
      (sum, { coin, qty }) => sum + Math.max(0, qty) * priceAt(coin, end),
      0,
    )
    points.unshift({ usd: Number(usd.toFixed(2)), date: new Date(end).toISOString().slice(0, 10) })
  }
  return points
}
