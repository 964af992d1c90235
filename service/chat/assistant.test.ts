import { expect, test } from 'vitest'
import { coinAskedFor } from './assistant'

test.each([
  [' btc', 'BTC'],
  ['what about $eth today?', 'ETH'],
  ['Is SOL near its high?', 'SOL'],
  ['is there a link near you', undefined],
])('%s asks for %s', (question, symbol) => {
  expect(coinAskedFor(question)?.symbol).toBe(symbol)
})
