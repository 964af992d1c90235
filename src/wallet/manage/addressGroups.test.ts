/*
 * Tests the merging, order and filtering of addresses.
 */
import { expect, test } from 'vitest'
import { addrGroups } from './addressGroups'

// ETH wins over BSC though listed second, the empty SUI is dropped and the unknown XYZ stays.
test.each([
  [
    { TRX: 'T1', EVM: '0x1', BTC: 'bc1', BTC_TR: 'bc1p', SUI: '', XYZ: 'x' },
    ['EVM 0x1', 'TRX T1', 'BTC bc1', 'BTC_TR bc1p', 'XYZ x'],
  ],
  [{ BSC: '0x2', ETH: '0x1' }, ['EVM 0x1']],
  [{ POLYGON: '0x3', SOL: 'So1' }, ['EVM 0x3', 'SOL So1']],
  [undefined, []],
])('%j has the addresses %j', (addresses, groups) => {
  expect(addrGroups(addresses).map(({ key, address }) => `${key} ${address}`)).toEqual(groups)
})
