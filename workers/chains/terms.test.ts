import { expect, test } from 'vitest'
import {
  failedSimulation,
  GIVES_WALLET,
  type SimulationResult,
  UNKNOWN_RESULT,
  worstOf,
} from './simulationResult'
import { isWithinTerms, termsOf } from './terms'

const token = `0x${'Ab'.repeat(20)}`
const spender = `0x${'12'.repeat(20)}`
const nothing: SimulationResult = { changes: [], recipients: [], risks: [] }
const tokenId = (number: string, units = '-1') => ({ token, tokenId: number, units })
const shown: SimulationResult = {
  ...nothing,
  changes: [{ units: '-1000' }, { token, units: '500' }, tokenId('7'), tokenId('8', '100')],
  approvals: [{ token, units: '100', spender }],
}

const changed = (...changes: SimulationResult['changes']) => ({
  ...shown,
  changes: [...changes, ...shown.changes.slice(changes.length)],
})
test.each<[string, SimulationResult, boolean]>([
  ['the same', shown, true],
  [
    'the same in small letters',
    changed({ units: '-1000' }, { token: token.toLowerCase(), units: '500' }),
    true,
  ],
  ['2% more', changed({ units: '-1020' }, { token, units: '490' }), true],
  ['more than that', changed({ units: '-1021' }), false],
  ['less than that', changed({ units: '-1000' }, { token, units: '489' }), false],
  ['the same twice', { ...shown, changes: [...shown.changes, { units: '-1000' }] }, false],
  ['another piece', { ...shown, changes: shown.changes.with(2, tokenId('9')) }, false],
  [
    'other pieces that come',
    { ...shown, changes: shown.changes.with(3, tokenId('9', '100')) },
    true,
  ],
  ['one piece less', { ...shown, changes: shown.changes.with(3, tokenId('8', '99')) }, false],
  ['a bit more of a right', { ...shown, approvals: [{ token, units: '101', spender }] }, false],
  [
    'a right without limit to a piece',
    { ...shown, approvals: [{ ...tokenId('all', '1'), spender }] },
    false,
  ],
  ['a right that ends', { ...shown, approvals: [{ token, units: '0', spender: token }] }, true],
  ['a new risk', { ...shown, risks: [UNKNOWN_RESULT] }, false],
])('%s stays within the terms: %s', (_, simulation, agreed) => {
  expect(isWithinTerms(termsOf(shown), simulation)).toBe(agreed)
})

test("a simulation that returns everything doesn't hide the decoded losses", () => {
  const said = { ...nothing, changes: [{ token, units: '-5' }] }
  const tried = { ...nothing, changes: [{ token, units: '3' }, { units: '1' }] }
  expect(worstOf(said, tried).changes).toEqual([{ token, units: '-5' }, { units: '1' }])
  // Accepting a failed simulation doesn't include other results.
  for (const other of [shown, { ...nothing, risks: [GIVES_WALLET] }]) {
    expect(isWithinTerms(termsOf(failedSimulation), other)).toBe(false)
  }
})
