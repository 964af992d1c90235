/*
 * Follows one account through live balances, a lost connection, signing out and in, an unsaved
 * recovery phrase and the list of signed-in devices. `ann`'s phone and its money are shared, so
 * the tests build on each other: the offline test expects the 7.5 ETH left by the first one, and
 * the last test counts the two phones that signed in before it. Tests that cause faults also end
 * them, so that the next one starts with a working service.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { Phone, World } from './harness'

const world = new World()
const email = 'ann@example.com'
const payee = '0x52908400098527886E0F7030069857D2E4169EE7'
let ann: Phone

beforeAll(async () => {
  await world.openWithAccounts()
  ann = await world.phoneOf('ann')
})
afterAll(() => world.close())

const offline = "You're offline. Showing saved data"
/**
 * Dropped requests get no response, not even an error status. The high count keeps repeated
 * requests from using up the fault while the app is offline.
 */
const dropAllRequests = async () => {
  for (const path of ['/api/*', '/chain/*']) {
    await world.dev('fault', { path, drop: true, times: 1_000_000 })
  }
}

test('incoming money shows at once, and only a new token causes a request', async () => {
  const address = await ann.addressOn('Ethereum')
  await ann.page.goBack()
  await ann.get('tab-assets').click()
  const eth = ann.get('holding-ETH')
  await expect.poll(() => eth.innerText()).toContain('6 ETH')
  await expect.poll(() => ann.page.getByRole('progressbar').count()).toBe(0)

  // Counting starts only once nothing is loading any more, or a late request from the first load
  // would be included.
  let requests = 0
  ann.page.on('request', (request) => {
    if (request.url().includes('/wallet/balance?')) requests += 1
  })
  await world.dev('fund', { chain: 'ETH', address, amount: '1.5' })
  await expect.poll(() => eth.innerText()).toContain('7.5 ETH')
  // The balance rose from 6 to 7.5 ETH without the app asking the service for it.
  expect(requests).toBe(0)
  // USDC on this chain is new to the wallet, so the app has to ask once. The 5 are added to the
  // 1,400 held on other chains.
  await world.dev('fund', { chain: 'OPTIMISM', address, token: 'USDC', amount: '5' })
  await expect
    .poll(() => ann.get('holding-USDC').innerText(), { timeout: 10_000 })
    .toContain('1,405')
  expect(requests).toBe(1)
})

test('without the service the app shows cached data, refuses to sign, and recovers by itself or on Retry', async () => {
  await dropAllRequests()
  await ann.open()
  await ann.sees(offline)
  expect(await ann.get('home-total').textContent()).toMatch(/^\$\d\d,\d{3}/)
  await ann.sees('7.5 ETH')
  expect(await ann.get('home-wallet').textContent()).toContain('Wallet 1')

  await ann.get('home-send').click()
  await ann.fillTransfer({ to: payee, amount: '0.1' })
  await ann.get('send-fee').waitFor()
  await ann.button('Review transfer').click()
  await ann.button('Confirm with Face ID').click()
  await ann.sees("You're offline. You can send and swap once you're back online.")
  await ann.button('Close').click()
  await ann.sheetsClosed()

  await ann.button('Retry').click()
  await ann.button('Retry').waitFor() // the service is still unreachable
  await world.endFaults()
  await ann.button('Retry').click()
  await ann.page.getByText(offline).waitFor({ state: 'detached' })

  await dropAllRequests()
  await ann.open()
  await ann.sees(offline)
  await world.endFaults()
  // Nobody taps Retry this time: coming back to the foreground must be enough to reconnect.
  await ann.toBackground()
  await ann.toForeground()
  await ann.page.getByText(offline).waitFor({ state: 'detached' })
})

