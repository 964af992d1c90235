/*
 * Checks that incomplete entries from the service become searchable, and how typed text is told
 * from search terms, completed and turned into hosts and icon addresses. Only the first test
 * replaces the service's call, as the other functions work on text alone.
 */
import { expect, test, vi } from 'vitest'
import { Dapps, type ListedDapp } from '../api/account'
import { asWebAddress, dappHost, faviconSources, fetchDapps, isWebAddress } from './catalogue'
import { matches } from './discover/sections'

test('searching the DApps also works if the service sends no description', async () => {
  const dapp: ListedDapp = { id: '1', name: 'Alpha', url: 'https://a.test', category: '交易' }
  const list = [{ ...dapp, slogan: null, sloganEn: null }]
  vi.spyOn(Dapps, 'list').mockResolvedValue({ list })
  const dapps = (await fetchDapps()) ?? []
  const search = (typed: string) => matches(dapps, typed, (text) => text)
  // "dex" is found in the category, because `fetchDapps` turns "交易" into "DEX".
  expect(search('dex')).toHaveLength(1)
  expect(search('lending')).toEqual([])
})

// The IP address only counts because of its scheme. Without one, a dot and at least two letters
// must come before a slash or the end. An existing scheme keeps its case.
test.each([
  ['uniswap.org', 'https://uniswap.org'],
  [' app.uniswap.org/swap?a=1 ', 'https://app.uniswap.org/swap?a=1'],
  ['HTTPS://Uniswap.org', 'HTTPS://Uniswap.org'],
  ['http://127.0.0.1:8080/x', 'http://127.0.0.1:8080/x'],
])('%j opens %j', (typed, address) => {
  expect(isWebAddress(typed)).toBe(true)
  expect(asWebAddress(typed)).toBe(address)
})

// In turn, these fail for digits after the dot, no dot, spaces, a query directly after the host,
// and no text.
test.each(['1.2', 'usdc', 'what is uniswap.org', 'uniswap.org?a=1', ''])(
  '%j is a search term',
  (typed) => expect(isWebAddress(typed)).toBe(false),
)

test('hosts omit "www.", and the icon of the site itself is the last fallback', () => {
  expect(dappHost('https://www.curve.finance:444/x')).toBe('curve.finance:444')
  expect(dappHost('not a URL')).toBe('not a URL')
  expect(faviconSources('https://www.curve.finance/x').at(-1)).toBe(
    'https://www.curve.finance/favicon.ico',
  )
  // Without a valid address there is no origin for the site's own icon, which leaves the service's
  // icon and the two public ones.
  expect(faviconSources('not a URL')).toHaveLength(3)
})
