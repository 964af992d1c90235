import { fmtQty, usd } from '../../format/figures'
import { cleanSym } from './tokenTexts'

export type TradeNarrationInput = {
  /** Selects the wording, so that a trade always reads the same. */
  id?: number
  symbol?: string | null
  /** "perp" for perpetual futures. */
  category?: string
  side?: string
  action?: string
  sizeUsd?: number | null
  priceUsd?: number | null
  amount?: number | null
  pnlUsd?: number | null
}

/** A part of the sentence. */
export type NarrationSegment = {
  text: string
  /** Style of a highlighted part. Absent for normal text. */
  kind?: 'hl' | 'up' | 'down'
  /** Set for the name of the token. */
  token?: boolean
  /** Symbol of the token, to find its logo. */
  sym?: string
}

/*
 * {Q} is the quantity with the token, {P} the price, {S} the size and {G} the gain in dollars. Text
 * in brackets is omitted if its value is unknown.
 */
const TEMPLATES = {
  firstBuy: ['首次买入 {Q}[,单价 {P}][,花了 {S}]', '新建仓 {Q}[ @ {P}][,合计 {S}]'],
  buy: [
    '刚上车 {Q}[,单价 {P}][,花了 {S}]',
    '买入 {Q}[ @ {P}][,合计 {S}]',
    '[以单价 {P} ]扫了 {Q}[,共 {S}]',
  ],
  sellInProfit: ['卖出 {Q}[ @ {P}][,套现 {S}],赚 {G}', '{Q} 获利离场[,单价 {P}],落袋 {G}'],
  clear: ['清仓 {Q}[ @ {P}][,套现 {S}]', '{Q} 全部卖出[,单价 {P}][,共 {S}]'],
  sell: ['卖出 {Q}[ @ {P}][,套现 {S}]', '[以单价 {P} ]卖出 {Q}[,共 {S}]'],
  closeLong: ['[在 {P} ]平掉 {Q} 多单', '多头平仓 {Q}[ @ {P}]'],
  closeShort: ['[在 {P} ]平掉 {Q} 空单', '空头平仓 {Q}[ @ {P}]'],
  closeLongInProfit: [
    '[在 {P} ]平掉 {Q} 多单,落袋 {G}',
    '多单 {Q} 获利了结[ @ {P}],赚 {G}',
    '{Q} 多头平仓[ @ {P}],盈利 {G}',
  ],
  closeShortInProfit: [
    '[在 {P} ]平掉 {Q} 空单,落袋 {G}',
    '空单 {Q} 获利了结[ @ {P}],赚 {G}',
    '{Q} 空头平仓[ @ {P}],盈利 {G}',
  ],
  openLong: [
    '[以单价 {P} ]做多 {Q}[,名义 {S}]',
    '[在 {P} ]建了 {Q} 多仓[,合计 {S}]',
    '开多 {Q}[ @ {P}][,仓位 {S}]',
  ],
  openShort: [
    '[以单价 {P} ]做空 {Q}[,名义 {S}]',
    '[在 {P} ]建了 {Q} 空仓[,合计 {S}]',
    '开空 {Q}[ @ {P}][,仓位 {S}]',
  ],
}

/** Describes a trade in a sentence. */
export function narrateTrade(
  input: TradeNarrationInput,
  t: (source: string) => string,
): NarrationSegment[] {
  const action = input.action?.toLowerCase() ?? ''
  const templates = TEMPLATES[caseOf(input, action)]
  const template = t(templates[pick(input.id, templates.length)] ?? '')

  const sym = cleanSym(input.symbol)
  const quantity = fmtQty(input.amount)
  const figures: Record<string, NarrationSegment[]> = {
    '{Q}': [
      ...(quantity ? [{ text: `${quantity} `, kind: 'hl' as const }] : []),
      { text: sym, kind: 'hl', token: true, sym },
    ],
    '{P}': isPositive(input.priceUsd) ? [{ text: usd(input.priceUsd), kind: 'hl' }] : [],
    '{S}': isPositive(input.sizeUsd) ? [{ text: usd(input.sizeUsd), kind: 'hl' }] : [],
    '{G}': [{ text: usd(input.pnlUsd), kind: 'up' }],
  }
  return template
    .replace(/\[(.*?)\]/g, (_, group: string) => {
      const placeholder = group.match(/\{\w\}/)?.[0] ?? ''
      return figures[placeholder]?.length ? group : ''
    })
    .split(/(\{\w\})/)
    .filter(Boolean)
    .flatMap((part) => figures[part] ?? [{ text: part }])
}

function caseOf(
  { category, side, pnlUsd }: TradeNarrationInput,
  action: string,
): keyof typeof TEMPLATES {
  const inProfit = isPositive(pnlUsd)
  if (category === 'perp' && /long|short/.test(action)) {
    const isLong = action.includes('long')
    if (!action.includes('close')) return isLong ? 'openLong' : 'openShort'
    if (inProfit) return isLong ? 'closeLongInProfit' : 'closeShortInProfit'
    return isLong ? 'closeLong' : 'closeShort'
  }
  if (side !== 'sell') return action === 'first_buy' ? 'firstBuy' : 'buy'
  if (inProfit) return 'sellInProfit'
  return action === 'clear' ? 'clear' : 'sell'
}

function pick(id: number | undefined, count: number): number {
  const number = Number(id)
  return Number.isFinite(number) ? ((number % count) + count) % count : 0
}

const isPositive = (value?: number | null) => Number.isFinite(Number(value)) && Number(value) > 0
