/*
 * Checks that outer spaces and a single "@" are dropped, while a 0x prefix, a lone character or an
 * inner space gives null.
 */
import { expect, test } from 'vitest'
import { scannedHandle } from './scannedHandle'

test.each([
  [' @alice_01 ', 'alice_01'],
  ['bob', 'bob'],
  ['0xab12', null], // the beginning of an address
  ['0X52908400098527886E0F7030069857D2E4169EE7', null],
  ['@@bob', null],
  ['b', null],
  ['two words', null],
])('%j contains the handle %j', (text, handle) => {
  expect(scannedHandle(text)).toBe(handle)
})
