/*
 * Answers a comma-separated list of coin IDs with prices and daily changes, all calculated for the
 * same moment.
 */
import type { Service } from '../context'
import { text } from '../fields'
import { takes } from '../requests'
import { BASE } from './base'
import { type Coin, coinById } from './coins'
import { dayChange, priceAt } from './prices'

/** Prices of the local market. */
export function market({ app }: Service) {
  app.get(`${BASE}/market/prices`, takes({ query: { ids: text(10_000) } }), (request) => {
    const now = Date.now()
    const ids = request.query.ids.split(',').slice(0, 300)
    // Unknown coins and those without a price are left out, so one bad ID doesn't fail the others.
    const known = ids.map(coinById).filter((coin): coin is Coin => Boolean(coin?.usd))
    return Object.fromEntries(
      known.map((coin) => [
        coin.id,
        { usd: priceAt(coin, now), usd_24h_change: dayChange(coin, now) },
      ]),
    )
  })
}
