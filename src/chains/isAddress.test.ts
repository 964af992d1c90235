/*
 * Checks the address rules for one chain family after another and the search for a recipient in
 * free text. The samples are real addresses with a checksum where the family has one, and the
 * mistyped ones are derived from them, so that a changed letter case, character or length is the
 * only thing wrong. Addresses of other families are mixed in, because a rule must also reject what
 * is valid elsewhere.
 */
import { expect, test } from 'vitest'
import type { ChainFamily } from './chainTable'
import { isAddress, recipientIn } from './isAddress'

const EVM = '0xdAC17F958D2ee523a2206206994597C13D831ec7'
const TRON = 'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t'
const SOLANA = 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v'
const SEGWIT = 'bc1qar0srrr7xfkvy5l643lydnw9re59gtzzwf5mdq'
const TAPROOT = 'bc1p5cyxnuxmeuwuvkwfem96lqzszd02n6xdcjrs20cac6yqjjwudpxqkedrcr'
/**
 * Mixes the letter case on purpose: the rules that use it ignore case. 22 repeats give 66
 * characters, enough for the 64 needed.
 */
const hex = (length: number) => 'aB3'.repeat(22).slice(0, length)

// Each row holds a family, addresses it must accept and texts it must reject. SOL has no checksum,
// so its wrong samples fail by length or by a character outside Base58. DOT has no rule and
// accepts any text that isn't blank.
test.each<[ChainFamily, string[], string[]]>([
  // Wrong letter case, a wrong character, a missing character.
  [
    'EVM',
    [` ${EVM} `, EVM.toLowerCase(), `0x${EVM.slice(2).toUpperCase()}`],
    [EVM.replace('d', 'D'), EVM.slice(1), TRON, `0x${hex(64)}`],
  ],
  ['TRX', [TRON], [TRON.replace('6t', '7t'), TRON.toLowerCase(), EVM, SOLANA]],
  ['SOL', [SOLANA], [SOLANA.slice(2), `${SOLANA.slice(0, -1)}l`, TRON]],
  ['SUI', [`0x${hex(64)}`], [EVM]],
  [
    'BTC',
    [SEGWIT, TAPROOT, '1A1zP1eP5QGefi2DMPTfTL5SLmv7DivfNa', '3J98t1WpEZ73CNmQviecrnyiWrnqRhWNLy'],
    [SEGWIT.replace('mdq', 'mdp'), TAPROOT.toUpperCase(), '1A1zP1eP5QGefi2DMPTfTL5SLmv7DivfNb'],
  ],
  ['LTC', ['ltc1qw508d6qejxtdg4y5r3zarvary0c5xw7kgmn4n9'], [SEGWIT]],
  ['DOGE', ['DH5yaieqoZN36fDVciNyRueRGvGLR3mr7L'], ['DH5yaieqoZN36fDVciNyRueRGvGLR3mr7M']],
  ['XRP', ['rHb9CJAWyB4rj91VRWn96DkukG4bwdtyTh'], ['rHb9CJAWyB4rj91VRWn96DkukG4bwdtyTi']],
  [
    'COSMOS',
    ['cosmos1fl48vsnmsdzcv85q5d2q4z5ajdha8yu34mf0eh'],
    ['cosmos1fl48vsnmsdzcv85q5d2q4z5ajdha8yu34mf0ea', SEGWIT.slice(4)],
  ],
  ['TON', [`-1:${hex(64)}`, `EQ${'a_-9'.repeat(12).slice(0, 46)}`], [TRON]],
  ['APTOS', ['0x1'], ['1']],
  ['NEAR', ['ann.near'], ['ann..near']],
  ['DOT', ['anything'], ['  ']],
])('%s accepts its own addresses and rejects mistyped ones', (family, valid, invalid) => {
  // Comparing the filtered list with an empty one makes a failure name the offending addresses.
  expect(valid.filter((text) => !isAddress(family, text))).toEqual([])
  expect(invalid.filter((text) => isAddress(family, text))).toEqual([])
})

// A shortened copy of the address doesn't count as a second recipient, but two complete addresses
// leave the choice open. An address broken by a space isn't joined again.
test.each([
  [`My address: ${EVM}. Thanks!`, EVM],
  [`我的地址:${TRON},谢谢`, TRON],
  [`${EVM}\n(${EVM.slice(0, 6)}…)`, EVM],
  [`not ${EVM}, take ${TRON}`, undefined],
  [`${EVM.slice(0, 21)} ${EVM.slice(21)}`, undefined],
])('the recipient in %j is %s', (text, recipient) => {
  expect(recipientIn(text)).toBe(recipient)
})
