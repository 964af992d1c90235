/*
 * Checks when an address counts as known under a given name.
 */
import { expect, test } from 'vitest'
import { isTrustedAs, type TrustedAddress } from './trustedAddresses'

const trusted: TrustedAddress[] = [
  ['0xa', 'Mum'],
  ['0xb', ''],
  ['0xc', null], // an earlier version kept no names
]

// A stored name has to be equal, an empty one doesn't fit 'Mum', null fits any, and an address
// outside the list is never known.
test.each([
  ['0xa', 'Mum', true],
  ['0xa', 'Dad', false],
  ['0xb', 'Mum', false],
  ['0xc', 'Mum', true],
  ['0xd', 'Mum', false],
])('this phone knows %s as %s: %s', (address, name, isKnown) => {
  expect(isTrustedAs(trusted, address, name)).toBe(isKnown)
})
