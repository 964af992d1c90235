/*
 * Adds balances, profits and a value history to profiles through the onProfile hook. Owners get
 * freshly calculated figures, other readers get a shared result that is kept for a while, and
 * tracked traders get what their trades reveal. The levels from shownTo then decide which fields
 * are filled, and numbers for others are rounded. Hidden figures become null, zero or an empty
 * list.
 */
import { DAY } from '../../src/platform/durations'
import type { Service } from '../context'
import { addressesOf } from '../wallet/base'
import { percentOfCost } from './averageCost'
import { perpsMoney } from './perpsMoney'
import { heldCoins, positionsOf, realizedOf } from './positions'
import { MIRROR } from './tables'
import { DATED_TO_MS, type TradeBook } from './tradeBook'
import { valueSeries } from './valueSeries'
import { roundForPrivacy, shownTo, toldUntil } from './visibility'

/** Calculates the financial figures of a profile, as far as its owner shares them. */
export function profileFigures(service: Service, book: TradeBook) {
  const { db, people, wallets, chains } = service

  /** Daily values of wallets. Past values never change, so they are calculated once a day. */
  const pastDays = new Map<string, ReturnType<typeof valueSeries>>()
  let today = 0

  /** Counts only addresses with a proven key. */
  async function held(userId: number) {
    const wallet = { addresses: {}, addressList: wallets.proven(userId) }
    const holdings = await chains.holdings(wallet)
    // Only EVM addresses are used to look up perps.
    const evm = wallet.addressList.flatMap(({ family, address }) =>
      family === 'EVM' ? address : [],
    )
    const perps = perpsMoney(service, evm)
    const all = [...holdings, perps.holding]
    const ownAddresses = addressesOf(wallet).add(perps.vault)
    const now = Date.now()
    // The number of whole days since 1970 changes at midnight UTC, which empties the cache for all
    // wallets at once.
    if (today !== Math.floor(now / DAY)) pastDays.clear()
    today = Math.floor(now / DAY)
    // The addresses form the cache key, so a newly proven address leads to a new calculation
    // instead of reusing a history without it.
    const name = [...ownAddresses].join()
    // The last value belongs to the current day and still changes, so it is cut off before
    // caching. The series returned below gets a fresh one from the current holdings.
    const past =
      pastDays.get(name) ??
      valueSeries(
        all,
        [...(await chains.history(wallet)), ...perps.results()],
        ownAddresses,
        now,
      ).slice(0, -1)
    pastDays.set(name, past)
    const coins = heldCoins(holdings)
    // The sum starts with the perps money, so the total can exceed the sum of the listed coins.
    return {
      holdings: coins,
      totalUsd: coins.reduce((sum, { usd }) => sum + usd, perps.usd),
      series: [...past, ...valueSeries(all, [], ownAddresses, now)],
    }
  }

  const resultsOf = (userId: number) =>
    db.one<{ earned: number; cost: number }>`select coalesce(sum(realized_usd), 0) as earned,
      coalesce(sum(cost_usd), 0) as cost
      from trades where user_id = ${userId} and is_main and at < ${toldUntil()}`

  function gainOf(userId: number): number {
    const { earned, cost } = resultsOf(userId)
    // A missing percentage counts as 0. One decimal is kept, so 12.34 becomes 12.3.
    return Number((percentOfCost(earned, cost) ?? 0).toFixed(1))
  }

  /** For tracked traders, only the trades are known. */
  function tradedBy(userId: number) {
    // Without known balances, quantities come from the trades alone and aren't capped.
    const positions = positionsOf(service, book, userId, null)
    // Perps stay in the positions but aren't holdings. The value of 0 is a filler that isn't
    // shown, because tracked traders get no valuation.
    const holdings = positions
      .filter(({ qty, chain }) => qty > 0 && chain !== 'perp')
      .map((position) => ({ ...position, usd: 0 }))
    return { positions, holdings, totalUsd: 0, series: [] }
  }

  async function ownedBy(userId: number) {
    // The balances have to be loaded first, because they limit the quantities of the positions.
    const money = await held(userId)
    return { positions: positionsOf(service, book, userId, money.holdings), ...money }
  }

  /** Others see delayed values, so that nobody can find out the exact time of a trade. */
  const seen = new Map<number, ReturnType<typeof ownedBy>>()
  let seenWithin = 0
  function shownOf(userId: number) {
    // Time is divided into fixed periods of DATED_TO_MS. All entries expire together when a new
    // period begins, not a set time after their own calculation.
    const within = Math.floor(Date.now() / DATED_TO_MS)
    if (seenWithin !== within) seen.clear()
    seenWithin = within
    const money = seen.get(userId) ?? ownedBy(userId)
    // Stores the promise instead of its result, so readers who arrive during the calculation share
    // it.
    seen.set(userId, money)
    // A failure isn't kept, so the next reader triggers a new attempt. The current caller still
    // gets the error.
    money.catch(() => seen.delete(userId))
    return money
  }

  people.onProfile(async (profile, readerId) => {
    const { userId, showAddress } = profile
    const isOwn = userId === readerId
    const isMirror = userId > MIRROR
    const isApart = readerId !== null && people.hasBlock(readerId, userId)
    const shown = shownTo(service, profile, readerId)
    const showsAny = shown.holdings !== 'none'
    function moneyOf() {
      if (isMirror) return tradedBy(userId)
      // Skip hidden values. Otherwise the response time would reveal how much there is.
      if (!showsAny) return { positions: [], holdings: [], totalUsd: 0, series: [] }
      return isOwn ? ownedBy(userId) : shownOf(userId)
    }
    const showsAmounts = shown.holdings === 'amount'
    const isValued = showsAmounts && !isMirror
    const isEarned = shown.pnl === 'amount'
    // Awaiting also accepts the plain objects that moneyOf returns for tracked traders and hidden
    // holdings.
    const { positions, holdings, totalUsd, series } = await moneyOf()
    // With hidden holdings the positions are empty, so the profit comes from the trades directly,
    // and only from those before toldUntil.
    const earned = showsAny ? realizedOf(positions) : resultsOf(userId).earned
    // Owners see exact numbers.
    const figure = isOwn ? (value: number) => value : roundForPrivacy
    const address = wallets.proven(userId).find(({ family }) => family === 'EVM')?.address
    // Sorted by name, because an order by value would reveal the amounts.
    const listed = showsAmounts
      ? holdings.map(({ symbol, chain, qty }) => ({ symbol, chain, qty: figure(qty) }))
      : holdings
          .map(({ symbol, chain }) => ({ symbol, chain }))
          .sort((a, b) => (a.symbol < b.symbol ? -1 : 1))
    return {
      ...(showAddress && !isApart && { address }),
      stats: {
        holdings: showsAny ? listed : [],
        holdingsMasked: !showsAny,
        pnlMasked: !isEarned,
        totalRealizedUsd: isEarned ? figure(earned) : null,
        // Together with the profit in dollars, the percentage would reveal the volume.
        totalRealizedPct: shown.pnl === 'pct' ? gainOf(userId) : null,
        positionsCount: showsAny ? positions.filter(({ qty }) => qty > 0).length : 0,
      },
      valuation: {
        totalValueUsd: isValued ? figure(totalUsd) : null,
        valueSeries: isValued ? series.map(({ date, usd }) => ({ date, usd: figure(usd) })) : [],
        unrealizedPnlUsd:
          isValued && isEarned
            ? figure(positions.reduce((sum, { unrealizedUsd }) => sum + unrealizedUsd, 0))
            : null,
        holdingsCount: showsAny ? holdings.length : 0,
      },
    }
  })
}
