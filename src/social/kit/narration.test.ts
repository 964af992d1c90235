/*
 * Checks which wording narrateTrade selects for a trade and how it fills in the figures, and then
 * which parts of the sentence it marks for highlighting.
 */
import { expect, test } from 'vitest'
import { translate } from '../../i18n/i18n'
import { narrateTrade, type TradeNarrationInput } from './narration'

/**
 * The part of the symbol before the colon must not reach the sentence. There is no amount, so the
 * token stands without a quantity.
 */
const btcLong = { category: 'perp', symbol: 'perp:BTC', priceUsd: 65_000 }

// The id modulo the number of wordings selects one: 7 and 10 both give 1 of three, the second
// purchase wording, and -1 wraps round to 2, the third. Without an id the first is used. A price
// of 0 or a size of -1 counts as unknown and drops its bracketed group. The last row shows that a
// perpetual trade whose action names no direction is worded by its side.
test.each<[string, TradeNarrationInput, string, string]>([
  [
    'a purchase of unknown quantity',
    { id: 7, symbol: 'PEPE', side: 'buy', sizeUsd: 1500 },
    '买入 PEPE,合计 $1.5K',
    'Grabbed PEPE ($1.5K)',
  ],
  [
    'a purchase with every figure',
    { id: 10, amount: 1_500_000, symbol: 'BONK', priceUsd: 0.00002, sizeUsd: 30 },
    '买入 1.5M BONK @ $0.00002,合计 $30',
    'Grabbed 1.5M BONK at $0.00002 ($30)',
  ],
  [
    'the first purchase',
    { symbol: 'PEPE', action: 'first_buy', priceUsd: 0, sizeUsd: -1 },
    '首次买入 PEPE',
    'First buy of PEPE',
  ],
  [
    'a sale of everything, in profit',
    { id: 1, symbol: 'PEPE', side: 'sell', action: 'clear', pnlUsd: 100 },
    'PEPE 获利离场,落袋 $100',
    'Exited PEPE in profit, +$100',
  ],
  [
    'a sale of everything, at a loss',
    { symbol: 'PEPE', side: 'sell', action: 'clear', pnlUsd: -100, sizeUsd: 50 },
    '清仓 PEPE,套现 $50',
    'Cleared out of PEPE for $50',
  ],
  [
    'a long position closed in profit',
    { ...btcLong, id: 4, action: 'Close_Long', pnlUsd: 250 },
    '多单 BTC 获利了结 @ $65K,赚 $250',
    'Took profit on the BTC long @ $65K: $250',
  ],
  [
    'a short position opened, picked by a negative id',
    { ...btcLong, id: -1, action: 'open_short', sizeUsd: 900 },
    '开空 BTC @ $65K,仓位 $900',
    'Went short on BTC at $65K ($900)',
  ],
  [
    'a perpetual trade that says neither long nor short',
    { ...btcLong, side: 'sell', action: 'reduce' },
    '卖出 BTC @ $65K',
    'Sold BTC @ $65K',
  ],
])('%s', (_, trade, chinese, english) => {
  const texts = (['zh', 'zht'] as const).map((lang) =>
    narrateTrade(trade, (text) => translate(lang, text))
      .map(({ text }) => text)
      .join(''),
  )
  expect(texts).toEqual([chinese, english])
})

test('numbers and the token are highlighted', () => {
  // Has a profit but no price or size, so both optional groups vanish and the gain remains.
  const trade = { id: 0, symbol: 'SOL:WIF', side: 'sell', amount: 12, pnlUsd: 8 }
  // Plain text has no kind and is filtered out. The quantity keeps its trailing space, as it is a
  // segment separate from the token.
  expect(narrateTrade(trade, (text) => translate('en', text)).filter(({ kind }) => kind)).toEqual([
    { text: '12 ', kind: 'hl' },
    { text: 'WIF', kind: 'hl', token: true, sym: 'WIF' },
    { text: '$8', kind: 'up' },
  ])
})
