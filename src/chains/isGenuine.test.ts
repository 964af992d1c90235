import { expect, test } from 'vitest'
import { isGenuine } from './isGenuine'
import { stablecoins, USDT_BSC } from './stablecoins'

const [usdt] = stablecoins.ETH ?? []
const WRAPPED = '0xC02aaA39b223FE8D0A0e5C4F27eAD9083C756Cc2'
const other = `0x${'ab'.repeat(20)}`

test.each([
  ['USDT', usdt?.address, true],
  ['USD₮0', usdt?.address.toLowerCase(), true],
  ['USDC', usdt?.address, false],
  ['USDT', other, false],
  ['usdt', other, false],
  ['US\u200bDT', other, false], // with an invisible character
  ['USDT\u3164', other, false], // with a blank that counts as a letter
  ['USDT.', other, false],
  ['USD\u0422', other, false], // with a Cyrillic letter
  ['\ua4f4\ua4e2\ua4d3\ua4d4', other, false], // in Lisu letters
  ['\u5e01\u5b89', other, true],
  ['\uff35SDT', other, false], // with a full-width letter
  ['PEPE', other, true],
  ['ETH', undefined, true],
  ['ETH', other, false],
  ['ETH', `0x${'Ee'.repeat(20)}`, true],
  ['PEPE', `0x${'Ee'.repeat(20)}`, false], // the chain's coin under the name of a cheap token
  ['PEPE', WRAPPED, false],
  ['WETH', WRAPPED, true],
  ['USDT', undefined, false],
])('%j at %s is genuine: %s', (symbol, token, genuine) => {
  for (const chain of ['ETH', 'ethereum']) {
    expect(isGenuine({ chain, symbol, token })).toBe(genuine)
  }
})

test('USDT on BNB Chain may be called BSCUSD, as on price sites', () => {
  const called = { chain: 'BSC', symbol: 'BSC-USD' }
  expect(isGenuine({ ...called, token: USDT_BSC })).toBe(true)
  expect(isGenuine({ ...called, chain: 'ETH', token: usdt?.address })).toBe(false)
})
