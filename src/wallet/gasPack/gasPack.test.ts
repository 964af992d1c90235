/*
 * Checks how top-ups are sent, stored on the device, reported to the service and dropped again,
 * and which networks are offered. Storage, sending and the payment records are small fakes, and
 * Gas.recordDeposit is a spy whose answers the tests set. The pending list itself runs for real on
 * top of them. Each test starts with an empty store, a reset spy and fake timers.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { Gas } from '../../api/wallet'
import { HOUR } from '../../platform/durations'
import type { Transfer } from '../send/sendTransfer'
import { addPending, loadPending, type PendingCredit, retryPending } from './pendingCredits'
import { rechargeChains } from './rechargeChains'
import { topUp } from './topUp'

/**
 * Vitest moves vi.mock above the imports, so the map must be hoisted as well for the fake storage
 * to use it.
 */
const stored = vi.hoisted(() => new Map<string, string>())
vi.mock('@react-native-async-storage/async-storage', () => ({
  default: {
    getItem: async (key: string) => stored.get(key) ?? null,
    setItem: async (key: string, value: string) => void stored.set(key, value),
  },
}))
vi.mock('../send/sendTransfer', () => ({
  // Hands over the hash before it resolves, so that the payment can be stored while it is still
  // being sent.
  async sendTransfer(_: unknown, __: unknown, onSending: (sent: object) => void) {
    const sent = { chain: 'BSC', hash: '0xa' }
    onSending(sent)
    return sent
  },
}))
// These two states decide what happens to expired entries: a payment still marked as sent is kept,
// a refused one isn't.
vi.mock('../records/localPayments', () => ({
  localPayments: async () => [
    { hash: 'stuck', state: 'sent' },
    { hash: 'refused', state: 'refused' },
  ],
  reportOutcome: async () => {},
}))

const transfer = { asset: { chain: 'BSC', symbol: 'BNB' } } as Transfer
const entry = (txHash: string, hoursAgo = 0): PendingCredit => ({
  userId: 1,
  chain: 'BSC',
  txHash,
  ts: Date.now() - hoursAgo * HOUR,
})
const hashes = async () => (await loadPending()).map(({ txHash }) => txHash)
const report = vi.spyOn(Gas, 'recordDeposit')

beforeEach(() => {
  stored.clear()
  report.mockReset()
  vi.useFakeTimers()
})

test('stores a top-up until it is credited', async () => {
  report.mockRejectedValueOnce(new Error('offline')).mockResolvedValue({ ok: false })
  // Not awaited yet, because the repeated reports wait on fake timers that only move with the
  // advances below.
  const credit = topUp(transfer, () => {})
  await vi.advanceTimersByTimeAsync(1000)
  expect(await hashes()).toEqual(['0xa'])
  await vi.advanceTimersByTimeAsync(30_000)
  // One rejected report and five refusals make six. The top-up then ends with null, and its entry
  // stays for a later retry.
  expect([await credit, report.mock.calls.length, await hashes()]).toEqual([null, 6, ['0xa']])

  // The fake sends the same hash again, so this credit also clears the entry left over from above.
  report.mockResolvedValue({ ok: true, creditedUsd: 5 })
  expect(await topUp(transfer, () => {})).toMatchObject({ creditedUsd: 5 })
  expect(await hashes()).toEqual([])
})

test('refuses a top-up with a fake token', async () => {
  // A well-formed address that doesn't belong to the symbol it claims.
  const asset = { ...transfer.asset, symbol: 'USDT', tokenAddress: `0x${'bc'.repeat(20)}` }
  await expect(topUp({ ...transfer, asset }, () => {})).rejects.toThrow('没有签名')
  expect(await hashes()).toEqual([])
})

test('removes credited and expired top-ups, and keeps new ones', async () => {
  // The ages lie around the limit: 25 hours is past it, 23 is not.
  const entries = [
    entry('credited', 30),
    entry('old', 25),
    entry('unanswered', 25),
    entry('portal', 25),
    entry('stuck', 25),
    entry('refused', 25),
    entry('young', 23),
  ]
  for (const entry of entries) await addPending(entry)
  // Must report nothing, or the count of seven below would be exceeded.
  await retryPending(2) // somebody else on the same phone
  report.mockImplementation(async (_chain, hash) => {
    // Stores an entry in the middle of the retry, which must not be lost when the retry writes its
    // result.
    await addPending(entry('new'))
    if (hash === 'unanswered') throw new Error('offline')
    if (hash === 'portal') return {}
    return { ok: hash === 'credited' }
  })
  // Two simultaneous retries make seven reports and not fourteen, so they share one run.
  expect(await Promise.all([retryPending(1), retryPending(1)])).toEqual([true, true])
  expect(report).toHaveBeenCalledTimes(7)
  // An error and an answer without ok settle nothing, so those entries stay despite their age. The
  // old one had a clear refusal and no payment record, so it goes.
  expect(await hashes()).toEqual(['unanswered', 'portal', 'stuck', 'young', 'new'])
})

test('credits a top-up that an earlier version stored without its payer', async () => {
  // An entry without a payer counts as the current user's.
  const { userId: _, ...former } = entry('former')
  stored.set('gaspack.pendingCredits.v1', JSON.stringify([former]))
  report.mockResolvedValue({ ok: true })
  expect(await retryPending(1)).toBe(true)
  expect(await hashes()).toEqual([])
})

test('keeps the newest twenty top-ups, and replaces an unreadable list', async () => {
  stored.set('gaspack.pendingCredits.v1', '{oops')
  // Stores 21 entries, so "0" drops out. Adding "20" again must neither duplicate it nor push out
  // "1".
  for (let n = 0; n <= 20; n += 1) await addPending(entry(`${n}`))
  await addPending(entry('20'))
  expect(await hashes()).toEqual(Array.from({ length: 20 }, (_, n) => `${n + 1}`))
})

test('offers chains with an address and a token', () => {
  const usdt = [{ symbol: 'USDT', decimals: 6 }]
  const rechargeTokens = { BSC: usdt, TRX: usdt, SOL: [] }
  const chains = (list: string[], addresses: Record<string, string>) =>
    rechargeChains({ rechargeChains: list, rechargeTokens }, { addresses }, ['TRX', 'BSC']).map(
      ({ key }) => key,
    )
  // SOL has an address but no token, and TRX a token but no address. BSC uses the EVM address.
  expect(chains(['BSC', 'SOL', 'TRX'], { EVM: '0x1', SOL: 'S' })).toEqual(['BSC'])
  // An empty list from the service falls back to the third argument, in its order.
  expect(chains([], { EVM: '0x1', TRX: 'T' })).toEqual(['TRX', 'BSC'])
})
