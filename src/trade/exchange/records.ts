/**
 * What the exchange answers, read into one shape each: it names the same figure differently from
 * answer to answer. A record that starts with `Sent` keeps all other fields as they came.
 */
export type Sent = Record<string, unknown>

export type PerpSide = 'buy' | 'sell'

/** Reads a list and skips the entries that are invalid or name no market. */
export function readList<Read>(
  answer: unknown,
  read: (sent: Sent, index: number) => Read,
  symbol?: string,
): Read[] {
  if (!Array.isArray(answer)) throw new Error('操作失败，请重试')
  return answer
    .filter((entry) => {
      const name = Object(entry).symbol ?? symbol
      return typeof name === 'string' && name !== ''
    })
    .map(read)
}

/** Returns the first value that is a finite number. */
export function pickNum(...values: unknown[]): number | undefined {
  const found = values.find((value) => value != null && Number.isFinite(Number(value)))
  return found === undefined ? undefined : Number(found)
}

export const numOr0 = (value: unknown): number => {
  const number = Number(value)
  return Number.isFinite(number) ? number : 0
}

const numOrNull = (...values: unknown[]) => pickNum(...values) ?? null
const numIfSent = (value: unknown) => (value == null ? undefined : Number(value))
const textOf = (value: unknown) => (value == null ? '' : String(value))
const lower = (value: unknown) => textOf(value).toLowerCase()
const sideOf = (value: unknown): PerpSide => (lower(value) === 'sell' ? 'sell' : 'buy')

export type OsdexConfig = ReturnType<typeof toConfig>
export function toConfig(sent: Sent) {
  const chain = sent.chain as Sent | null | undefined
  const asset = sent.depositAsset as Sent | null | undefined
  return {
    ...sent,
    chainId: (sent.chainId ?? chain?.id ?? 42161) as number,
    /** The contract that takes deposits. */
    vault: (sent.vault || sent.vaultAddress) as string | undefined,
    usdc: (sent.usdc || sent.usdcAddress || asset?.address) as string | undefined,
    usdcDecimals: (sent.usdcDecimals ?? asset?.decimals ?? 6) as number,
    /** Fee of each withdrawal, in USDC. */
    withdrawFee: (sent.withdrawFee ?? sent.withdrawFeeBps ?? 0) as number,
  }
}

export type PerpSymbol = ReturnType<typeof toSymbol>
export const toSymbol = ({ symbol, category, maxLeverage }: Sent) => ({
  symbol: symbol as string,
  /** "crypto", "stock" or "commodity". */
  category: textOf(category),
  maxLeverage: numOr0(maxLeverage),
})

export type PerpTicker = ReturnType<typeof toTicker>
export const toTicker = (sent: Sent, symbol?: string) => ({
  ...sent,
  symbol: (sent.symbol ?? symbol) as string,
  last: numIfSent(sent.last),
  markPx: numIfSent(sent.markPx ?? sent.px),
  /** Percent. */
  change24hPct: Number(sent.change24hPct ?? sent.change24h ?? 0),
  high24h: numIfSent(sent.high24h),
  low24h: numIfSent(sent.low24h),
  vol24h: numIfSent(sent.vol24h),
  /** Rate per funding period. */
  funding: numIfSent(sent.funding ?? sent.fundingRate),
  /** US dollars. */
  openInterest: numIfSent(sent.openInterest ?? sent.oiUsd),
})

export type PerpMark = ReturnType<typeof toMark>
export const toMark = (sent: Sent) => ({
  symbol: sent.symbol as string,
  markPx: Number(sent.markPx ?? sent.px ?? sent.mark ?? 0),
  indexPx: numIfSent(sent.indexPx),
  funding: numIfSent(sent.funding),
})

export type PerpLevel = ReturnType<typeof toLevel>
function toLevel(level: unknown) {
  const [px, sz] = Array.isArray(level) ? level : [Object(level).px, Object(level).sz]
  return { px: Number(px ?? 0), sz: Number(sz ?? 0) }
}

