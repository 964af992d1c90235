/*
 * Tests deposits and withdrawals with the network and the signing bridge replaced, so nothing
 * leaves the process. The deposit cases check that contract details differing from the expected
 * ones stop the flow before signing. The withdrawal case checks which clock the signed deadline is
 * based on.
 */
import { expect, test, vi } from 'vitest'
import { mpc2 } from '../../account/keys/bridge'
import { exchangeVault } from '../../platform/settings'
import { osdexDeposit, osdexWithdraw } from './funding'
import { holdSession } from './session'

// Supplies random bytes from the runtime's own Web Crypto in place of the native module. Vitest
// moves this call above the imports, so they already get the replacement.
vi.mock('expo-crypto', () => ({
  getRandomValues: (bytes: Uint8Array<ArrayBuffer>) => crypto.getRandomValues(bytes),
}))

const known = {
  vault: exchangeVault,
  usdc: '0xaf88d065e77c8cC2239327C5EDb3A432268e5831',
  usdcDecimals: 6,
}
const ctx = { address: '0xab', user: { id: 1 }, wallet: { id: 1, addresses: {} } }

// Each case changes one field of `known` and leaves the others matching, so the rejection must
// come from that field.
test.each([
  ['another coin', { usdc: '0x82aF49447D8a07e3bd95BD0d56f35241523fBab1' }],
  ['other decimals', { usdcDecimals: 18 }],
  ['another vault', { vault: `0x${'b'.repeat(40)}` }],
])('no deposit is sent to an exchange that names %s', async (_, named) => {
  const signed = vi.spyOn(mpc2, 'call').mockResolvedValue({ txHash: '0x1' } as never)
  vi.stubGlobal('fetch', async () => Response.json({ ...known, ...named }))
  await expect(osdexDeposit(ctx, '10', { t: (text) => text })).rejects.toThrow('合约信息')
  // The rejection alone would not show that it came early enough; this proves that no signature
  // was requested.
  expect(signed).not.toHaveBeenCalled()
})

test('a withdrawal works on a phone whose clock is behind', async () => {
  const now = 1_800_000_000
  // Sets the phone 5 hours, or 18,000 seconds, behind the block time. A deadline of one hour by
  // the phone's clock would be 1,799,985,600, which is already past for the chain.
  vi.setSystemTime((now - 5 * 3600) * 1000)
  await holdSession({ addr: ctx.address, token: 'login', exp: now * 1000 })
  const signed = vi.spyOn(mpc2, 'call').mockResolvedValue({ signature: '0x1' } as never)
  // Block timestamps are hexadecimal seconds, as in Ethereum's JSON-RPC.
  const block = { result: { timestamp: `0x${now.toString(16)}` } }
  vi.stubGlobal('fetch', async (url: string) =>
    Response.json(url.includes('/exchange/') ? known : block),
  )
  await osdexWithdraw(ctx, '10')
  const [, args] = signed.mock.lastCall as unknown as [string, { typedData: string }]
  // One hour after the block time, so 1,800,003,600. It is compared as a string because the
  // message carries the number as text.
  expect(JSON.parse(args.typedData).message.deadline).toBe(String(now + 3600))
  vi.useRealTimers()
})
