/*
 * Serves market data by turning each request into a `Coin` and passing that to prices.ts, which
 * calculates prices from the coin and the time. A coin is found by its ID, its symbol, or a chain
 * and contract that lead to a listed token. Tokens with the same symbol therefore share one price
 * on all chains. No route needs a session, and unknown coins or tokens give empty or partial
 * answers instead of errors.
 */
import type { Service } from '../context'
import { BASE } from './base'
import { type Coin, coinById, coinBySymbol, coins } from './coins'
import { candles, dayChange, priceAt } from './prices'
import { findToken, type ListedToken, listedTokens, readToken } from './tokens'

const MINUTE = 60_000
const UNITS: Record<string, number> = { minute: MINUTE, hour: 60 * MINUTE, day: 1440 * MINUTE }
/**
 * The keys are not the time that a chart covers: "1H" returns 200 candles of 15 minutes, which is
 * 50 hours.
 */
const INTERVALS: Record<string, [lengthMs: number, count: number]> = {
  '1H': [15 * MINUTE, 200],
  '4H': [60 * MINUTE, 200],
  '1D': [240 * MINUTE, 200],
  '1W': [1440 * MINUTE, 200],
  '1M': [1440 * MINUTE, 365],
  '1Y': [7 * 1440 * MINUTE, 260],
}

/** The names that market-data services give to chains. */
const NETWORKS: Record<string, string> = {
  SOL: 'solana',
  POLYGON: 'polygon_pos',
  AVALANCHE: 'avax',
}
/**
 * "SOL" becomes "solana", and chains without an entry are only lowercased, as "ETH" to "eth". The
 * routes below reverse this by searching `NETWORKS` and otherwise uppercasing, so each value must
 * stay unique.
 */
const networkOf = (chain: string) => NETWORKS[chain] ?? chain.toLowerCase()

