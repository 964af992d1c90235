/*
 * Checks which token keys lead to a badge lookup, and that those keys come out in lower case.
 */
import { expect, test } from 'vitest'
import { contractKeyOf } from './useTokenBadge'

/**
 * `AbC` and 37 zeros make the 40 hex digits of an address.
 */
const evm = `0xAbC${'0'.repeat(37)}`
const solana = 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v'

test.each([
  [`BSC:${evm}`, `bsc:${evm.toLowerCase()}`],
  [`solana:${solana}`, `solana:${solana.toLowerCase()}`],
  ['perp:BTC', null],
  [`bsc:${evm}0`, `bsc:${evm}0`.toLowerCase()], // long enough for an address
  ['bsc:0xabc', null],
  [`:${evm}`, null],
  ['bsc:', null],
  [undefined, null],
])('%s is looked up as %s', (tokenKey, key) => {
  expect(contractKeyOf(tokenKey)).toBe(key)
})
