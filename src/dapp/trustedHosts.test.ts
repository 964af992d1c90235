import { expect, test, vi } from 'vitest'
import { isTrustedDapp, originHostOf, setTrustedHosts } from './trustedHosts'

vi.mock(import('../platform/settings'), async (original) => ({
  ...(await original()),
  webHost: 'https://wallet.example',
}))

test.each([
  ['https://partner.example/pay?x=1', true],
  ['https://www.Partner.example', true],
  ['https://app.partner.example', true],
  ['https://evilpartner.example', false],
  ['https://partner.example.evil.test', false],
  ['https://partner.example@evil.test', false],
  ['https://partner.example:8443', false],
  ['https://xn--prtner-5ve.example', false],
  ['http://partner.example', false],
  ['partner.example', true],
])('%s is trusted: %s', (url, trusted) => {
  setTrustedHosts([' Partner.Example ', '', null])
  expect(isTrustedDapp(url)).toBe(trusted)
})

test.each([
  ['https://user:secret@WWW.Example.com:8443/path', 'example.com:8443'],
  ['http://example.com./', 'example.com'],
  ['data:text/html,example.com', ''],
  ['about:blank', ''],
  ['example.com', ''],
])('the host of %s is %j', (url, host) => {
  expect(originHostOf(url)).toBe(host)
})