/** Prices, candles and token facts, all from the one local market. */
export function market(service: Service) {
  const { app } = service
  const logoOf = (coin: Coin) => `${service.origin}/logos/${coin.id}.png`

  app.get<{ Querystring: { ids?: string } }>(`${BASE}/market/prices`, (request) => {
    const now = Date.now()
    // Only the first 300 IDs count. Unknown coins and those without a price are left out of the
    // answer, so callers must expect missing keys.
    const asked = (request.query.ids ?? '').split(',').slice(0, 300)
    const known = asked.map(coinById).filter((coin): coin is Coin => Boolean(coin?.usd))
    return Object.fromEntries(
      known.map((coin) => [
        coin.id,
        { usd: priceAt(coin, now), usd_24h_change: dayChange(coin, now) },
      ]),
    )
  })

  function hit(token: ListedToken) {
    // A listed token whose symbol matches no coin is still returned, with its symbol as the name
    // and without picture or price.
    const coin = coinBySymbol(token.symbol)
    return {
      network: networkOf(token.chain),
      tokenAddress: token.address,
      baseSymbol: token.symbol,
      name: coin?.name ?? token.symbol,
      ...(coin && {
        imageUrl: logoOf(coin),
        priceUsd: priceAt(coin, Date.now()),
        change24h: dayChange(coin, Date.now()),
      }),
    }
  }

  app.get<{ Querystring: { q?: string } }>(`${BASE}/discover/search`, (request) => {
    const wanted = (request.query.q ?? '').trim().toLowerCase()
    if (wanted.length < 2) return { list: [] }
    // An address must match completely, while part of a symbol or name is enough. Native coins are
    // left out because they have no contract address.
    const matches = listedTokens.filter(
      (token) =>
        token.address !== 'NATIVE' &&
        (token.address.toLowerCase() === wanted ||
          token.symbol.toLowerCase().includes(wanted) ||
          coinBySymbol(token.symbol)?.name.toLowerCase().includes(wanted)),
    )
    return { list: matches.slice(0, 40).map(hit) }
  })

  app.get<{ Params: { chain: string; contract: string } }>(
    `${BASE}/discover/token/:chain/:contract`,
    async (request) => {
      const chain = request.params.chain.toUpperCase()
      const facts = await readToken(service, chain, request.params.contract)
      if (!facts) return { token: null, pools: [], network: networkOf(chain) }
      // Only verified tokens are matched to a coin. Another contract can carry a known symbol, and
      // would otherwise be shown with that coin's price and logo.
      const coin = facts.verified ? coinBySymbol(facts.symbol) : undefined
      return {
        token: {
          symbol: facts.symbol,
          name: facts.name,
          decimals: facts.decimals,
          address: facts.address,
          ...(coin && { priceUsd: priceAt(coin, Date.now()), imageUrl: logoOf(coin) }),
        },
        // The add-token screen reads the facts under this name.
        data: {
          symbol: facts.symbol,
          name: facts.name,
          decimals: facts.decimals,
          ...(coin && { imageUrl: logoOf(coin) }),
        },
        pools: [],
        network: networkOf(chain),
      }
    },
  )

  app.get(`${BASE}/discover/security/:chain/:contract`, () => ({
    summary: { items: [] },
    raw: {},
  }))

  app.get<{ Querystring: Record<string, string | undefined> }>(
    `${BASE}/discover/ohlc`,
    (request) => {
      const { network = '', contract = '', timeframe = 'hour', aggregate, limit } = request.query
      // "polygon_pos" gives POLYGON. "eth" has no entry, so the next line uses "ETH".
      const chain = Object.keys(NETWORKS).find((key) => NETWORKS[key] === network)
      const token = findToken(chain ?? network.toUpperCase(), contract)
      const coin = token && coinBySymbol(token.symbol)
      const unit = UNITS[timeframe]
      if (!coin || !unit) return { list: [] }
      // A missing, zero or non-numeric `aggregate` counts as 1. With `timeframe` "minute" and
      // `aggregate` "15", a candle lasts 900,000 ms.
      const length = unit * Math.max(1, Number(aggregate) || 1)
      // Bounds the work per request: a `limit` of 5000 gives 1000 candles, -5 gives 1, and 0 or
      // none gives 200.
      return { list: candles(coin, length, Math.min(1000, Math.max(1, Number(limit) || 200))) }
    },
  )

  app.get<{ Querystring: { symbol?: string; tf?: string } }>(
    `${BASE}/discover/crypto-candles`,
    (request) => {
      const coin = coinBySymbol(request.query.symbol ?? '')
      // Without `tf`, the "1D" interval applies. An unknown one gives an empty list.
      const interval = INTERVALS[request.query.tf ?? '1D']
      return { list: coin?.usd && interval ? candles(coin, ...interval) : [] }
    },
  )

  app.get<{ Querystring: Record<string, string | undefined> }>(
    `${BASE}/discover/resolve`,
    (request) => {
      const { symbol = '', tokenKey = '' } = request.query
      const split = tokenKey.indexOf(':')
      // "solana:abc" splits into "solana" and "abc". Without a colon, `split` is -1: `Math.max`
      // then keeps the network empty instead of cutting off the last character, and the whole key
      // is used as the contract.
      const network = tokenKey.slice(0, Math.max(0, split))
      const chain = Object.keys(NETWORKS).find((key) => NETWORKS[key] === network)
      const token = findToken(chain ?? network.toUpperCase(), tokenKey.slice(split + 1))
      // A token found by its key decides the coin, even if `symbol` names another one.
      const coin = coinBySymbol(token?.symbol ?? symbol)
      if (!coin?.usd) return { kind: 'unknown', symbol }
      const now = Date.now()
      // The last of the 24 candles is the current, unfinished hour, so high and low cover between
      // 23 and 24 hours.
      const day = candles(coin, 60 * MINUTE, 24)
      // Takes the first listed token of this coin, which may be on another chain than the
      // requested one. The comparison, like `indexOf` for the rank, relies on `coinBySymbol`
      // returning the same object each time.
      const home = listedTokens.find((entry) => coinBySymbol(entry.symbol) === coin)
      return {
        kind: token ? 'onchain' : 'crypto',
        symbol: coin.symbol,
        ticker: coin.symbol,
        image: logoOf(coin),
        priceUsd: priceAt(coin, now),
        change24h: dayChange(coin, now),
        high24h: Math.max(...day.map((candle) => candle.h)),
        low24h: Math.min(...day.map((candle) => candle.l)),
        rank: coins.indexOf(coin) + 1,
        ...(token && { chain: token.chain, contract: token.address, tradeKey: tokenKey }),
        ...(home && {
          swap: {
            chain: home.chain,
            contract: home.address === 'NATIVE' ? 'native' : home.address,
          },
        }),
      }
    },
  )
}
