import { expect, test } from 'vitest'
import { siweDomain } from './siteNames'

const ask = ' wants you to sign in with your Ethereum account:\n0x12'

test.each([
  [`App.Example.com${ask}`, 'app.example.com'],
  [`https://www.example.com:8443/login${ask}`, 'example.com:8443'],
  [`bank.example@evil.example${ask}`, 'evil.example'],
  [`example.com.${ask}`, 'example.com'],
  [`ex\u0430mple.com${ask}`, 'xn--exmple-4nf.com'], // With a Cyrillic "a".
  [`例え.jp${ask}`, 'xn--r8jz45g.jp'],
  [`Hello\nexample.com${ask}`, null],
  ['example.com wants your money', null],
])('the message %j signs in to the site %j', (message, site) => {
  expect(siweDomain(message)).toBe(site)
})
