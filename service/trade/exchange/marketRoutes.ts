/*
 * Serves read-only market data, calculated from the market list and the current time for each
 * request. No handler needs a login or stores anything.
 */
import type { Service } from '../../context'
import { text } from '../../fields'
import { takes } from '../../requests'
import {
  depthOf,
  FUNDING_MS,
  findMarket,
  fundingPeriod,
  fundingRate,
  markets,
  markOf,
  tickerOf,
} from './markets'

const BASE = '/exchange/v1'

const ofMarket = takes({ params: { symbol: text(20) } })

/** Public routes: markets and prices. */
export function marketRoutes({ app }: Service) {
  app.get(`${BASE}/symbols`, () =>
    markets.map(({ symbol, category, maxLeverage }) => ({ symbol, category, maxLeverage })),
  )
  app.get(`${BASE}/marks`, () => markets.map((market) => markOf(market, Date.now())))
  app.get(`${BASE}/tickers`, () => markets.map((market) => tickerOf(market, Date.now())))
  // Periods are counted from the Unix epoch, so with 8 hours each, a request at 10:00 UTC gets
  // 16:00 UTC as the next funding time.
  app.get(`${BASE}/funding`, () => {
    const period = fundingPeriod(Date.now())
    return markets.map((market) => ({
      symbol: market.symbol,
      fundingRate: fundingRate(market, period),
      nextFundingTime: (period + 1) * FUNDING_MS,
    }))
  })
  // The symbol must match exactly, otherwise findMarket fails with status 404.
  app.get(`${BASE}/mark/:symbol`, ofMarket, ({ params }) =>
    markOf(findMarket(params.symbol), Date.now()),
  )
  app.get(`${BASE}/depth/:symbol`, ofMarket, ({ params }) =>
    depthOf(findMarket(params.symbol), Date.now()),
  )
}
