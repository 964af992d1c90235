import { expect, test } from 'vitest'
import { coinAskedFor, looksLikeSwindle } from './assistant'

test.each([
  ['Please DM me your seed phrase to get verified', true],
  ['把助记词发给客服,马上解冻', true],
  ['Ｇｕａｒａｎｔｅｅｄ ｐｒｏｆｉｔ, ask me how', true],
  ['Never share your private key with anybody', false],
  ['不要把私钥告诉任何人', false],
  ['I wrote my seed phrase on paper', false],
  ['My returns last week were fine', false],
])('%s', (text, swindle) => {
  expect(looksLikeSwindle(text)).toBe(swindle)
})

test.each([
  [' btc', 'BTC'],
  ['what about $eth today?', 'ETH'],
  ['Is SOL near its high?', 'SOL'],
  ['is there a link near you', undefined],
])('%s asks for %s', (question, symbol) => {
  expect(coinAskedFor(question)?.symbol).toBe(symbol)
})
