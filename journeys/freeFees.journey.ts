/*
 * Sends and swaps stablecoins from wallets that hold no native coins, so the app has to cover the
 * network fees. The tests fund a wallet with a token alone and then go through the normal screens.
 * The first test also uses up the day's free payments, and the second signs up a new user, who
 * isn't affected by that.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { World } from './harness'

const world = new World()
beforeAll(async () => {
  // Must be set before `open`, which copies the environment into the service it starts. It is
  // deleted afterwards because other test files can run in the same process.
  process.env.ZELVIAN_EMPTY_WALLETS = '1'
  await world.open()
})
afterAll(() => {
  delete process.env.ZELVIAN_EMPTY_WALLETS
  return world.close()
})

test('a wallet without native coins can send stablecoins on every kind of chain', async () => {
  const [ann, bob] = [await world.phone(), await world.phone()]
  await Promise.all([ann.signUp('ann@example.com'), bob.signUp('bob@example.com')])
  for (const [network, chain, token] of [
    ['BNB Chain', 'BSC', 'USDT'],
    ['Tron', 'TRX', 'USDT'],
    ['Solana', 'SOL', 'USDC'],
  ] as const) {
    await world.dev('fund', { chain, address: await ann.addressOn(network), token, amount: '9' })
    const to = await bob.addressOn(network)
    // `addressOn` leaves the receive screen open, so the app is loaded again to get back to the
    // home screen.
    await ann.open()
    await ann.get('home-send').click()
    await ann.fillTransfer({ network, token, to, amount: '2' })
    await ann.sees(/^We pay the network fee for you/)
    await ann.button('Review transfer').click()
    await ann.button('Confirm with Face ID').click()
    await ann.confirmDevice()
    await ann.sees('Transfer successful')
    await ann.open()
  }
  // 9 received and 2 sent on each of three chains: 3 × 7 = 21, with no fee taken off.
  await expect.poll(() => ann.get('home-total').textContent()).toBe('$21.00')
  await ann.get('tab-assets').click()
  await ann.get('holding-USDT').waitFor()
  // USDT on two chains shares one row, and USDC has the other.
  expect(await ann.page.getByTestId(/^holding-/).count()).toBe(2)

  await ann.open()
  await ann.get('home-send').click()
  const to = await bob.addressOn('BNB Chain')
  await ann.fillTransfer({ network: 'BNB Chain', token: 'USDT', to, amount: '1' })
  await ann.sees("You've used today's free payments. You get 3 more tomorrow.")
})

test('a wallet without ETH can swap stablecoins on Ethereum to ETH', async () => {
  const cid = await world.phone()
  await cid.signUp('cid@example.com')
  const address = await cid.addressOn('Ethereum')
  await world.dev('fund', { chain: 'ETH', address, token: 'USDT', amount: '50' })
  await cid.open()
  await cid.get('tab-trade').click()
  // The balance has to arrive before Max is tapped, which depends on it.
  await cid.get('swap-pay-balance').filter({ hasText: '50' }).waitFor()
  await cid.get('swap-receive-token').click()
  await cid.page.getByRole('dialog').getByText('ETH', { exact: true }).click()
  await cid.sheetsClosed()
  await cid.button('Max').click()
  await cid.button('Preview').click()
  await cid.sees('Free')
  await cid.button(/^Confirm swap/).click()
  await cid.confirmDevice()
  await cid.get('bridge-done').waitFor()
})
