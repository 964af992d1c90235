/*
 * Checks that the site named in a sign-in message is reduced to one comparable host.
 */
import { expect, test } from 'vitest'
import { siweDomain } from './siteNames'

const statement = ' wants you to sign in with your Ethereum account:\n0x12'

// Text before "@" is dropped, so the real host remains. A port stays, and only the first line
// counts.
test.each([
  [`App.Example.com${statement}`, 'app.example.com'],
  [`https://www.example.com:8443/login${statement}`, 'example.com:8443'],
  [`bank.example@evil.example${statement}`, 'evil.example'],
  [`example.com.${statement}`, 'example.com'],
  [`ex\u0430mple.com${statement}`, 'xn--exmple-4nf.com'], // With a Cyrillic "a".
  [`例え.jp${statement}`, 'xn--r8jz45g.jp'],
  [`Hello\nexample.com${statement}`, null],
  ['example.com wants your money', null],
])('the message %j signs in to the site %j', (message, site) => {
  expect(siweDomain(message)).toBe(site)
})
