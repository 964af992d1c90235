/*
 * Checks the labels, sentences and results of describeTrade, above all what remains of a trade
 * whose amounts are private. Sentences go through the real English translations, so a changed
 * translation can fail these tests too.
 */
import { expect, test } from 'vitest'
import { translate } from '../../i18n/i18n'
import { narrateText, resultOf, toSharedTrade, tradeAction } from './describeTrade'

const inEnglish = (text: string) => translate('en', text)

/**
 * An id of 0 selects the first wording of each case, which keeps the expected sentences fixed.
 */
const eth = { id: 0, symbol: 'ETH', priceUsd: 2890 }

test.each([
  ['buy', 'close_short', '已平空', undefined, 'Closed ETH short at $2.89K'],
  ['sell', 'close_long', '已平多', undefined, 'Closed ETH long at $2.89K'],
  ['sell', 'open_short', '做空', 'short', 'Shorted ETH at $2.89K'],
  ['buy', 'open_long', '做多', 'long', 'Longed ETH at $2.89K'],
])(
  'a %s with the action %s has the label %s',
  (side, action, expectedLabel, expectedSide, sentence) => {
    // The side contradicts the position on purpose in the closing rows: buying closes a short, so
    // the action has to decide.
    const trade = { ...eth, category: 'perp', side, action }
    const label = tradeAction(trade)
    expect([label.label, label.side]).toEqual([expectedLabel, expectedSide])
    expect(narrateText(trade, inEnglish)).toBe(sentence)
  },
)

// A loss isn't part of the sentence itself but is appended after a dot. The percentage steps in
// only when there is no dollar amount.
test('losses are shown like profits, and as a percentage if the dollars are private', () => {
  const loss = { ...eth, side: 'sell', realizedPnlUsd: -40, realizedPnlPct: -12.34 }
  expect(narrateText(loss, inEnglish)).toBe('Sold ETH @ $2.89K · -$40')
  const trade = { ...eth, side: 'sell', realizedPnlPct: -12.34 }
  expect(narrateText(trade, inEnglish)).toBe('Sold ETH @ $2.89K · -12.34%')
})

test('a masked trade shows neither its amount nor its profit in dollars', () => {
  const figures = { amount: 1.7, usdValue: 5000, realizedPnlUsd: 250 }
  // Unmasked, the profit of 250 would select a sentence that names the gain. Masking removes it
  // first, so the plain sale wording is used.
  const masked = { ...eth, side: 'sell', ...figures, pnlMasked: true }
  expect(narrateText(masked, inEnglish)).toBe('Sold ETH @ $2.89K')
  expect(resultOf(masked)).toBeNull()
  // The key itself must be absent; a key holding undefined would fail here.
  expect(toSharedTrade(masked)).not.toHaveProperty('usdValue')
  expect(resultOf({ ...masked, realizedPnlPct: 5 })).toBe('+5.00%')
})
