/*
 * Checks key derivation against fixed addresses of one known phrase. Each key except Sui's is then
 * exported and imported again, which ties the export format to the parser of typed keys. The
 * remaining tests feed malformed keys and a phrase with a bad checksum and expect the fixed error
 * codes.
 */
import { expect, test } from 'vitest'
import { exportedKey, keysOfPhrase, keysOfPrivateKey } from './derive'

const PHRASE = `${'abandon '.repeat(11)}about`

test('a phrase gives the same addresses as in other wallets', () => {
  const shown = keysOfPhrase(PHRASE).map((key) => [key.subtype ?? key.family, key.address])
  expect(Object.fromEntries(shown)).toEqual({
    EVM: '0x9858EfFD232B4033E47d90003D41EC34EcaEda94',
    TRX: 'TUEZSdKsoDHQMeZwihtdoBiN46zxhGWYdH',
    sol_0_0: 'HAgk14JpMQLgt6rVgv7cBQFJWFto5Dqxi472uT3DKpqk',
    sol_0: 'GjJyeC1r2RgkuoCWMyPYkCWSGSGLcz266EaAkLA27AhL',
    p2pkh: '1LqBGSKuX5yYUonjxT5qGfpUsXKYYWeabA',
    p2sh: '37VucYSaXLCAsxYyAPfbSi9eh4iEcbShgf',
    p2wpkh: 'bc1qcr8te4kr609gcawutmrza0j4xv80jy8z306fyu',
    p2tr: 'bc1p5cyxnuxmeuwuvkwfem96lqzszd02n6xdcjrs20cac6yqjjwudpxqkedrcr',
    SUI: '0x5e93a736d04fbb25737aa40bee40171ef79f65fae833749e3c089fe7cc2161f1',
  })
})

test('an exported key can be imported again', () => {
  for (const key of keysOfPhrase(PHRASE)) {
    // `keysOfPrivateKey` has no branch for the bech32 text of Sui keys.
    if (key.family === 'SUI') continue
    const { privateKey } = exportedKey(key)
    const found = keysOfPrivateKey(privateKey, key.family === 'SOL' ? 'SOL' : 'EVM')
    // A secp256k1 key comes back with six addresses, because its text doesn't say which one it was
    // for, so the test looks for one match.
    expect(found.map(({ address }) => address)).toContain(key.address)
  }
})

test.each([
  ['EVM', '0x12'],
  ['EVM', 'f'.repeat(64)],
  ['EVM', '0'.repeat(64)],
  ['SOL', '0x12'],
  ['SOL', '[1,2,3]'],
  // The public key doesn't match the private key.
  ['SOL', `[${[...Array(64).keys()].join()}]`],
])('%s key %s is rejected', (chain, typed) => {
  expect(() => keysOfPrivateKey(typed, chain)).toThrow('INVALID_PRIVATE_KEY')
})

test('a phrase with a wrong last word is rejected', () => {
  expect(() => keysOfPhrase('abandon '.repeat(12))).toThrow('INVALID_MNEMONIC')
})
