/*
 * Runs `isValidContactAddress` over a table of families, addresses and expected answers.
 */
import { expect, test } from 'vitest'
import type { ChainFamily } from '../../chains/chainTable'
import { isValidContactAddress } from './contactFamilies'

/**
 * Mixes upper case, lower case and digits. The repeated text has 66 characters, so longer requests
 * would come back too short; the longest here is 64.
 */
const hex = (length: number) => 'aB3'.repeat(22).slice(0, length)
const SEGWIT = 'bc1qar0srrr7xfkvy5l643lydnw9re59gtzzwf5mdq'

// Some rows come in pairs around a limit: 40 and 39 hex digits for EVM, 38 and 37 characters after
// 'cosmos1'. The second TRX address differs only in its last character, a 0, which base58 doesn't
// have. The DOT rows expect any text that isn't blank to pass.
test.each<[ChainFamily, string, boolean]>([
  ['EVM', `  0x${hex(40)} `, true],
  ['EVM', `0x${hex(39)}`, false],
  ['EVM', 'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t', false],
  ['TRX', 'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t', true],
  ['TRX', 'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj60', false],
  ['SOL', 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v', true],
  ['SUI', `0x${hex(64)}`, true],
  ['BTC', SEGWIT, true],
  ['BTC', SEGWIT.toUpperCase(), false],
  ['BTC', '1A1zP1eP5QGefi2DMPTfTL5SLmv7DivfNa', true],
  ['LTC', 'ltc1qw508d6qejxtdg4y5r3zarvary0c5xw7kgmn4n9', true],
  ['COSMOS', `cosmos1${'q'.repeat(38)}`, true],
  ['COSMOS', `cosmos1${'q'.repeat(37)}`, false],
  ['TON', `-1:${hex(64)}`, true],
  ['TON', `EQ${'a_-9'.repeat(12).slice(0, 46)}`, true],
  ['APTOS', '0x1', true],
  ['NEAR', 'ann.near', true],
  ['NEAR', 'ann..near', false],
  ['DOT', 'anything', true],
  ['DOT', '  ', false],
])('%s takes %j: %s', (family, address, valid) => {
  expect(isValidContactAddress(family, address)).toBe(valid)
})
