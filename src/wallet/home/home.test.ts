/*
 * Tests the daily change, the symbol lookup and the banner targets with plain values, without
 * rendering anything.
 */
import { expect, test } from 'vitest'
import { bannerTarget } from './bannerLink'
import { coinIdOf, dayChange } from './holdings'

// A loss of 100 % makes yesterday's value 0 / 0, and a missing percentage leaves nothing to
// compute. Both must give 0 instead of NaN.
test.each([
  [-5, 237.5, -12.5, -5],
  [-100, 0, 0, 0],
  [undefined, 100, 0, 0],
])('the daily change of a coin with %s %% and a value of %s', (moved, worth, change, percent) => {
  const result = dayChange(
    [{ symbol: 'ETH', totalUsd: worth }],
    { ethereum: { usd: 1, usd_24h_change: moved } },
    worth,
  )
  expect(result.change).toBeCloseTo(change)
  expect(result.percent).toBeCloseTo(percent)
})

// `usdt` also covers the second try in uppercase.
test('token names cannot match built-in object properties', () => {
  expect(['usdt', 'constructor', '__proto__'].map(coinIdOf)).toEqual([
    'tether',
    undefined,
    undefined,
  ])
})

test.each([
  ['dapp', ' https://swap.test/a ', { kind: 'dapp', url: 'https://swap.test/a' }],
  ['dapp', 'javascript:alert(1)', null],
  ['external', 'file:///etc/passwd', null],
  ['internal', 'Tabs/assets', { kind: 'route', route: 'Tabs', params: { screen: 'assets' } }],
  ['internal', 'GasPack', { kind: 'route', route: 'GasPack' }],
  ['internal', '{"screen":"Receive","params":{"chain":"ETH"}}', { params: { chain: 'ETH' } }],
  ['internal', '{"screen":"Receive","params":"ETH"}', null],
  ['internal', '{oops', null],
  ['none', 'GasPack', null],
])('a banner of kind %s with %j leads to %j', (linkType, linkValue, target) => {
  const found = bannerTarget({ id: 1, imageUrl: '', linkType, linkValue })
  // Only the listed properties are compared, so the `Receive` row passes without naming its kind
  // or route.
  if (target) expect(found).toMatchObject(target)
  else expect(found).toBeNull()
})