export type PerpDepth = ReturnType<typeof toDepth>
export const toDepth = (sent: Sent, symbol: string) => ({
  symbol: (sent.symbol ?? symbol) as string,
  bids: ((sent.bids as unknown[] | undefined) ?? []).map(toLevel),
  asks: ((sent.asks as unknown[] | undefined) ?? []).map(toLevel),
})

export type PerpFunding = ReturnType<typeof toFunding>
export function toFunding(sent: Sent) {
  const next = pickNum(sent.nextFundingTime)
  return {
    symbol: sent.symbol as string,
    fundingRate: numOr0(sent.fundingRate),
    /** Time until the next payment, from the moment of the response. */
    leftMs: next && next - Date.now(),
  }
}

/** A public trade. */
export const toTrade = (sent: Sent, index: number, symbol?: string) => ({
  id: textOf(sent.id ?? `${textOf(sent.ts)}-${index}`),
  symbol: (sent.symbol ?? symbol) as string,
  side: (sent.side === 'sell' ? 'sell' : 'buy') as PerpSide,
  qty: Number(sent.qty ?? 0),
  price: Number(sent.price ?? sent.px ?? 0),
  fee: numIfSent(sent.fee),
  /** Milliseconds. */
  ts: Number(sent.ts ?? Date.now()),
})

export type PerpAccount = ReturnType<typeof toAccount>
export function toAccount(answer: Sent | null) {
  const sent = answer ?? {}
  const balance = numOr0(sent.balance)
  const available = pickNum(sent.openableMargin) ?? balance
  return {
    ...sent,
    equity: pickNum(sent.equity) ?? balance + numOr0(sent.unrealizedPnl),
    /** Margin that can open positions. */
    available,
    openableMargin: available,
    maintMargin: pickNum(sent.maintMargin),
    /** As a fraction, not in percent. */
    marginRatio: pickNum(sent.marginRatio),
    withdrawable: pickNum(sent.withdrawable) ?? Math.max(0, balance - numOr0(sent.bonusBalance)),
    /** Trial funds. They count as margin but can't be withdrawn. */
    bonusBalance: sent.bonusBalance,
  }
}

export type PerpPosition = ReturnType<typeof toPosition>
export function toPosition(sent: Sent) {
  const qty = numOr0(sent.qty ?? sent.size)
  const isShort = sent.side ? lower(sent.side) === 'short' : qty < 0
  return {
    ...sent,
    symbol: sent.symbol as string,
    side: isShort ? ('short' as const) : ('long' as const),
    qty: Math.abs(qty),
    entryPx: numOr0(sent.entryPx),
    markPx: numOrNull(sent.markPx, sent.mark),
    unrealizedPnl: numOrNull(sent.unrealizedPnl, sent.pnl),
    margin: numOr0(sent.margin),
    leverage: numOrNull(sent.leverage),
    liqPrice: numOrNull(sent.liqPrice, sent.liqPx),
    notional: numOrNull(sent.notional),
    roe: numOrNull(sent.roe),
    maintMargin: numOrNull(sent.maintMargin),
    marginRatio: numOrNull(sent.marginRatio),
    /** The mark price is outdated. */
    markStale: !!sent.markStale,
  }
}

export type PerpOrder = ReturnType<typeof toOrder>
export const toOrder = (sent: Sent) => ({
  ...sent,
  id: textOf(sent.id ?? sent.orderId),
  symbol: sent.symbol as string,
  side: sideOf(sent.side),
  type: lower(sent.type) === 'market' ? ('market' as const) : ('limit' as const),
  qty: numOr0(sent.qty ?? sent.size),
  price: pickNum(sent.price),
  filled: pickNum(sent.filled, sent.filledQty),
  filledQty: pickNum(sent.filledQty),
  avgFillPx: pickNum(sent.avgFillPx),
  rejectReason: sent.rejectReason ?? null,
  status: sent.status,
  reduceOnly: !!(sent.reduceOnly ?? sent.reduce_only),
  /** In milliseconds, like `updatedAt`. */
  ts: pickNum(sent.ts, sent.createdAt),
  updatedAt: pickNum(sent.updatedAt),
})

