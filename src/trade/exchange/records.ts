/**
 * What the exchange answers, read into one shape each: it names the same figure differently from
 * answer to answer. A record that starts with `Sent` keeps all other fields as they came.
 */
export type Sent = Record<string, unknown>

export type PerpSide = 'buy' | 'sell'

/** One entry that is none, or names no market, takes nothing of the others away. */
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

/** The first that is there and reads as a finite number. */
export function pickNum(...values: unknown[]): number | undefined {
  const found = values.find((value) => value != null && Number.isFinite(Number(value)))
  return found === undefined ? undefined : Number(found)
}

export const numOr0 = (value: unknown): number => {
  const number = Number(value)
  return Number.isFinite(number) ? number : 0
}

const numIfSent = (value: unknown) => (value == null ? undefined : Number(value))
const textOf = (value: unknown) => (value == null ? '' : String(value))
const lower = (value: unknown) => textOf(value).toLowerCase()
const sideOf = (value: unknown): PerpSide => (lower(value) === 'sell' ? 'sell' : 'buy')

export type OsdexConfig = Sent & {
  chainId: number
  /** The contract that takes deposits. */
  vault?: string
  usdc?: string
  usdcDecimals: number
  /** In USDC, for each withdrawal. */
  withdrawFee: number
}

export function toConfig(sent: Sent): OsdexConfig {
  const chain = sent.chain as Sent | null | undefined
  const asset = sent.depositAsset as Sent | null | undefined
  return {
    ...sent,
    chainId: (sent.chainId ?? chain?.id ?? 42161) as number,
    vault: (sent.vault || sent.vaultAddress) as string | undefined,
    usdc: (sent.usdc || sent.usdcAddress || asset?.address) as string | undefined,
    usdcDecimals: (sent.usdcDecimals ?? asset?.decimals ?? 6) as number,
    withdrawFee: (sent.withdrawFee ?? sent.withdrawFeeBps ?? 0) as number,
  }
}

export type PerpSymbol = {
  symbol: string
  /** "crypto", "stock" or "commodity". */
  category: string
  maxLeverage: number
}

/** Null for what names no market. */
export function toSymbol(entry: unknown): PerpSymbol | null {
  const sent = Object(entry) as Sent
  if (typeof sent.symbol !== 'string' || !sent.symbol) return null
  const { symbol } = sent
  return { symbol, category: textOf(sent.category), maxLeverage: numOr0(sent.maxLeverage) }
}

export type PerpTicker = Sent & {
  symbol: string
  last?: number
  markPx?: number
  /** Percent. */
  change24hPct: number
  high24h?: number
  low24h?: number
  vol24h?: number
  /** Rate per funding period. */
  funding?: number
  /** US dollars. */
  openInterest?: number
}

export const toTicker = (sent: Sent, symbol?: string): PerpTicker => ({
  ...sent,
  symbol: (sent.symbol ?? symbol) as string,
  last: numIfSent(sent.last),
  markPx: numIfSent(sent.markPx ?? sent.px),
  change24hPct: Number(sent.change24hPct ?? sent.change24h ?? 0),
  high24h: numIfSent(sent.high24h),
  low24h: numIfSent(sent.low24h),
  vol24h: numIfSent(sent.vol24h),
  funding: numIfSent(sent.funding ?? sent.fundingRate),
  openInterest: numIfSent(sent.openInterest ?? sent.oiUsd),
})

export type PerpMark = { symbol: string; markPx: number; indexPx?: number; funding?: number }

export const toMark = (sent: Sent): PerpMark => ({
  symbol: sent.symbol as string,
  markPx: Number(sent.markPx ?? sent.px ?? sent.mark ?? 0),
  indexPx: numIfSent(sent.indexPx),
  funding: numIfSent(sent.funding),
})

export type PerpLevel = { px: number; sz: number }
export type PerpDepth = { symbol: string; bids: PerpLevel[]; asks: PerpLevel[] }

const toLevel = (level: unknown): PerpLevel => {
  const [px, sz] = Array.isArray(level) ? level : [Object(level).px, Object(level).sz]
  return { px: Number(px ?? 0), sz: Number(sz ?? 0) }
}

export const toDepth = (sent: Sent, symbol: string): PerpDepth => ({
  symbol: (sent.symbol ?? symbol) as string,
  bids: ((sent.bids as unknown[] | undefined) ?? []).map(toLevel),
  asks: ((sent.asks as unknown[] | undefined) ?? []).map(toLevel),
})

export type PerpFunding = {
  symbol: string
  fundingRate: number
  /** Until the next payment, as the answer came. */
  leftMs?: number
}

export function toFunding(sent: Sent): PerpFunding {
  const next = pickNum(sent.nextFundingTime)
  return {
    symbol: sent.symbol as string,
    fundingRate: numOr0(sent.fundingRate),
    leftMs: next && next - Date.now(),
  }
}