test('after signing out and in again the wallet can sign, but on another phone it is view-only', async () => {
  // A second page in the same browser context shares its storage, so it acts as another window on
  // the same phone, not as another device.
  const window = new Phone(world, ann.context, await ann.context.newPage())
  await window.open()
  await window.get('home-wallet').waitFor()
  await ann.page.bringToFront()
  await ann.get('top-gear').click()
  await ann.get('settings-sign-out').click()
  await ann.button('Log out').last().click()
  await window.get('home-sign-up').waitFor() // the other window signs out, too
  await ann.enterEmailCode(email)
  await ann.get('home-sign-up').waitFor({ state: 'detached' })
  await window.get('home-sign-up').waitFor({ state: 'detached' })
  await window.page.close()
  await ann.sheetsClosed()
  await ann.get('home-send').click()
  await ann.fillTransfer({ to: payee, amount: '0.1' })
  await ann.get('send-fee').waitFor()
  await ann.button('Review transfer').click()
  await ann.button('Confirm with Face ID').click()
  await ann.confirmDevice()
  await ann.get('tx-confirmed').waitFor()

  // This phone has a context of its own and never held the wallet's keys, so the same e-mail code
  // gives only a view of the wallet.
  const other = await world.phone()
  await other.open()
  await other.enterEmailCode(email)
  await other.get('assets-dot').waitFor()
  await other.get('tab-assets').click()
  await other.sees('You can only view this wallet here')
  await other.button('Use it here').click()
  await other.tap('Scan with old phone (recommended)')
  await other.get('screen-DeviceLink').waitFor()
  expect(other.errors).toEqual([])
})

test('after a restart the app reminds the user of an unsaved recovery phrase, until they postpone it', async () => {
  await ann.open()
  await ann.get('home-wallet').click()
  await ann.button('Add Wallet').click()
  await ann.tap('Use a recovery phrase or private key')
  await ann.get('keys-create').click()
  await ann.confirmDevice() // only once, although the user signed in with just an e-mail code
  await ann.sees('Back up your recovery phrase')
  await ann.get('reveal').click()
  // Keeps only runs of lowercase letters, so numbers and line breaks drop out: `1 cat 2 dog` would
  // become `cat dog`. The phrase is read now because the end of this test imports it on another
  // phone.
  const phrase = (await ann.get('seed-words').innerText()).match(/[a-z]+/g)?.join(' ') ?? ''
  await ann.open()
  await ann.get('tab-assets').click()
  await ann.get('assets-dot').waitFor()
  await ann.tap('Recovery phrase not written down')
  await ann.sees('Wallet 2: write down the recovery phrase')
  await ann.tap('Remind me in 3 days')
  await ann.get('assets-dot').waitFor({ state: 'detached' })
  await ann.open()
  await ann.get('tab-assets').click()
  // `count` below doesn't wait. Once the total is there, a missing reminder means that it was
  // postponed and not that the tab is still empty.
  await ann.get('assets-total').waitFor()
  expect(await ann.page.getByText('Recovery phrase not written down').count()).toBe(0)

  // On a new phone, only the phrase can restore this wallet. There is no passkey to ask for.
  const fresh = await world.phone()
  // Set before the phone first starts, so it has neither a loaded balance nor a saved one to show.
  const path = '/api/consumer/v1/consumer/wallet/balance'
  await world.dev('fault', { path, status: 503, times: 1000 })
  await fresh.open()
  await fresh.enterEmailCode(email)
  await fresh.get('assets-dot').waitFor()
  // A balance that hasn't loaded must not show as zero.
  expect(await fresh.get('home-total').textContent()).toBe('$--')
  await fresh.get('home-send').click()
  await fresh.sees(/^Available -- /)
  await fresh.page.goBack()
  await world.endFaults()
  await fresh.get('home-wallet').click()
  const viewOnly = fresh.button('View only')
  // Both wallets of the account are view-only here. Importing the phrase unlocks one, which leaves
  // a count of 1.
  await expect.poll(() => viewOnly.count()).toBe(2)
  await viewOnly.last().click()
  await fresh.get('import-secret').fill(phrase)
  await fresh.get('import-start').click()
  await fresh.confirmDevice()
  await expect.poll(() => viewOnly.count()).toBe(1)
})

test('one button signs out all other phones', async () => {
  await ann.open()
  await ann.get('top-gear').click()
  await ann.tap('Registered Devices')
  const signOut = ann.button('Sign out')
  // The two phones signed in during the tests above are still listed.
  await expect.poll(() => signOut.count()).toBe(2)
  await ann.button('Sign out all other devices').click()
  await signOut.last().click()
  await expect.poll(() => signOut.count()).toBe(0)
})