/** A take-profit or stop-loss order. */
export type PerpTrigger = ReturnType<typeof toTrigger>
export function toTrigger(sent: Sent) {
  const side = sent.closeSide || sent.side
  return {
    ...sent,
    id: textOf(sent.id),
    symbol: sent.symbol as string,
    kind: lower(sent.kind) === 'sl' ? ('sl' as const) : ('tp' as const),
    triggerPx: numOr0(sent.triggerPx),
    /** The side of the order it will send. */
    side: side ? sideOf(side) : undefined,
    qty: pickNum(sent.qty),
    /** The open order whose position it will protect. Missing once the position exists. */
    orderId: textOf(sent.orderId) || undefined,
    reduceOnly: !!(sent.reduceOnly ?? true),
    status: sent.status,
  }
}

/** A TWAP order, which is split into slices over time. */
export type PerpTwap = ReturnType<typeof toTwap>
export function toTwap(sent: Sent) {
  const slices = numOr0(sent.slices)
  const intervalSec = numOr0(sent.intervalSec ?? sent.interval)
  return {
    ...sent,
    id: textOf(sent.id),
    symbol: sent.symbol as string,
    side: sideOf(sent.side),
    /** The total quantity. */
    qty: numOr0(sent.totalQty ?? sent.qty),
    done: numOr0(sent.doneQty ?? sent.done),
    slices,
    durationMin: pickNum(sent.durationMin) ?? Math.round((intervalSec * slices) / 60),
    intervalSec,
    reduceOnly: !!sent.reduceOnly,
    status: sent.status,
  }
}

/** A trade of the user. */
export type PerpFill = ReturnType<typeof toFill>
export const toFill = (sent: Sent, index: number) => ({
  ...sent,
  id: textOf(sent.id ?? `${textOf(sent.ts)}-${textOf(sent.symbol)}-${index}`),
  symbol: sent.symbol as string,
  side: sideOf(sent.side),
  qty: numOr0(sent.qty),
  price: numOr0(sent.price),
  fee: pickNum(sent.fee),
  realizedPnl: pickNum(sent.pnl, sent.realizedPnl),
  ts: numOr0(sent.ts),
  /** The exchange liquidated the position. */
  liq: !!sent.liq,
})

/** A fill as the stream pushes it. */
export const toStreamFill = (sent: Sent): PerpFill => ({
  ...toTrade(sent, 0),
  id: textOf(sent.id),
  realizedPnl: numIfSent(sent.pnl ?? sent.realizedPnl),
  liq: !!sent.liq,
})

/** The costs and limits of an order that isn't sent yet. */
export type PerpOrderPreview = ReturnType<typeof toPreview>
export function toPreview(answer: Sent | null, asked: { symbol: string; leverage: number }) {
  const sent = answer ?? {}
  return {
    ...sent,
    symbol: (sent.symbol ?? asked.symbol) as string,
    markPx: numOr0(sent.markPx),
    markStale: !!sent.markStale,
    qty: numOrNull(sent.qty),
    leverage: pickNum(sent.leverage) ?? asked.leverage,
    maxLeverage: numOr0(sent.maxLeverage),
    /** Basis points. */
    takerFeeBps: pickNum(sent.takerFeeBps),
    notional: numOrNull(sent.notional),
    initMargin: numOrNull(sent.initMargin),
    estFee: numOrNull(sent.estFee),
    maxNotional: numOrNull(sent.maxNotional),
    maxQty: numOrNull(sent.maxQty),
    balance: numOr0(sent.balance),
  }
}

/** A campaign of the exchange. */
export type PerpPromo = {
  /** The key to claim it with. */
  key: string
  title: string
  /** Trial funds in USDC. */
  amount: number
  /** USDC. */
  matchCap: number
  /** The required trading volume, as a multiple of the amount. */
  wageringX: number
  ttlDays: number
  /** Granted as trial funds. */
  asBonus: boolean
  claimOpen: boolean
  /** The number of grants that are left. */
  remaining?: number
}
