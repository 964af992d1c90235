/*
 * Runs showsDecoded on a payment, a token transfer and an approval, each against a single
 * simulated change.
 */
import { expect, test } from 'vitest'
import type { BalanceChange } from '../../wallet/simulateBalanceChanges'
import { showsDecoded } from './showsDecoded'

const TOKEN = '0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48'
/**
 * Symbol and chain key stay fixed because showsDecoded compares only direction, contract and
 * amount.
 */
const change = (dir: BalanceChange['dir'], amount: string, contract?: string) => ({
  dir,
  amount,
  contract,
  symbol: 'ANY',
  chainKey: 'ETH',
})
const tx = { to: TOKEN, data: '0xa9059cbb', value: 0n }
const paid = { amountKind: 'pay', amountText: '1.5' } as const
const sent = { amountKind: 'spend', amountText: '7', tokenAddr: TOKEN } as const
/**
 * The amount text parses to NaN, as does the '∞' of the simulated change, and a comparison with
 * NaN is false. So the size of an approval does not matter here, and direction and contract
 * decide.
 */
const allowed = { amountKind: 'approve', amountText: '无上限', tokenAddr: TOKEN } as const

test.each<[string, Parameters<typeof showsDecoded>[0], BalanceChange, boolean]>([
  ['all that is paid', { ...paid, tx }, change('out', '1.5'), true],
  ['a gift instead', { ...paid, tx }, change('in', '2'), false],
  ['less than is paid', { ...paid, tx }, change('out', '0.01'), false],
  ['another token', { ...paid, tx }, change('out', '9', TOKEN), false],
  ['the token', { ...sent, tx }, change('out', '7', TOKEN.toLowerCase()), true],
  ['all there is', { ...allowed, tx }, change('approve', '∞', TOKEN), true],
  ['no allowance', { ...allowed, tx }, change('in', '5', TOKEN), false],
])('a simulation that shows %s', (_, view, shown, isEnough) => {
  expect(showsDecoded(view, [shown])).toBe(isEnough)
})
