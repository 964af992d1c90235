/*
 * Checks how a typed link becomes a named entry, including a missing scheme, capitals in the
 * scheme and an empty text.
 */
import { expect, test } from 'vitest'
import { dappEntry } from './groupTexts'

test.each([
  ['www.swap.test/pool', { name: 'swap.test', url: 'https://www.swap.test/pool' }],
  ['HTTP://swap.test', { name: 'swap.test', url: 'HTTP://swap.test' }],
  // Only web pages can be opened.
  ['javascript:alert(1)', { name: '', url: 'https://javascript:alert(1)' }],
  ['', null],
])('the link %j becomes %j', (text, entry) => {
  expect(dappEntry(text)).toEqual(entry)
})
