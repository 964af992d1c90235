/*
 * Answers questions about tokens by joining the local token list with computed market figures.
 * Requests name a network in various ways; chainOf turns the name into the chain used inside, and
 * networkOf turns it back for answers. A token's symbol leads to its coin, from which localMarket
 * derives prices, pools and bars, so the routes agree without keeping state between them. Where no
 * token or coin is found, the routes answer with empty lists, null or the kind "unknown" instead
 * of an error.
 */
import { z } from 'zod'
import { DAY, MINUTE } from '../../../src/platform/durations'
import type { Service } from '../../context'
import { maybe, pageSize, text, whole } from '../../fields'
import { inLanguage, type LangCode, readerLanguage } from '../../language'
import { takes } from '../../requests'
import { BASE } from '../../wallet/base'
import { type Coin, coinBySymbol } from '../../wallet/coins'
import { findToken, type ListedToken, listedTokens, readToken } from '../../wallet/tokens'
import { markets } from '../exchange/markets'
import { barsOf, figuresOf, holdersOf, poolAddresses, poolsOf } from './localMarket'
import { chainOf, networkOf } from './networks'

const UNITS = { minute: MINUTE, hour: 60 * MINUTE, day: DAY }
/**
 * The bars reach back much further than the key says: 1H gives 200 bars of 15 minutes, which is 50
 * hours, and 1Y gives 260 weeks.
 */
const INTERVALS = new Map<string, [lengthMs: number, count: number]>([
  ['1H', [15 * MINUTE, 200]],
  ['4H', [60 * MINUTE, 200]],
  ['1D', [240 * MINUTE, 200]],
  ['1W', [DAY, 200]],
  ['1M', [DAY, 365]],
  ['1Y', [7 * DAY, 260]],
])

/** Returns the perpetual market of a coin, a stock or a commodity. */
const contractOn = (symbol?: string) => markets.find((market) => market.symbol === symbol)

/**
 * The list writes this marker in capitals, while requests and answers use "native".
 */
const isNative = (token: ListedToken) => token.address === 'NATIVE'
/**
 * Tokens on these chains can still be found and priced, but resolve doesn't offer them as a place
 * to swap.
 */
const isSwappable = ({ chain }: ListedToken) => !['BTC', 'BTC_TR', 'SUI'].includes(chain)
/**
 * Compares the coins and not the symbols, so it finds a coin's tokens on all chains.
 */
const sameCoin = (coin: Coin) => (token: ListedToken) => coinBySymbol(token.symbol) === coin

/** All tokens, and each coin only once, on its home chain. */
const searchable = listedTokens.filter(
  (token, index) =>
    !isNative(token) || listedTokens.findIndex(({ symbol }) => symbol === token.symbol) === index,
)

const ofToken = takes({ params: { chain: text(40), contract: text() } })
const word = maybe(text())

