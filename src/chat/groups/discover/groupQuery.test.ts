/*
 * Covers trimming, a code inside other text, the cut after sixteen characters, and a link whose
 * code has under four characters and is therefore searched as it stands.
 */
import { expect, test } from 'vitest'
import { groupQuery } from './groupQuery'

test.each([
  ['  night traders ', 'night traders'],
  ['Join us: https://zelvian.test/g/AB12cd?from=x', 'AB12cd'],
  ['https://zelvian.test/g/ABCDEFGHIJKLMNOPQRST', 'ABCDEFGHIJKLMNOP'],
  ['https://zelvian.test/g/abc', 'https://zelvian.test/g/abc'], // too short for a code
  [' ', ''],
])('%j searches for %j', (text, query) => {
  expect(groupQuery(text)).toBe(query)
})
