import type { Route } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'

const world = new World()
let ann: Phone
let bob: Phone

beforeAll(async () => {
  await world.openWithAccounts()
  ann = await world.phoneOf('ann', { contractOnly: true })
  bob = await world.phoneOf('bob', { width: 360, height: 640 })
})
afterAll(() => world.close())

/** Returns the balance of a coin on all chains, as the assets tab shows it. */
const holding = async (phone: Phone, symbol: string) =>
  (await phone.get(`holding-${symbol}`).innerText()).split('\n').at(-1)

/** Reviews and confirms the entered transfer, and waits until the chain has confirmed it. */
async function confirmTransfer(phone: Phone) {
  await phone.doubleTap('Review transfer')
  await phone.get('confirm-to').waitFor()
  await phone.doubleTap('Confirm with Face ID')
  await phone.confirmDevice()
  await phone.get('tx-pending').waitFor()
  await phone.get('tx-confirmed').waitFor()
}

test('coins and tokens of every chain family reach the other phone once', async () => {
  const transfers = [
    // New wallets hold 6 ETH on all chains together, 1,400 USDT and so on. At most six decimals
    // show.
    ['Ethereum', 'ETH', '0.123456789012345678', '6.123456 ETH'],
    ['Ethereum', 'USDT', '25.5', '1,425.5 USDT'],
    ['Tron', 'TRX', '12.5', '312.5 TRX'],
    ['Tron', 'USDT', '10', '1,435.5 USDT'],
    ['Solana', 'SOL', '0.25', '2.25 SOL'],
    ['Solana', 'USDC', '7.25', '1,407.25 USDC'],
    ['Bitcoin', 'BTC', '0.001', '0.021 BTC'],
    ['Sui', 'SUI', '1.5', '21.5 SUI'],
  ] as const
  const addresses = new Map<string, string>()
  for (const [network] of transfers) {
    if (!addresses.has(network)) addresses.set(network, await bob.addressOn(network))
  }
  await bob.page.goBack()
  await bob.get('tab-assets').click()

  // Entering an address selects its network, because most QR codes contain only the address.
  await ann.get('home-send').click()
  await ann.get('send-to').fill(addresses.get('Tron') ?? '')
  await ann.get('pick-network').filter({ hasText: 'Tron' }).waitFor()

  // The form stays open below the result.
  for (const [network, token, amount, received] of transfers) {
    const to = addresses.get(network) ?? ''
    await ann.fillTransfer({ network, token, to, amount })
    await ann.get('send-fee').waitFor()
    await confirmTransfer(ann)
    await ann.sees(`−${amount} ${token}`)
    await ann.sees(/^[\d.]+ [A-Z]+$/) // the actual fee
    await expect.poll(() => holding(bob, token), { timeout: 15_000 }).toBe(received)
    await ann.button('Done').click()
  }

  // The form starts with the last used coin, even if little of it is left.
  const expectLastCoin = async () => {
    await ann.get('pick-token').filter({ hasText: 'SUI' }).waitFor()
    expect(await ann.get('pick-network').textContent()).toBe('Sui')
    expect(await ann.get('send-amount').inputValue()).toBe('')
  }
  await expectLastCoin()
  await ann.open()
  await ann.get('home-send').click()
  await expectLastCoin()
  expect([...ann.errors, ...bob.errors]).toEqual([])
})

test('fees are free at first, then paid from the gas balance, then by the user', async () => {
  await bob.open()
  const to = await bob.addressOn('Ethereum')
  await bob.page.goBack()
  await bob.get('tab-assets').click()
  await ann.open()
  await ann.get('home-send').click()
  await ann.fillTransfer({ network: 'BNB Chain', to, amount: '1' })

  // The whole balance leaves nothing for the fee.
  await ann.button('Review transfer').click()
  await ann.button('Confirm with Face ID').click()
  await ann.sees(/^Leave about 0\.0000\d+ BNB for the network fee/)
  // The user cannot sign until the service has said who pays the fee.
  const quoteRequests: Route[] = []
  await ann.page.route('**/gas/quote', (route) => void quoteRequests.push(route), { times: 1 })
  await ann.get('send-sponsor').click()
  await expect.poll(() => quoteRequests.length).toBe(1)
  expect(await ann.button('Confirm with Face ID').isDisabled()).toBe(true)
  await quoteRequests[0]?.continue()
  await ann.sees('We pay the network fee for you')
  // A cancelled payment doesn't use up a free one.
  await ann.button('Confirm with Face ID').click()
  await ann.get('device-auth-cancel').click()
  await ann.sees('You cancelled')
  await ann.button('Close').last().click()
  await confirmTransfer(ann)
  await expect.poll(() => holding(bob, 'BNB'), { timeout: 15_000 }).toBe('3 BNB')
  await ann.button('Done').click()

  await ann.fillTransfer({ network: 'Ethereum', to, amount: '0.01' })
  await ann.button('Review transfer').click()
  await ann.get('confirm-to').waitFor() // the form below has the same checkbox
  const hint = () => ann.get('send-sponsor-hint').textContent()
  await expect.poll(hint).toBe('Free payments left today: 2')
  const answers = [
    [{ mode: 'charge', chargeUsd: 1.234 }, 'From your gas balance: $1.23 for the fee'],
    [{ ok: false, code: 'INSUFFICIENT_BALANCE' }, /^Gas balance is too low/],
    [{ ok: false, code: 'DAILY_BUDGET' }, /^You've used today's free payments/],
  ] as const
  for (const [value, sentence] of answers) {
    await world.dev('set', { key: 'gasAnswer', value })
    if ((await ann.get('send-sponsor').getAttribute('aria-checked')) === 'true') {
      await ann.get('send-sponsor').click()
    }
    await ann.get('send-sponsor').click()
    await expect.poll(hint).toMatch(sentence)
  }

  // If the service refuses, the user pays the fee.
  await ann.button('Confirm with Face ID').click()
  await ann.confirmDevice()
  await ann.get('tx-confirmed').waitFor()
  expect(ann.errors).toEqual([])
})
