import { formatSignedPercent, isLoss, signedUsd } from '../../format/figures'
import { type NarrationSegment, narrateTrade } from './narration'

/** Separate, because the app and the service translate texts in different ways. */
type LookUp = (source: string) => string

/** The fields that posts, trade lists and rankings have in common. */
export type SharedTrade = {
  /** ID of the trade, not of the post. It selects the wording, so that a trade always reads the same. */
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
  /** Whether the trader hides the amount and the profit in dollars. */
  pnlMasked?: boolean
}

/** Returns only the fields that others may see. */
export function toSharedTrade(trade: SharedTrade, id = trade.id): SharedTrade {
  const { category, action, symbol, side, priceUsd, realizedPnlPct, pnlMasked } = trade
  const shared = { id, category, action, symbol, side, priceUsd, realizedPnlPct, pnlMasked }
  if (pnlMasked) return shared
  const { amount, usdValue, realizedPnlUsd } = trade
  return { ...shared, amount, usdValue, realizedPnlUsd }
}

/**
 * Describes a trade in a sentence. It contains profits in dollars. Losses and percentages are added at the
 * end.
 */
export function describeTrade(trade: SharedTrade, t: LookUp): NarrationSegment[] {
  const { usdValue: sizeUsd, realizedPnlUsd: pnlUsd, ...fields } = toSharedTrade(trade)
  const sentence = narrateTrade({ ...fields, sizeUsd, pnlUsd }, t)
  const result = resultOf(trade)
  if (!result || (pnlUsd && pnlUsd > 0)) return sentence
  return [...sentence, { text: ' · ' }, { text: result, kind: isLoss(result) ? 'down' : 'up' }]
}

/** Converts a signal, which names two of the fields differently. */
export const tradeOf = <Signal extends { sizeUsd?: number; pnlUsd?: number }>(signal: Signal) => ({
  ...signal,
  usdValue: signal.sizeUsd,
  realizedPnlUsd: signal.pnlUsd,
})

/** Returns the sentence as plain text. */
export const narrateText = (trade: SharedTrade, t: LookUp): string =>
  describeTrade(trade, t)
    .map(({ text }) => text)
    .join('')

/** Returns the profit or loss, as far as the trader shares it. */
export function resultOf(trade: SharedTrade): string | null {
  const { realizedPnlUsd, realizedPnlPct } = toSharedTrade(trade)
  if (!realizedPnlUsd) return realizedPnlPct ? formatSignedPercent(realizedPnlPct) : null
  const result = signedUsd(realizedPnlUsd)
  return result === '$0' ? null : result
}

type ActionText = {
  /** Source text of the label. */
  label: string
  /** Source text with the token's name, for notifications. */
  sentence: string
  /** Green for long positions and purchases, red for short positions and sales, grey for closed positions. */
  tone: 'greenInk' | 'redInk' | 'muted'
  /** The side that others can copy. Absent for closed positions. */
  side?: 'long' | 'short'
}

const long: ActionText = {
  label: '做多',
  sentence: '开多 {symbol}',
  tone: 'greenInk',
  side: 'long',
}
const short: ActionText = {
  label: '做空',
  sentence: '开空 {symbol}',
  tone: 'redInk',
  side: 'short',
}
const closedLong: ActionText = { label: '已平多', sentence: '平多 {symbol}', tone: 'muted' }
const closedShort: ActionText = { label: '已平空', sentence: '平空 {symbol}', tone: 'muted' }
const purchase: ActionText = { label: '买入', sentence: '买入 {symbol}', tone: 'greenInk' }
const sale: ActionText = { label: '卖出', sentence: '卖出 {symbol}', tone: 'redInk' }

/** Returns the label of a trade. */
export function tradeAction(trade: {
  kind?: string
  category?: string
  action?: string | null
  side?: string
}): ActionText {
  const { category = trade.kind, side } = trade
  const action = trade.action?.toLowerCase() ?? ''
  if (category === 'perp' && /long|short/.test(action)) {
    const isLong = action.includes('long')
    if (action.includes('close')) return isLong ? closedLong : closedShort
    return isLong ? long : short
  }
  return side === 'sell' || side === 'closed' ? sale : purchase
}