/** Routes for token search, data, candles and security reports, with invented figures. */
export function discover(service: Service) {
  const { app } = service
  const logoOf = (coin: Coin) => `${service.origin}/logos/${coin.id}.png`

  function toSearchHit(token: ListedToken) {
    const coin = coinBySymbol(token.symbol)
    // Takes the first pool, which has twice the liquidity of the second. A chain's own coin gets
    // no pool here, and spreading undefined below adds nothing.
    const [pool] = coin && !isNative(token) ? poolsOf(token, coin) : []
    return {
      network: networkOf(token.chain),
      tokenAddress: isNative(token) ? 'native' : token.address,
      baseSymbol: token.symbol,
      name: coin?.name ?? token.symbol,
      ...(coin && { imageUrl: logoOf(coin), ...figuresOf(coin), ...pool }),
    }
  }

  app.get(`${BASE}/discover/search`, takes({ query: { q: word } }), (request) => {
    const search = (request.query.q ?? '').toLowerCase()
    if (search.length < 2) return { list: [] }
    // An address must match completely, whereas a part of the symbol or name is enough.
    const matches = searchable.filter(
      ({ symbol, address }) =>
        address.toLowerCase() === search ||
        symbol.toLowerCase().includes(search) ||
        coinBySymbol(symbol)?.name.toLowerCase().includes(search),
    )
    // Cuts the list before the mapping, so that figures are computed for at most 40 tokens.
    return { list: matches.slice(0, 40).map(toSearchHit) }
  })

  app.get(`${BASE}/discover/token/:chain/:contract`, ofToken, async ({ params }) => {
    const chain = chainOf(params.chain)
    const facts = chain && (await readToken(service, chain, params.contract))
    if (!facts) return { token: null, pools: [], network: params.chain.toLowerCase() }
    const { symbol, name, decimals, address, verified } = facts
    // Any contract can call itself USDT, so the symbol counts only if the token is verified.
    // Otherwise the answer has the token's facts, but no logo, figures or pools.
    const coin = verified ? coinBySymbol(symbol) : undefined
    const logo = coin && { imageUrl: logoOf(coin) }
    const token = { symbol, name, decimals, address, verified, ...logo }
    const figures = coin && figuresOf(coin)
    return {
      token: { ...token, ...figures, volume24hUsd: figures?.vol24h, volume: figures?.vol24h },
      // The add-token screen reads this field.
      data: token,
      pools: coin ? poolsOf({ ...facts, chain }, coin) : [],
      network: networkOf(chain),
    }
  })

  app.get(`${BASE}/discover/security/:chain/:contract`, ofToken, ({ params, headers }) => {
    const token = findToken(chainOf(params.chain) ?? '', params.contract)
    return token
      ? securityReport(token, readerLanguage(headers))
      : { summary: { items: [] }, raw: {} }
  })

  const bars = takes({
    query: {
      network: text(40),
      pool: word,
      contract: word,
      timeframe: maybe(z.enum(['minute', 'hour', 'day'])),
      aggregate: maybe(whole(1000)),
      limit: pageSize(200, 1000),
    },
  })
  app.get(`${BASE}/discover/ohlc`, bars, ({ query }) => {
    const { network, pool = '', contract, timeframe = 'hour', aggregate, limit } = query
    const chain = chainOf(network) ?? ''
    // A contract takes precedence over a pool. Pools aren't stored: their addresses are derived
    // from the token again and compared. A missing pool becomes an empty text, which equals none
    // of them.
    const token = contract
      ? findToken(chain, contract)
      : listedTokens.find((each) => each.chain === chain && poolAddresses(each).includes(pool))
    const coin = token && coinBySymbol(token.symbol)
    if (!coin) return { list: [] }
    // Zero counts as one, like a missing value, because a bar needs a length. The unit "hour" with
    // 4 gives bars of 240 minutes.
    const length = UNITS[timeframe] * (aggregate || 1)
    return { list: barsOf(coin, length, limit) }
  })

  app.get(
    `${BASE}/discover/crypto-candles`,
    takes({ query: { symbol: text(), tf: word } }),
    ({ query }) => {
      // Symbols that belong to no coin here, such as those of stocks, can still have a perpetual
      // market.
      const coin = coinBySymbol(query.symbol) ?? contractOn(query.symbol)?.coin
      // A missing range means 1D, but an unknown one finds no interval and gives an empty list.
      const interval = INTERVALS.get(query.tf ?? '1D')
      return { list: coin?.usd && interval ? barsOf(coin, ...interval) : [] }
    },
  )

  const named = takes({ query: { symbol: word, tokenKey: word } })
  app.get(`${BASE}/discover/resolve`, named, async ({ query }) => {
    const { symbol = '', tokenKey = '' } = query
    // Splits at the first colon only: "a:b:c" gives "a" and "b:c". A key without a colon leaves
    // the contract empty.
    const [network, contract = ''] = tokenKey.split(/:(.*)/)
    const chain = chainOf(network)

    const traded = network === 'perp' ? contractOn(contract) : undefined
    // Stocks and commodities end here, with neither a swap nor a rank or market cap. A key like
    // perp:BTC goes on and is resolved as a coin.
    if (traded && traded.category !== 'crypto') {
      const { priceUsd, change24h, high24h, low24h, vol24h } = figuresOf(traded.coin)
      const figures = { priceUsd, change24h, high24h, low24h, vol24h }
      return { kind: 'crypto', symbol: traded.symbol, ticker: traded.symbol, ...figures }
    }

    // From here on the contract decides, and the symbol in the request is merely returned if
    // nothing is found. Native keys are left to the coin lookup below.
    if (chain && contract && contract !== 'native') {
      const facts = await readToken(service, chain, contract)
      if (!facts) return { kind: 'unknown', symbol }
      const coin = facts.verified ? coinBySymbol(facts.symbol) : undefined
      return {
        kind: 'onchain',
        symbol: facts.symbol,
        chain,
        contract: facts.address,
        tradeKey: tokenKey,
        ...(coin && { image: logoOf(coin), ...figuresOf(coin) }),
      }
    }

    // The symbol goes first, then the own coin of the key's chain. If the network is no chain, as
    // in perp:BTC, the part after the colon serves as the symbol.
    const coin = coinBySymbol(
      symbol || (chain ? findToken(chain, 'NATIVE')?.symbol : contract) || '',
    )
    if (!coin?.usd) return { kind: 'unknown', symbol }
    const places = listedTokens.filter(isSwappable).filter(sameCoin(coin))
    // Prefers the chain in the key: ETH with base:native is swapped on BASE, and ETH alone at its
    // first listed place. Without a place, as for BTC, the answer has no swap.
    const place = places.find((token) => token.chain === chain) ?? places[0]
    // Ignores the requested chain and whether swaps are possible there, so a coin has the same
    // alert key however it was asked for.
    const listed = listedTokens.find(sameCoin(coin))
    const contractName = contractOn(coin.symbol)?.symbol
    const alertKey = listed
      ? `${networkOf(listed.chain)}:${isNative(listed) ? 'native' : listed.address}`
      : contractName && `perp:${contractName}`
    return {
      kind: 'crypto',
      symbol: coin.symbol,
      ticker: coin.symbol,
      image: logoOf(coin),
      alertKey,
      ...figuresOf(coin),
      ...(place && {
        swap: { chain: place.chain, contract: isNative(place) ? 'native' : place.address },
      }),
    }
  })
}

/**
 * The value answers the label, not the key: is_honeypot is shown as "can be sold: yes".
 */
const items: [key: string, status: 'good' | 'warn', label: string, value: string][] = [
  ['is_open_source', 'good', '合约已开源', '是'],
  ['is_honeypot', 'good', '可正常卖出', '是'],
  ['buy_tax', 'good', '买入税', '0%'],
  ['sell_tax', 'good', '卖出税', '0%'],
  ['is_mintable', 'warn', '可增发', '是'],
  ['is_blacklisted', 'warn', '可冻结地址', '是'],
]

/** Returns the same report for every listed stablecoin. */
function securityReport(token: ListedToken, lang: LangCode) {
  // Only the holders depend on the token, and only the summary texts on the language.
  return {
    certik: { score: 92.4 },
    summary: {
      items: items.map(([key, status, label, value]) => ({
        key,
        status,
        label: inLanguage(label, lang),
        value: inLanguage(value, lang),
      })),
    },
    raw: {
      holder_count: 4_815_162,
      holders: holdersOf(token),
      lp_holders: [{ is_locked: 1 }, { is_locked: 0 }],
    },
  }
}
