/*
 * Checks the daily wallet values against a small payment history with a fixed current time, so the
 * dates never shift.
 */
import { expect, test } from 'vitest'
import { HOUR } from '../../src/platform/durations'
import type { Movement } from '../context'
import { valueSeries } from './valueSeries'

const ME = '0xaa'
const now = Date.UTC(2026, 2, 10, 12)
const usdt = '0x55d398326f99059fF775485246999027B3197955'

function move(hoursAgo: number, from: string, to: string, amount: string, status = 'confirmed') {
  const at = now - hoursAgo * HOUR
  return { chain: 'BSC', hash: '', from, to, symbol: '', tokenAddress: usdt, amount, at, status }
}

// Undoing the 50 leaves 80 for March 9, and undoing the 20 sent that morning leaves 100 for March
// 8. The failed 999 must change nothing. The first payment was on March 7, so no earlier day
// appears.
test('the value series contains the balance at the end of each day', () => {
  const holding = { chain: 'BSC', symbol: 'USDT', tokenAddress: usdt, decimals: 18, amount: '130' }
  const movements = [
    move(1, '0xbb', ME, '50'),
    move(2, ME, '0xbb', '999', 'failed'),
    move(30, ME, '0xbb', '20'),
    move(80, '0xbb', ME, '100'),
  ] as Movement[]
  const points = valueSeries([holding], movements, new Set([ME]), now)
  expect(points.map(({ usd, date }) => [date, Math.round(usd)])).toEqual([
    ['2026-03-07', 100],
    ['2026-03-08', 100],
    ['2026-03-09', 80],
    ['2026-03-10', 130],
  ])
})
