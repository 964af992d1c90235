/**
 * Converts the exchange's responses, which use several names for the same figure. The results also keep the fields
 * of the response that have no conversion.
 */
/** A record as the exchange sends it. */
export type RawRecord = Record<string, unknown>

export type PerpSide = 'buy' | 'sell'

/** Reads a list and skips the entries that are invalid or name no market. */
export function readList<Read>(
  answer: unknown,
  read: (raw: RawRecord, index: number) => Read,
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
const optionalNum = (value: unknown) => (value == null ? undefined : Number(value))
const textOf = (value: unknown) => (value == null ? '' : String(value))
const lower = (value: unknown) => textOf(value).toLowerCase()
const sideOf = (value: unknown): PerpSide => (lower(value) === 'sell' ? 'sell' : 'buy')

export type OsdexConfig = ReturnType<typeof toConfig>
export function toConfig(raw: RawRecord) {
  const chain = raw.chain as RawRecord | null | undefined
  const asset = raw.depositAsset as RawRecord | null | undefined
  return {
    ...raw,
    chainId: (raw.chainId ?? chain?.id ?? 42161) as number,
    /** The contract that takes deposits. */
    vault: (raw.vault || raw.vaultAddress) as string | undefined,
    usdc: (raw.usdc || raw.usdcAddress || asset?.address) as string | undefined,
    usdcDecimals: (raw.usdcDecimals ?? asset?.decimals ?? 6) as number,
    /** Fee of each withdrawal, in USDC. */
    withdrawFee: (raw.withdrawFee ?? raw.withdrawFeeBps ?? 0) as number,
  }
}

export type PerpSymbol = ReturnType<typeof toSymbol>
export const toSymbol = ({ symbol, category, maxLeverage }: RawRecord) => ({
  symbol: symbol as string,
  /** "crypto", "stock" or "commodity". */
  category: textOf(category),
  maxLeverage: numOr0(maxLeverage),
})

export type PerpTicker = ReturnType<typeof toTicker>
export const toTicker = (raw: RawRecord, symbol?: string) => ({
  ...raw,
  symbol: (raw.symbol ?? symbol) as string,
  last: optionalNum(raw.last),
  markPx: optionalNum(raw.markPx ?? raw.px),
  /** Percent. */
  change24hPct: Number(raw.change24hPct ?? raw.change24h ?? 0),
  high24h: optionalNum(raw.high24h),
  low24h: optionalNum(raw.low24h),
  vol24h: optionalNum(raw.vol24h),
  /** Rate per funding period. */
  funding: optionalNum(raw.funding ?? raw.fundingRate),
  /** US dollars. */
  openInterest: optionalNum(raw.openInterest ?? raw.oiUsd),
})

export type PerpMark = ReturnType<typeof toMark>
export const toMark = (raw: RawRecord) => ({
  symbol: raw.symbol as string,
  markPx: Number(raw.markPx ?? raw.px ?? raw.mark ?? 0),
  indexPx: optionalNum(raw.indexPx),
  funding: optionalNum(raw.funding),
})

export type PerpLevel = ReturnType<typeof toLevel>
function toLevel(level: unknown) {
  const [px, sz] = Array.isArray(level) ? level : [Object(level).px, Object(level).sz]
  return { px: Number(px ?? 0), sz: Number(sz ?? 0) }
}

export type PerpDepth = ReturnType<typeof toDepth>
export const toDepth = (raw: RawRecord, symbol: string) => ({
  symbol: (raw.symbol ?? symbol) as string,
  bids: ((raw.bids as unknown[] | undefined) ?? []).map(toLevel),
  asks: ((raw.asks as unknown[] | undefined) ?? []).map(toLevel),
})

export type PerpFunding = ReturnType<typeof toFunding>
export function toFunding(raw: RawRecord) {
  const next = pickNum(raw.nextFundingTime)
  return {
    symbol: raw.symbol as string,
    fundingRate: numOr0(raw.fundingRate),
    /** Time until the next payment, from the moment of the response. */
    leftMs: next && next - Date.now(),
  }
}

/** A public trade. */
export const toTrade = (raw: RawRecord, index: number, symbol?: string) => ({
  id: textOf(raw.id ?? `${textOf(raw.ts)}-${index}`),
  symbol: (raw.symbol ?? symbol) as string,
  side: (raw.side === 'sell' ? 'sell' : 'buy') as PerpSide,
  qty: Number(raw.qty ?? 0),
  price: Number(raw.price ?? raw.px ?? 0),
  fee: optionalNum(raw.fee),
  /** Milliseconds. */
  ts: Number(raw.ts ?? Date.now()),
})

export type PerpAccount = ReturnType<typeof toAccount>
export function toAccount(answer: RawRecord | null) {
  const raw = answer ?? {}
  const balance = numOr0(raw.balance)
  const available = pickNum(raw.openableMargin) ?? balance
  return {
    ...raw,
    equity: pickNum(raw.equity) ?? balance + numOr0(raw.unrealizedPnl),
    /** Margin that can open positions. */
    available,
    openableMargin: available,
    maintMargin: pickNum(raw.maintMargin),
    /** As a fraction, not in percent. */
    marginRatio: pickNum(raw.marginRatio),
    withdrawable: pickNum(raw.withdrawable) ?? Math.max(0, balance - numOr0(raw.bonusBalance)),
    /** Trial funds. They count as margin but can't be withdrawn. */
    bonusBalance: raw.bonusBalance,
  }
}

export type PerpPosition = ReturnType<typeof toPosition>
export function toPosition(raw: RawRecord) {
  const qty = numOr0(raw.qty ?? raw.size)
  const isShort = raw.side ? lower(raw.side) === 'short' : qty < 0
  return {
    ...raw,
    symbol: raw.symbol as string,
    side: isShort ? ('short' as const) : ('long' as const),
    qty: Math.abs(qty),
    entryPx: numOr0(raw.entryPx),
    markPx: numOrNull(raw.markPx, raw.mark),
    unrealizedPnl: numOrNull(raw.unrealizedPnl, raw.pnl),
    margin: numOr0(raw.margin),
    leverage: numOrNull(raw.leverage),
    liqPrice: numOrNull(raw.liqPrice, raw.liqPx),
    notional: numOrNull(raw.notional),
    roe: numOrNull(raw.roe),
    maintMargin: numOrNull(raw.maintMargin),
    marginRatio: numOrNull(raw.marginRatio),
    /** The mark price is outdated. */
    markStale: !!raw.markStale,
  }
}

export type PerpOrder = ReturnType<typeof toOrder>
export const toOrder = (raw: RawRecord) => ({
  ...raw,
  id: textOf(raw.id ?? raw.orderId),
  symbol: raw.symbol as string,
  side: sideOf(raw.side),
  type: lower(raw.type) === 'market' ? ('market' as const) : ('limit' as const),
  qty: numOr0(raw.qty ?? raw.size),
  price: pickNum(raw.price),
  filled: pickNum(raw.filled, raw.filledQty),
  filledQty: pickNum(raw.filledQty),
  avgFillPx: pickNum(raw.avgFillPx),
  rejectReason: raw.rejectReason ?? null,
  status: raw.status,
  reduceOnly: !!(raw.reduceOnly ?? raw.reduce_only),
  /** In milliseconds, like `updatedAt`. */
  ts: pickNum(raw.ts, raw.createdAt),
  updatedAt: pickNum(raw.updatedAt),
})

/** A take-profit or stop-loss order. */
export type PerpTrigger = ReturnType<typeof toTrigger>
export function toTrigger(raw: RawRecord) {
  const side = raw.closeSide || raw.side
  return {
    ...raw,
    id: textOf(raw.id),
    symbol: raw.symbol as string,
    kind: lower(raw.kind) === 'sl' ? ('sl' as const) : ('tp' as const),
    triggerPx: numOr0(raw.triggerPx),
    /** The side of the order it will send. */
    side: side ? sideOf(side) : undefined,
    qty: pickNum(raw.qty),
    /** The open order whose position it will protect. Missing once the position exists. */
    orderId: textOf(raw.orderId) || undefined,
    reduceOnly: !!(raw.reduceOnly ?? true),
    status: raw.status,
  }
}

/** A TWAP order, which is split into slices over time. */
export type PerpTwap = ReturnType<typeof toTwap>
export function toTwap(raw: RawRecord) {
  const slices = numOr0(raw.slices)
  const intervalSec = numOr0(raw.intervalSec ?? raw.interval)
  return {
    ...raw,
    id: textOf(raw.id),
    symbol: raw.symbol as string,
    side: sideOf(raw.side),
    /** The total quantity. */
    qty: numOr0(raw.totalQty ?? raw.qty),
    done: numOr0(raw.doneQty ?? raw.done),
    slices,
    durationMin: pickNum(raw.durationMin) ?? Math.round((intervalSec * slices) / 60),
    intervalSec,
    reduceOnly: !!raw.reduceOnly,
    status: raw.status,
  }
}

/** A trade of the user. */
export type PerpFill = ReturnType<typeof toFill>
export const toFill = (raw: RawRecord, index: number) => ({
  ...raw,
  id: textOf(raw.id ?? `${textOf(raw.ts)}-${textOf(raw.symbol)}-${index}`),
  symbol: raw.symbol as string,
  side: sideOf(raw.side),
  qty: numOr0(raw.qty),
  price: numOr0(raw.price),
  fee: pickNum(raw.fee),
  realizedPnl: pickNum(raw.pnl, raw.realizedPnl),
  ts: numOr0(raw.ts),
  /** The exchange liquidated the position. */
  liq: !!raw.liq,
})

/** A fill as the stream pushes it. */
export const toStreamFill = (raw: RawRecord): PerpFill => ({
  ...toTrade(raw, 0),
  id: textOf(raw.id),
  realizedPnl: optionalNum(raw.pnl ?? raw.realizedPnl),
  liq: !!raw.liq,
})

/** The costs and limits of an order that isn't sent yet. */
export type PerpOrderPreview = ReturnType<typeof toPreview>
export function toPreview(answer: RawRecord | null, request: { symbol: string; leverage: number }) {
  const raw = answer ?? {}
  return {
    ...raw,
    symbol: (raw.symbol ?? request.symbol) as string,
    markPx: numOr0(raw.markPx),
    markStale: !!raw.markStale,
    qty: numOrNull(raw.qty),
    leverage: pickNum(raw.leverage) ?? request.leverage,
    maxLeverage: numOr0(raw.maxLeverage),
    /** Basis points. */
    takerFeeBps: pickNum(raw.takerFeeBps),
    notional: numOrNull(raw.notional),
    initMargin: numOrNull(raw.initMargin),
    estFee: numOrNull(raw.estFee),
    maxNotional: numOrNull(raw.maxNotional),
    maxQty: numOrNull(raw.maxQty),
    balance: numOr0(raw.balance),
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
