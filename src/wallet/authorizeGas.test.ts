/*
 * Runs a series of authorizations against one mocked service, to pin when a request is reused,
 * retried or made anew. The steps share the module's maps and the counter, so their order
 * determines the expected IDs.
 */
import { expect, test, vi } from 'vitest'
import { Gas } from '../api/wallet'
import { authorizeGas, settleGas } from './authorizeGas'

test('reuses the authorization of a cancelled attempt', async () => {
  let count = 0
  const ask = vi.spyOn(Gas, 'authorize')
  ask.mockImplementation(async () => ({ ok: true, mode: 'free', authorizeId: `${++count}` }))
  vi.spyOn(Gas, 'settle').mockResolvedValue({ ok: true })
  const transfer = { chain: 'ETH', biz: 'transfer', fromAddress: '0x1', walletId: 1 } as const

  expect(await authorizeGas({ ...transfer, toAddress: '0x2', estGasNative: '0.1' })).toBe('1')
  expect(await authorizeGas({ ...transfer, toAddress: '0x2', estGasNative: '0.2' })).toBe('1')
  expect(await authorizeGas({ ...transfer, toAddress: '0x3' })).toBe('2')
  const names = () => ask.mock.calls.map(([{ orderId }]) => orderId)
  // The rejection replaces the counting mock once, so `count` stays at 2 and the retry gets "3".
  ask.mockRejectedValueOnce(new Error('cut off'))
  expect(await authorizeGas({ ...transfer, toAddress: '0x4' })).toBeUndefined()
  await authorizeGas({ ...transfer, toAddress: '0x4' })
  expect(names().at(-1)).toBe(names().at(-2))
  // Four calls carry three order IDs, since the failed one and its retry share theirs.
  expect(new Set(names()).size).toBe(3)
  settleGas('1', '0xa')
  expect(await authorizeGas({ ...transfer, toAddress: '0x2' })).toBe('4')

  // The gas balance pays only for the fee that was requested.
  ask.mockImplementation(async () => ({ ok: true, mode: 'charge', authorizeId: `${++count}` }))
  const costing = (estGasNative: string) =>
    authorizeGas({ ...transfer, toAddress: '0x5', estGasNative })
  // The margin is 1.25: 0.12 is within 0.1 × 1.25 = 0.125 and reuses "5", but 0.2 exceeds it.
  expect([await costing('0.1'), await costing('0.12'), await costing('0.2')]).toEqual([
    '5',
    '5',
    '6',
  ])
})
