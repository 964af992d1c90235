/*
 * Checks how the families with keys on a device decide whether a wallet can sign, for the wallet
 * as a whole and for one chain at a time.
 */
import { expect, test } from 'vitest'
import { chainSignable, walletSignState } from './signable'

const wallet = (signableFamilies: string[] | undefined, families: string[]) => ({
  scheme: 'privatekey' as const,
  signableFamilies,
  addresses: Object.fromEntries(families.map((family) => [family, 'address'])),
})
const everywhere = ['EVM', 'TRX', 'SOL', 'BTC', 'BTC_TR', 'SUI']

// BASE needs the EVM key. BTC_TR is covered by BTC, and SUI maps to OTHER and is left out, so the
// last row is full without either.
test.each([
  [undefined, everywhere, 'unknown'],
  [[], [], 'readonly'],
  [['TRX'], ['EVM', 'TRX'], 'partial'],
  [['EVM'], ['EVM', 'SUI'], 'full'],
  [['EVM'], ['BASE'], 'full'],
  [['EVM'], everywhere, 'partial'],
  [['EVM', 'TRX', 'SOL', 'BTC'], everywhere, 'full'],
])('keys for %j in a wallet with %j make it %s', (here, families, state) => {
  expect(walletSignState(wallet(here, families))).toBe(state)
})

test('refuses a chain only if its key is known to be missing', () => {
  const tronOnly = wallet(['TRX'], ['EVM', 'TRX'])
  expect(['trx', 'base', 'btc_tr', 'SUI'].map((chain) => chainSignable(tronOnly, chain))).toEqual([
    true,
    false,
    false,
    undefined,
  ])
  // Another scheme hides the listed families, so the answer turns from false to unknown.
  expect(chainSignable({ ...tronOnly, scheme: 'dkls23_2of3' }, 'ETH')).toBeUndefined()
  expect(chainSignable(wallet(undefined, ['EVM']), 'ETH')).toBeUndefined()
})
