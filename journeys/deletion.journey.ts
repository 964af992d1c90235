/*
 * Signs up users, deletes their accounts through the app's own screens, and checks the warnings on
 * the way. The first test covers an account whose second wallet has its own recovery phrase. The
 * second gives an account something to lose, deletes it, and then signs up again with the same
 * address to restore the old wallet. The recovery code from the first sign-up links the two
 * halves, so it is kept in a variable.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { World } from './harness'

const world = new World()
beforeAll(async () => {
  // Set before the world opens and removed in afterAll, so it doesn't stay in the process for
  // other tests.
  process.env.ZELVIAN_EMPTY_WALLETS = '1' // accounts with money can't be deleted
  await world.open()
})
afterAll(() => {
  delete process.env.ZELVIAN_EMPTY_WALLETS
  return world.close()
})

test('an empty account can be deleted with only the API contract', async () => {
  const eve = await world.phone({ contractOnly: true })
  await eve.signUp('eve@example.com')
  await eve.get('home-wallet').click()
  await eve.button('Add Wallet').click()
  await eve.tap('Use a recovery phrase or private key')
  await eve.get('keys-create').click()
  await eve.confirmDevice()
  await eve.sees('Back up your recovery phrase')
  await eve.open()
  await eve.get('top-gear').click()
  await eve.get('settings-delete-account').click()
  // Wallet 2 is the one created above with its own phrase, so the warning has to name it.
  await eve.sees(/written down the recovery phrase for Wallet 2\./)
  await eve.button('Done, continue').click()
  await eve.button('Delete forever').click()
  await eve.confirmDevice()
  await eve.enterCode('eve@example.com')
  await eve.button('Delete forever').click()
  await eve.sees("We've deleted your account.")
})

test('deleting an account lists what is lost, and the recovery code restores its wallet', async () => {
  const ann = await world.phone()
  const code = await ann.signUp('ann@example.com')
  const address = await ann.addressOn('BNB Chain')
  await world.dev('fund', { chain: 'BSC', address, token: 'USDT', amount: '10' })
  await ann.open()
  await ann.get('home-send').click()
  await ann.fillTransfer({
    network: 'BNB Chain',
    token: 'USDT',
    to: '0x1111111111111111111111111111111111111111',
    amount: '1',
  })
  await ann.sees('We pay the network fee for you')
  // Without sponsorship or BNB for the fee, the app doesn't ask for authentication.
  await ann.get('send-sponsor').click()
  await ann.get('fee-coin-missing').waitFor()
  expect(await ann.button('Review transfer').isDisabled()).toBe(true)
  // The top-up also creates the gas balance that the deletion has to list as lost.
  await ann.get('fee-coin-gas').click()
  await ann.get('recharge-amount').fill('10')
  await ann.button('Top up').click()
  await ann.confirmDevice()
  await ann.sees(/^Added \$10\.00/)
  await ann.open()
  await ann.sees('+ $10.00 gas balance')

  await ann.get('top-gear').click()
  await ann.get('settings-delete-account').click()
  await ann.sees(/Gas Balance \$10\.00/)
  await ann.button('Continue anyway').click()
  await ann.button('Delete forever').click()
  await ann.confirmDevice()
  await ann.enterCode('ann@example.com')
  await ann.button('Delete forever').click()
  await ann.sees("We've deleted your account.")

  const fresh = await world.phone()
  await fresh.open()
  await fresh.enterEmailCode('ann@example.com')
  await fresh.button('Create new wallet').click()
  // Creating keys takes a lot of processor time, hence the long limit.
  await fresh.get('recovery-done').click({ timeout: 60_000 })
  await fresh.get('top-gear').click()
  await fresh.tap('Recover with Code')
  await fresh.get('restore-code').fill(code)
  await fresh.get('restore-start').click()
  await fresh.confirmDevice()
  await fresh.get('restore-done').click()

  // The new account's recovery code doesn't cover the restored wallet yet.
  await fresh.tap('Back Up Recovery Code')
  // The notice has to be seen first. Otherwise, the wait for its removal below would pass even if
  // it had never appeared.
  await fresh.get('recovery-left').waitFor()
  await fresh.get('recovery-add').click()
  await fresh.sees('Backup complete')
  await fresh.get('recovery-left').waitFor({ state: 'detached' })
  expect(fresh.errors).toEqual([])
})
