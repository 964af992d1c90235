/*
 * Checks which later simulation results still fit the terms a user agreed to. One fixed result
 * becomes terms through `termsOf`, and `isWithinTerms` compares variations of that result with
 * them. The last test covers how decoded and simulated changes merge, and what the terms of a
 * failed simulation refuse.
 */
import { expect, test } from 'vitest'
import {
  failedSimulation,
  GIVES_WALLET,
  type SimulationResult,
  UNKNOWN_RESULT,
  worstOf,
} from './simulationResult'
import { isWithinTerms, termsOf } from './terms'

/**
 * Mixed case, so the lower-case row passes only if case is ignored when assets are compared.
 */
const token = `0x${'Ab'.repeat(20)}`
const spender = `0x${'12'.repeat(20)}`
const nothing: SimulationResult = { changes: [], recipients: [], risks: [] }
const nft = (number: string, units = '-1') => ({ token, tokenId: number, units })
const shown: SimulationResult = {
  ...nothing,
  changes: [{ units: '-1000' }, { token, units: '500' }, nft('7'), nft('8', '100')],
  approvals: [{ token, units: '100', spender }],
}

/**
 * Replaces as many leading changes as it gets and keeps the rest, so the order in `shown` matters:
 * coin loss, token gain, then NFTs.
 */
const changed = (...changes: SimulationResult['changes']) => ({
  ...shown,
  changes: [...changes, ...shown.changes.slice(changes.length)],
})
// The limits are exact: 1000 / 50 = 20 allows a loss of 1020, and 500 / 50 = 10 requires a gain of
// 490, so 1021 and 489 each fail by one unit. NFTs get no tolerance.
test.each<[string, SimulationResult, boolean]>([
  ['the same result', shown, true],
  [
    'the same result with a lower-case address',
    changed({ units: '-1000' }, { token: token.toLowerCase(), units: '500' }),
    true,
  ],
  ['a result that is 2% worse', changed({ units: '-1020' }, { token, units: '490' }), true],
  ['a loss that is more than 2% higher', changed({ units: '-1021' }), false],
  [
    'a gain that is more than 2% lower',
    changed({ units: '-1000' }, { token, units: '489' }),
    false,
  ],
  ['a repeated loss', { ...shown, changes: [...shown.changes, { units: '-1000' }] }, false],
  ['the loss of another NFT', { ...shown, changes: shown.changes.with(2, nft('9')) }, false],
  ['a gain of other NFTs', { ...shown, changes: shown.changes.with(3, nft('9', '100')) }, true],
  ['a gain of fewer NFTs', { ...shown, changes: shown.changes.with(3, nft('8', '99')) }, false],
  ['a higher approval', { ...shown, approvals: [{ token, units: '101', spender }] }, false],
  ['a collection approval', { ...shown, approvals: [{ ...nft('all', '1'), spender }] }, false],
  ['a revoked approval', { ...shown, approvals: [{ token, units: '0', spender: token }] }, true],
  ['a new risk', { ...shown, risks: [UNKNOWN_RESULT] }, false],
])('isWithinTerms checks %s', (_, simulation, agreed) => {
  expect(isWithinTerms(termsOf(shown), simulation)).toBe(agreed)
})

test("a simulation that returns everything doesn't hide the decoded losses", () => {
  const decoded = { ...nothing, changes: [{ token, units: '-5' }] }
  const simulated = { ...nothing, changes: [{ token, units: '3' }, { units: '1' }] }
  expect(worstOf(decoded, simulated).changes).toEqual([{ token, units: '-5' }, { units: '1' }])
  // Accepting a failed simulation doesn't include other results.
  for (const other of [shown, { ...nothing, risks: [GIVES_WALLET] }]) {
    expect(isWithinTerms(termsOf(failedSimulation), other)).toBe(false)
  }
})
