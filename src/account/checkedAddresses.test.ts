/*
 * Checks which addresses of a wallet are offered for receiving, depending on whether its keys are
 * on this device.
 */
import { expect, test } from 'vitest'
import { ownAddress, receivingAddress } from './checkedAddresses'

/**
 * Only '0xown' ever appears among the key addresses, so 'foreign' must vanish once the keys are
 * here.
 */
const addresses = { EVM: '0xown', SOL: 'foreign' }

test.each([
  [
    'whose keys are here',
    { addresses, hasLocalShare: true, keyAddresses: ['0xown'] },
    '0xown',
    '',
    '0xown',
  ],
  ['that can only be viewed', { addresses, hasLocalShare: false }, '0xown', 'foreign', ''],
  ['that nobody has checked yet', { addresses }, '', '', ''],
  ['that is not there', null, '', '', ''],
])('a wallet %s shows only its own addresses', (_case, wallet, onBase, onSolana, unwarned) => {
  expect(receivingAddress(wallet, 'BASE')).toBe(onBase)
  expect(receivingAddress(wallet, 'SOL')).toBe(onSolana)
  // Needs local keys, so a view-only wallet gives an empty result here although receivingAddress
  // returns '0xown'.
  expect(ownAddress(wallet, 'BASE')).toBe(unwarned)
})
