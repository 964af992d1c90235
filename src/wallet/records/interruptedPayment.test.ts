/*
 * Runs showInterruptedPayment twice on an in-memory store that holds one payment in the older
 * cache format. The first call shows and records it, the pressed button deletes the item, and the
 * second call finds nothing to show.
 */
import { expect, test, vi } from 'vitest'
import { Tx } from '../../api/wallet'
import { Alert } from '../../platform/alert'
import { showInterruptedPayment } from './interruptedPayment'

/**
 * Vitest moves vi.mock above the imports, so its factory can use this map only if the map is
 * hoisted too.
 */
const items = vi.hoisted(() => new Map<string, string>())
vi.mock('@react-native-async-storage/async-storage', () => ({
  default: {
    getItem: async (key: string) => items.get(key) ?? null,
    removeItem: async (key: string) => void items.delete(key),
  },
}))
vi.mock('../../navigation/navigationRef', () => ({ navigationRef: {} }))
// Without local payments, the alert can only come from the cached item.
vi.mock('./localPayments', () => ({ localPayments: async () => [] }))

test('shows a payment that was interrupted before the update once', async () => {
  // The format of version 41c7173.
  items.set(
    'vx_payment_begun_7',
    `{"chain":"ETH","symbol":"USDT","amount":"5","from":"0x11","to":"0x22","hash":"0xab"}`,
  )
  const record = vi.spyOn(Tx, 'record').mockResolvedValue({ ok: true })
  // Presses the first button at once, which is the one that only marks the payment as seen.
  const shown = vi.spyOn(Alert, 'alert').mockImplementation((_, __, buttons) => {
    buttons?.[0]?.onPress?.()
  })
  await showInterruptedPayment(7)
  expect(shown).toHaveBeenCalledWith(
    expect.any(String),
    expect.stringContaining('5 USDT'),
    expect.any(Array),
  )
  expect(record).toHaveBeenCalledWith(expect.objectContaining({ txHash: '0xab' }))
  // The button handler doesn't wait for the deletion, so the test polls for it before the second
  // call.
  await expect.poll(() => items.size).toBe(0)
  await showInterruptedPayment(7)
  expect(shown).toHaveBeenCalledOnce()
})
