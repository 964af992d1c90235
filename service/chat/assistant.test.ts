/*
 * Checks that a lone word matches in lower case, while lower-case words within a sentence name no
 * coin.
 */
import { expect, test } from 'vitest'
import { coinAskedFor } from './assistant'

test.each([
  [' btc', 'BTC'],
  ['what about $eth today?', 'ETH'],
  ['Is SOL near its high?', 'SOL'],
  ['is there a link near you', undefined],
])('the question "%s" is about %s', (question, symbol) => {
  expect(coinAskedFor(question)?.symbol).toBe(symbol)
})
