/*
 * Checks the pure rules behind the bridge screen without rendering or polling: how status and
 * substatus become an outcome, how a finished bridge is titled, how answers are merged and how far
 * the bar is filled. The cases start from `STARTED` or from plain numbers, so they share no
 * changing state.
 */
import { expect, test } from 'vitest'
import { bridgeOutcomeOf, bridgeTitle, filledPercent, STARTED, withAnswer } from './progress'

test.each([
  ['done', '', true, 'done'],
  ['done', 'COMPLETED', true, 'done'],
  ['done', 'PARTIAL', true, 'done'],
  ['done', 'REFUNDED', true, 'failed'],
  ['failed', '', false, 'failed'],
  // On one chain the swap is finished; a bridge still has to deliver.
  ['submitted', '', false, 'submitted'],
  ['submitted', '', true, 'running'],
  ['pending', '', false, 'running'],
])(
  'status "%s" with substatus "%s", across chains %s, means %s',
  (status, substatus, isCross, outcome) => {
    expect(bridgeOutcomeOf({ ...STARTED, status, substatus }, isCross)).toBe(outcome)
  },
)

// The title names the coin only if a different coin was bought and has fully arrived. That is why
// USDC to USDC and the `PARTIAL` case get the general title.
test.each([
  ['COMPLETED', 'SOL', 'SOL 已到账'],
  ['COMPLETED', 'USDC', '跨链已完成'],
  ['PARTIAL', 'SOL', '跨链已完成'],
  ['REFUNDED', 'SOL', '跨链失败'],
])(
  'a finished bridge from USDC with substatus "%s" to %s is called "%s"',
  (substatus, toSym, title) => {
    const progress = { ...STARTED, status: 'done', substatus }
    const outcome = bridgeOutcomeOf(progress, true)
    // The translator returns its input, so the expected titles are the Chinese source texts.
    const shown = bridgeTitle((text) => text, outcome, progress, { fromSym: 'USDC', toSym })
    // Removes invisible characters that isolate text direction, which would make the comparison
    // fail although the title looks the same.
    expect(shown.replace(/[\u2066-\u2069]/g, '')).toBe(title)
  },
)

test('a response changes only the fields that it contains', () => {
  const receiving = { txHash: '0x1', chain: 'BASE' }
  const known = withAnswer(STARTED, { status: 'pending', substatus: 'SIGNED', receiving })
  expect(withAnswer(known, {})).toEqual(known)
  // An empty `receiving` object has no hash, so it must not erase the one already known.
  expect(withAnswer(known, { status: 'failed', receiving: {} })).toEqual({
    ...known,
    status: 'failed',
  })
})

// The rows cover a plain share (45 of 180 is 25 %), the minimum of 60 seconds (45 of 30 counts as
// 45 of 60), the cap (170 of 180 would be 94 %) and an estimate of 0, which must not divide by
// zero.
test.each([
  [45, 180, 25],
  [45, 30, 75],
  [170, 180, 90],
  [30, 0, 50],
])('after %i of %i seconds, %i %% of the bar are filled', (seconds, etaSec, percent) => {
  expect(filledPercent('running', seconds, etaSec)).toBe(percent)
  // Any final outcome fills the bar, whatever the estimate says.
  expect(filledPercent('failed', seconds, etaSec)).toBe(100)
})
