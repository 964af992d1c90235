/*
 * Checks which wallet states and commands the two refusal functions let through. The expectations
 * only tell null from a message, so the wording can change without touching the tables.
 */
import { expect, test } from 'vitest'
import { privateKeyRefusal, thresholdRefusal } from './sessionGuards'
import type { WalletRecord } from './sessionState'

const wallet = (fields: Partial<WalletRecord>): WalletRecord => ({
  id: 1,
  label: 'Main',
  scheme: 'privatekey',
  ...fields,
})

test.each([
  ['offline', true, undefined, true],
  ['without its share', false, false, true],
  ['with its share', false, true, false],
  ['before the share was looked for', false, undefined, false],
])('a threshold wallet %s', (_case, offline, hasLocalShare, refuses) => {
  const refusal = thresholdRefusal({ offline, wallet: wallet({ hasLocalShare }) })
  expect(refusal !== null).toBe(refuses)
})

// The key list decides by family, not by chain: BASE runs with EVM keys, while TRX does not. An
// empty list refuses, but an undefined one lets the command run.
test.each([
  ['send', 'btc_tr', ['BTC'], true],
  ['send', 'TRX', ['EVM'], false],
  ['send', 'BASE', ['EVM'], true],
  ['send', undefined, ['EVM'], true],
  ['solSwap', undefined, ['EVM'], false],
  ['tronSwap', undefined, ['TRX'], true],
  ['btcSignMessage', undefined, ['BTC'], true],
  ['personalSign', 'TRX', ['TRX'], false],
  ['evmCall', 'ETH', [], false],
  ['evmCall', 'ETH', undefined, true],
])('%s on %s with the keys of %j runs: %s', (command, chain, signableFamilies, runs) => {
  const session = { offline: false, wallet: wallet({ signableFamilies }) }
  expect(privateKeyRefusal(session, command, { chain }) === null).toBe(runs)
  // Being offline must refuse even the rows that run online, so this holds for the whole table.
  expect(privateKeyRefusal({ ...session, offline: true }, command, { chain })).not.toBeNull()
})
