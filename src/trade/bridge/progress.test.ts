import { expect, test } from 'vitest'
import { bridgeOutcomeOf, filled, STARTED, withAnswer } from './progress'

test.each([
  ['done', true, 'done'],
  ['failed', false, 'failed'],
  // One exchange has taken the order; a bridge still has to deliver.
  ['submitted', false, 'submitted'],
  ['submitted', true, 'running'],
  ['pending', false, 'running'],
])('"%s", across chains %s, means %s', (status, isCross, outcome) => {
  expect(bridgeOutcomeOf({ ...STARTED, status }, isCross)).toBe(outcome)
})

test('an answer changes only what it names', () => {
  const receiving = { txHash: '0x1', chain: 'BASE' }
  const known = withAnswer(STARTED, { status: 'pending', substatus: 'SIGNED', receiving })
  expect(withAnswer(known, {})).toEqual(known)
  expect(withAnswer(known, { status: 'failed', receiving: {} })).toEqual({
    ...known,
    status: 'failed',
  })
})

test.each([
  [45, 180, 25],
  [45, 30, 75],
  [170, 180, 90],
  [30, 0, 50],
])('after %i of %i seconds %i %% are filled', (seconds, etaSec, percent) => {
  expect(filled('running', seconds, etaSec)).toBe(percent)
  expect(filled('failed', seconds, etaSec)).toBe(100)
})
