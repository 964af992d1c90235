import type { Holding, Service, SocialPrivacy } from '../context'
import { networkOf } from '../trade/token/networks'
import { addressesOf } from '../wallet/base'
import { valueUsd } from '../wallet/prices'
import { positionsOf, realizedOf } from './positions'
import { MIRROR } from './tables'
import type { TradeBook } from './tradeBook'
import { valueSeries } from './valueSeries'

type Held = { symbol: string; chain: string; qty: number; usd: number }

/** Each coin of a network once, whatever wallets hold it; the dearest first. */
function heldCoins(holdings: Holding[]): Held[] {
  const coins = new Map<string, Held>()
  for (const holding of holdings) {
    const chain = networkOf(holding.chain)
    const symbol = holding.symbol === 'MATIC' ? 'POL' : holding.symbol
    const { qty, usd } = coins.get(`${chain} ${symbol}`) ?? { qty: 0, usd: 0 }
    coins.set(`${chain} ${symbol}`, {
      symbol,
      chain,
      qty: qty + Number(holding.amount),
      usd: usd + valueUsd(holding.symbol, holding.amount),
    })
  }
  return [...coins.values()].sort((a, b) => b.usd - a.usd)
}

/** What a profile tells of its owner's money, as far as the owner wants. */
export function profileFigures(service: Service, book: TradeBook) {
  const { people, wallets, chains } = service

  /** Counts only addresses whose keys the user surely has. */
  async function held(userId: number) {
    const wallet = { addresses: {}, addressList: wallets.proven(userId) }
    const holdings = await chains.holdings(wallet)
    const history = await chains.history(wallet)
    return {
      holdings: heldCoins(holdings),
      series: valueSeries(holdings, history, addressesOf(wallet), Date.now()),
    }
  }

  /** Of a tracked trader only the trades are known. */
  const traded = (positions: ReturnType<typeof positionsOf>) => ({
    holdings: positions.filter(({ chain }) => chain !== 'perp').map((one) => ({ ...one, usd: 0 })),
    series: [],
  })

  people.onProfile(async ({ userId, privacy }, readerId) => {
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
    return {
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
