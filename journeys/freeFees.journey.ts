import { afterAll, beforeAll, expect, test } from 'vitest'
import { World } from './harness'

const world = new World()
beforeAll(async () => {
  process.env.ZELVIAN_EMPTY_WALLETS = '1'
  await world.open()
})
afterAll(() => {
  delete process.env.ZELVIAN_EMPTY_WALLETS
  return world.close()
})

test('whoever has dollars and no coin sends them on every kind of chain, and keeps no coin', async () => {
  const [ann, bob] = [await world.phone(), await world.phone()]
  await Promise.all([ann.signUp('ann@example.com'), bob.signUp('bob@example.com')])
  for (const [network, chain, token] of [
    ['BNB Chain', 'BSC', 'USDT'],
    ['Tron', 'TRX', 'USDT'],
    ['Solana', 'SOL', 'USDC'],
  ] as const) {
    await world.dev('fund', { chain, address: await ann.addressOn(network), token, amount: '9' })
    const to = await bob.addressOn(network)
    await ann.open()
    await ann.get('home-send').click()
    await ann.fillTransfer({ network, token, to, amount: '2' })
    await ann.sees(/^Sponsored\. You pay no fee/)
    await ann.button('Review transfer').click()
    await ann.button('Confirm with Face ID').click()
    await ann.confirmDevice()
    await ann.sees('Transfer successful')
    await ann.open()
  }
  await expect.poll(() => ann.get('home-total').textContent()).toBe('$21.00')
  await ann.get('tab-assets').click()
  await ann.get('holding-USDT').waitFor()
  expect(await ann.page.getByTestId(/^holding-/).count()).toBe(2)
})
