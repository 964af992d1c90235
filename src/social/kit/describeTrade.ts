import { formatSignedPercent, isLoss, signedUsd } from '../../format/figures'
import { type NarrationSegment, narrateTrade } from './narration'

/** The app and the service look up texts in different ways. */
type LookUp = (source: string) => string

/** A trade as posts, lists of trades and rankings carry it. */
export type SharedTrade = {
  /** The trade's own, not that of a post about it: one trade always reads the same. */
  id?: number
  category?: string
  action?: string
  symbol?: string
  side?: string
  amount?: number
  priceUsd?: number
  usdValue?: number
  realizedPnlUsd?: number
  realizedPnlPct?: number
  /** The trader tells neither size nor dollars, whatever the record holds. */
  pnlMasked?: boolean
}

/** Just what others get to read of a trade, from a record with more. */
export function toSharedTrade(trade: SharedTrade, id = trade.id): SharedTrade {
  const { category, action, symbol, side, priceUsd, realizedPnlPct, pnlMasked } = trade
  const told = { id, category, action, symbol, side, priceUsd, realizedPnlPct, pnlMasked }
  if (pnlMasked) return told
  const { amount, usdValue, realizedPnlUsd } = trade
  return { ...told, amount, usdValue, realizedPnlUsd }
}

/**
 * Tells a trade as a sentence. That names gains in dollars; a loss follows it, and so does the
 * percentage where the dollars are private.
 */
export function describeTrade(trade: SharedTrade, t: LookUp): NarrationSegment[] {
  const { usdValue: sizeUsd, realizedPnlUsd: pnlUsd, ...facts } = toSharedTrade(trade)
  const sentence = narrateTrade({ ...facts, sizeUsd, pnlUsd }, t)
  const result = resultOf(trade)
  if (!result || (pnlUsd && pnlUsd > 0)) return sentence
  return [...sentence, { text: ' · ' }, { text: result, kind: isLoss(result) ? 'down' : 'up' }]
}

/** A signal of smart money as such a trade: there, two of the figures have other names. */
export const tradeOf = <Signal extends { sizeUsd?: number; pnlUsd?: number }>(signal: Signal) => ({
  ...signal,
  usdValue: signal.sizeUsd,
  realizedPnlUsd: signal.pnlUsd,
})

/** The same sentence as plain text. */
export const narrateText = (trade: SharedTrade, t: LookUp): string =>
  describeTrade(trade, t)
    .map(({ text }) => text)
    .join('')

/** What the trade earned, as its trader lets others see it. */
export function resultOf(trade: SharedTrade): string | null {
  const { realizedPnlUsd, realizedPnlPct } = toSharedTrade(trade)
  if (!realizedPnlUsd) return realizedPnlPct ? formatSignedPercent(realizedPnlPct) : null
  const result = signedUsd(realizedPnlUsd)
  return result === '$0' ? null : result
}

type Deed = {
  /** Source text for a label. */
  word: string
  /** The same with its token, as notices tell it. */
  sentence: string
  /** A bet on a rise, a bet on a fall or a sale, or the end of a bet. */
  tone: 'greenInk' | 'redInk' | 'muted'
  /** The side on which somebody else can follow; none once the position is closed. */
  side?: 'long' | 'short'
}

const long: Deed = { word: '做多', sentence: '开多 {symbol}', tone: 'greenInk', side: 'long' }
const short: Deed = { word: '做空', sentence: '开空 {symbol}', tone: 'redInk', side: 'short' }
const closedLong: Deed = { word: '已平多', sentence: '平多 {symbol}', tone: 'muted' }
const closedShort: Deed = { word: '已平空', sentence: '平空 {symbol}', tone: 'muted' }
const purchase: Deed = { word: '买入', sentence: '买入 {symbol}', tone: 'greenInk' }
const sale: Deed = { word: '卖出', sentence: '卖出 {symbol}', tone: 'redInk' }

/** What the trader did, in a word. */
export function tradeAction(trade: {
  kind?: string
  category?: string
  action?: string | null
  side?: string
}): Deed {
  const { category = trade.kind, side } = trade
  const action = trade.action?.toLowerCase() ?? ''
  if (category === 'perp' && /long|short/.test(action)) {
    const isLong = action.includes('long')
    if (action.includes('close')) return isLong ? closedLong : closedShort
    return isLong ? long : short
  }
  return side === 'sell' || side === 'closed' ? sale : purchase
}