/** A trade of anybody. */
export type PerpTrade = {
  id: string
  symbol: string
  side: PerpSide
  qty: number
  price: number
  fee?: number
  ts: number
}

export const toTrade = (sent: Sent, index: number, symbol: string): PerpTrade => ({
  id: textOf(sent.id ?? `${textOf(sent.ts)}-${index}`),
  symbol: (sent.symbol ?? symbol) as string,
  side: sent.side === 'sell' ? 'sell' : 'buy',
  qty: Number(sent.qty ?? 0),
  price: Number(sent.price ?? sent.px ?? 0),
  fee: numIfSent(sent.fee),
  ts: Number(sent.ts ?? Date.now()),
})

export type PerpAccount = Sent & {
  equity: number
  /** Margin that can open positions. */
  available: number
  openableMargin: number
  maintMargin?: number
  /** A fraction. */
  marginRatio?: number
  withdrawable: number
  /** Trial funds: they can margin trades but not be withdrawn. */
  bonusBalance?: unknown
}

export function toAccount(answer: Sent | null): PerpAccount {
  const sent = answer ?? {}
  const balance = numOr0(sent.balance)
  const available = pickNum(sent.openableMargin) ?? balance
  return {
    ...sent,
    equity: pickNum(sent.equity) ?? balance + numOr0(sent.unrealizedPnl),
    available,
    openableMargin: available,
    maintMargin: pickNum(sent.maintMargin),
    marginRatio: pickNum(sent.marginRatio),
    withdrawable: pickNum(sent.withdrawable) ?? Math.max(0, balance - numOr0(sent.bonusBalance)),
  }
}

export type PerpPosition = Sent & {
  symbol: string
  side: 'long' | 'short'
  qty: number
  entryPx: number
  markPx: number | null
  unrealizedPnl: number | null
  margin: number
  leverage: number | null
  liqPrice: number | null
  notional: number | null
  roe: number | null
  maintMargin: number | null
  marginRatio: number | null
  /** The mark price is old. */
  markStale: boolean
}

export function toPosition(sent: Sent): PerpPosition {
  const qty = numOr0(sent.qty ?? sent.size)
  const isShort = sent.side ? lower(sent.side) === 'short' : qty < 0
  return {
    ...sent,
    symbol: sent.symbol as string,
    side: isShort ? 'short' : 'long',
    qty: Math.abs(qty),
    entryPx: numOr0(sent.entryPx),
    markPx: pickNum(sent.markPx, sent.mark) ?? null,
    unrealizedPnl: pickNum(sent.unrealizedPnl, sent.pnl) ?? null,
    margin: numOr0(sent.margin),
    leverage: pickNum(sent.leverage) ?? null,
    liqPrice: pickNum(sent.liqPrice, sent.liqPx) ?? null,
    notional: pickNum(sent.notional) ?? null,
    roe: pickNum(sent.roe) ?? null,
    maintMargin: pickNum(sent.maintMargin) ?? null,
    marginRatio: pickNum(sent.marginRatio) ?? null,
    markStale: !!sent.markStale,
  }
}

export type PerpOrder = Sent & {
  id: string
  symbol: string
  side: PerpSide
  type: 'market' | 'limit'
  qty: number
  price?: number
  filled?: number
  filledQty?: number
  avgFillPx?: number
  rejectReason: string | null
  status?: string
  reduceOnly: boolean
  /** Milliseconds, as `updatedAt`. */
  ts?: number
  updatedAt?: number
}

export const toOrder = (sent: Sent): PerpOrder => ({
  ...sent,
  id: textOf(sent.id ?? sent.orderId),
  symbol: sent.symbol as string,
  side: sideOf(sent.side),
  type: lower(sent.type) === 'market' ? 'market' : 'limit',
  qty: numOr0(sent.qty ?? sent.size),
  price: pickNum(sent.price),
  filled: pickNum(sent.filled, sent.filledQty),
  filledQty: pickNum(sent.filledQty),
  avgFillPx: pickNum(sent.avgFillPx),
  rejectReason: (sent.rejectReason as string | undefined) ?? null,
  status: sent.status as string | undefined,
  reduceOnly: !!(sent.reduceOnly ?? sent.reduce_only),
  ts: pickNum(sent.ts, sent.createdAt),
  updatedAt: pickNum(sent.updatedAt),
})

/** A take-profit or stop-loss order. */
export type PerpTrigger = Sent & {
  id: string
  symbol: string
  kind: 'tp' | 'sl'
  triggerPx: number
  /** The side of the order it will send. */
  side?: PerpSide
  qty?: number
  /** The open order whose position it will guard; none once there is a position. */
  orderId?: string
  reduceOnly: boolean
  status?: string
}

