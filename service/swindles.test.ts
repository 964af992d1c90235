import { expect, test } from 'vitest'
import { looksLikeSwindle } from './swindles'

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
