import { expect, test, vi } from 'vitest'
import { mpc2 } from '../../account/keys/bridge'
import { exchangeVault } from '../../platform/settings'
import { osdexDeposit } from './funding'

vi.mock('expo-crypto', () => ({ getRandomValues: crypto.getRandomValues }))

const known = {
  vault: exchangeVault,
  usdc: '0xaf88d065e77c8cC2239327C5EDb3A432268e5831',
  usdcDecimals: 6,
}
const ctx = { address: '0xab', user: { id: 1 }, wallet: { id: 1, addresses: {} } }

test.each([
  ['another coin', { usdc: '0x82aF49447D8a07e3bd95BD0d56f35241523fBab1' }],
  ['other decimals', { usdcDecimals: 18 }],
  ['another vault', { vault: `0x${'b'.repeat(40)}` }],
])('an exchange that names %s gets no deposit', async (_, named) => {
  const signed = vi.spyOn(mpc2, 'call').mockResolvedValue({ txHash: '0x1' } as never)
  vi.stubGlobal('fetch', async () => Response.json({ ...known, ...named }))
  await expect(osdexDeposit(ctx, '10', { t: (text) => text })).rejects.toThrow('合约信息')
  expect(signed).not.toHaveBeenCalled()
})
