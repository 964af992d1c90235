import type { Holding, Service, SocialPrivacy } from '../context'
import { networkOf } from '../trade/token/networks'
import { addressesOf } from '../wallet/base'
import { valueUsd } from '../wallet/prices'
import { positionsOf, realizedOf } from './positions'
import { MIRROR } from './tables'
import type { TradeBook } from './tradeBook'
import { DAY, valueSeries } from './valueSeries'

type Held = {
  symbol: string
  /** Absent for a coin that lies on several. */
  chain?: string
  qty: number
  usd: number
}

/** Each coin once, whatever wallets and networks hold it; the dearest first. */
function heldCoins(holdings: Holding[]): Held[] {
  const coins = new Map<string, Held>()
  for (const holding of holdings) {
    const chain = networkOf(holding.chain)
    const symbol = holding.symbol === 'MATIC' ? 'POL' : holding.symbol
    const { qty, usd, ...before } = coins.get(symbol) ?? { chain, qty: 0, usd: 0 }
    coins.set(symbol, {
      symbol,
      chain: before.chain === chain ? chain : undefined,
      qty: qty + Number(holding.amount),
      usd: usd + valueUsd(holding.symbol, holding.amount),
    })
  }
  return [...coins.values()].sort((a, b) => b.usd - a.usd)
}

/** What a profile tells of its owner's money, as far as the owner wants. */
export function profileFigures(service: Service, book: TradeBook) {
  const { people, wallets, chains } = service

  /** What wallets were worth at the end of past days. That never changes: it is worked out once a day. */
  const pastDays = new Map<string, ReturnType<typeof valueSeries>>()
  let today = 0

  /** Counts only addresses whose keys the user surely has. */
  async function held(userId: number) {
    const wallet = { addresses: {}, addressList: wallets.proven(userId) }
    const holdings = await chains.holdings(wallet)
    const own = addressesOf(wallet)
    const now = Date.now()
    if (today !== Math.floor(now / DAY)) pastDays.clear()
    today = Math.floor(now / DAY)
    const name = [...own].join()
    const past =
      pastDays.get(name) ??
      valueSeries(holdings, await chains.history(wallet), own, now).slice(0, -1)
    pastDays.set(name, past)
    return {
      holdings: heldCoins(holdings),
      series: [...past, ...valueSeries(holdings, [], own, now)],
    }
  }

  const readResults = service.db.prepare(
    `select sum(realized_usd) as earned, sum(usd_value) as received,
       sum(case action when 'close_short' then realized_usd else -realized_usd end) as margin
     from trades where user_id = ? and is_main and realized_usd is not null`,
  )
  /** What the trades earned, in percent of what had been paid for it. */
  function gainOf(userId: number): number {
    const { earned, received, margin } = readResults.get(userId) as Record<string, number | null>
    const paid = (received ?? 0) + (margin ?? 0)
    return paid > 0 ? ((earned ?? 0) / paid) * 100 : 0
  }

  /** Of a tracked trader only the trades are known. */
  const traded = (positions: ReturnType<typeof positionsOf>) => ({
    holdings: positions.filter(({ chain }) => chain !== 'perp').map((one) => ({ ...one, usd: 0 })),
    series: [],
  })

  people.onProfile(async ({ userId, privacy, showAddress }, readerId) => {
    const isOwn = userId === readerId
    const isMirror = userId > MIRROR
    const isApart = readerId !== null && people.apart(readerId, userId)
    const { holdings: shown, pnl }: Pick<SocialPrivacy, 'holdings' | 'pnl'> = isApart
      ? { holdings: 'none', pnl: 'hidden' }
      : isOwn || isMirror
        ? { holdings: 'amount', pnl: 'amount' }
        : privacy
    const positions = positionsOf(service, book, userId)
    const open = positions.filter(({ qty }) => qty > 0)
    const { holdings, series } = isMirror ? traded(open) : await held(userId)
    const showsAmounts = shown === 'amount'
    const isValued = showsAmounts && !isMirror
    const isEarned = pnl === 'amount'
    const address = wallets.proven(userId).find(({ family }) => family === 'EVM')?.address
    return {
      ...(showAddress && !isApart && { address }),
      stats: {
        holdings:
          shown === 'none'
            ? []
            : holdings.map(({ symbol, chain, qty }) => ({
                symbol,
                chain,
                ...(showsAmounts && { qty }),
              })),
        holdingsMasked: shown === 'none',
        pnlMasked: !isEarned,
        totalRealizedUsd: isEarned ? realizedOf(positions) : null,
        totalRealizedPct: pnl === 'hidden' ? null : gainOf(userId),
        positionsCount: shown === 'none' ? 0 : open.length,
      },
      valuation: {
        totalValueUsd: isValued ? holdings.reduce((sum, { usd }) => sum + usd, 0) : null,
        valueSeries: isValued ? series : [],
        unrealizedPnlUsd:
          isValued && isEarned
            ? positions.reduce((sum, { unrealizedUsd }) => sum + unrealizedUsd, 0)
            : null,
        holdingsCount: shown === 'none' ? 0 : holdings.length,
      },
    }
  })
}
