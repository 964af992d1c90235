import { expect, test } from 'vitest'
import { dollars } from './dollars'
import { isGenuine } from './isGenuine'

const [usdt] = dollars.ETH ?? []
const other = `0x${'ab'.repeat(20)}`

test.each([
  ['USDT', usdt?.address, true],
  ['USD₮0', usdt?.address.toLowerCase(), true],
  ['USDC', usdt?.address, false],
  ['USDT', other, false],
  ['usdt', other, false],
  ['US\u200bDT', other, false], // with a letter that nobody sees
  ['USD\u0422', other, false], // a Cyrillic one
  ['\uff35SDT', other, false], // a wide one
  ['PEPE', other, true],
  ['ETH', undefined, true],
  ['ETH', other, false],
  ['ETH', `0x${'Ee'.repeat(20)}`, true],
  ['USDT', undefined, false],
])('%j at %s is what it is called: %s', (symbol, token, genuine) => {
  for (const chain of ['ETH', 'ethereum']) {
    expect(isGenuine({ chain, symbol, token })).toBe(genuine)
  }
})