export function toTrigger(sent: Sent): PerpTrigger {
  const side = sent.closeSide || sent.side
  return {
    ...sent,
    id: textOf(sent.id),
    symbol: sent.symbol as string,
    kind: lower(sent.kind) === 'sl' ? 'sl' : 'tp',
    triggerPx: numOr0(sent.triggerPx),
    side: side ? sideOf(side) : undefined,
    qty: pickNum(sent.qty),
    orderId: textOf(sent.orderId) || undefined,
    reduceOnly: !!(sent.reduceOnly ?? true),
    status: sent.status as string | undefined,
  }
}

/** An order in slices over time. */
export type PerpTwap = Sent & {
  id: string
  symbol: string
  side: PerpSide
  /** The whole. */
  qty: number
  done: number
  slices: number
  durationMin: number
  intervalSec: number
  reduceOnly: boolean
  status?: string
}

export function toTwap(sent: Sent): PerpTwap {
  const slices = numOr0(sent.slices)
  const intervalSec = numOr0(sent.intervalSec ?? sent.interval)
  const counted = intervalSec > 0 && slices > 0 ? Math.round((intervalSec * slices) / 60) : 0
  return {
    ...sent,
    id: textOf(sent.id),
    symbol: sent.symbol as string,
    side: sideOf(sent.side),
    qty: numOr0(sent.totalQty ?? sent.qty),
    done: numOr0(sent.doneQty ?? sent.done),
    slices,
    durationMin: pickNum(sent.durationMin) ?? counted,
    intervalSec,
    reduceOnly: !!sent.reduceOnly,
    status: sent.status as string | undefined,
  }
}

/** A trade of the user. */
export type PerpFill = {
  id: string
  symbol: string
  side: PerpSide
  qty: number
  price: number
  fee?: number
  realizedPnl?: number
  /** Milliseconds. */
  ts: number
  /** The exchange closed the position by force. */
  liq: boolean
}

export const toFill = (sent: Sent, index: number): Sent & PerpFill => ({
  ...sent,
  id: textOf(sent.id ?? `${textOf(sent.ts)}-${textOf(sent.symbol)}-${index}`),
  symbol: sent.symbol as string,
  side: sideOf(sent.side),
  qty: numOr0(sent.qty),
  price: numOr0(sent.price),
  fee: pickNum(sent.fee),
  realizedPnl: pickNum(sent.pnl, sent.realizedPnl),
  ts: numOr0(sent.ts),
  liq: !!sent.liq,
})

/** A fill as the stream pushes it. */
export const toStreamFill = (sent: Sent): PerpFill => ({
  id: textOf(sent.id),
  symbol: sent.symbol as string,
  side: sent.side === 'sell' ? 'sell' : 'buy',
  qty: Number(sent.qty ?? 0),
  price: Number(sent.price ?? sent.px ?? 0),
  fee: numIfSent(sent.fee),
  realizedPnl: numIfSent(sent.pnl ?? sent.realizedPnl),
  ts: Number(sent.ts ?? Date.now()),
  liq: !!sent.liq,
})

/** What a prospective order would mean. */
export type PerpOrderPreview = Sent & {
  symbol: string
  markPx: number
  markStale: boolean
  qty: number | null
  leverage: number
  maxLeverage: number
  /** Basis points. */
  takerFeeBps?: number
  notional: number | null
  initMargin: number | null
  estFee: number | null
  maxNotional: number | null
  maxQty: number | null
  balance: number
}

export function toPreview(
  answer: Sent | null,
  asked: { symbol: string; leverage: number },
): PerpOrderPreview {
  const sent = answer ?? {}
  return {
    ...sent,
    symbol: (sent.symbol ?? asked.symbol) as string,
    markPx: numOr0(sent.markPx),
    markStale: !!sent.markStale,
    qty: pickNum(sent.qty) ?? null,
    leverage: pickNum(sent.leverage) ?? asked.leverage,
    maxLeverage: pickNum(sent.maxLeverage) ?? 0,
    takerFeeBps: pickNum(sent.takerFeeBps),
    notional: pickNum(sent.notional) ?? null,
    initMargin: pickNum(sent.initMargin) ?? null,
    estFee: pickNum(sent.estFee) ?? null,
    maxNotional: pickNum(sent.maxNotional) ?? null,
    maxQty: pickNum(sent.maxQty) ?? null,
    balance: numOr0(sent.balance),
  }
}

/** A campaign of the exchange. */
export type PerpPromo = {
  /** What claims it. */
  key: string
  title: string
  /** Trial funds in USDC. */
  amount: number
  /** USDC. */
  matchCap: number
  /** How many times the amount must be traded. */
  wageringX: number
  ttlDays: number
  /** Granted as trial funds. */
  asBonus: boolean
  claimOpen: boolean
  /** Grants left. */
  remaining?: number
}
