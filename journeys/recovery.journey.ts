/*
 * Follows users who lose, replace or add a phone, and checks what the recovery code can and can't
 * do. Each test signs up its own accounts on new phones, but all of them share one service, so
 * faults and banners set in one test reach the next unless they are used up or ended. The recovery
 * code read at sign-up is the thread through most tests: it is typed in again, compared with a
 * later one, or split into groups to confirm it. Transaction counts and addresses from the chain
 * show whether a wallet really signed or was really replaced.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'
import { bannersTo } from './routes'

const world = new World()
beforeAll(() => world.open())
afterAll(() => world.close())

const stranger = '0x1111111111111111111111111111111111111111'

/** Returns an address's number of sent transactions on BNB Chain. */
async function transactionCount(address: string): Promise<number> {
  const response = await fetch(`${world.origin}/chain/evm/BSC`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({
      jsonrpc: '2.0',
      id: 1,
      method: 'eth_getTransactionCount',
      params: [address, 'latest'],
    }),
  })
  // The node answers with a hexadecimal string, which `Number` reads because of its `0x` prefix:
  // `0x1` gives 1.
  return Number(((await response.json()) as { result: string }).result)
}

test('a second phone is view-only until the recovery code restores the key', async () => {
  const [old, fresh] = [await world.phone(), await world.phone()]
  const recoveryCode = await old.signUp('ann@example.com')
  const address = await old.addressOn('BNB Chain')
  // The contact is saved on the old phone, so that the fresh one can later prove that it knows the
  // name too.
  await old.open()
  await old.get('home-more').click()
  await old.get('more-contacts').click()
  await old.page.getByLabel('Name (optional)').fill('Landlord')
  await old.page.getByLabel('Address', { exact: true }).fill(stranger)
  await old.button('Add contact').click()
  await old.sees('Landlord')

  await fresh.open()
  await fresh.enterEmailCode('ann@example.com')
  await fresh.get('home-send').click()
  await fresh.fillTransfer({ network: 'BNB Chain', to: stranger, amount: '0.25' })
  // The fresh phone is signed in and can fill in a transfer, but has no key to sign it.
  expect(await fresh.button('View only on this device').isDisabled()).toBe(true)

  await fresh.tap('Use it here')
  await fresh.tap('Enter Recovery Code') // without a second e-mail code
  // Well-formed but wrong, so the phone must reject it and offer another try.
  await fresh.get('restore-code').fill('AAAA-BBBB-CCCC-DDDD-EEEE-FFFF')
  await fresh.get('restore-start').click()
  await fresh.sees('Check your recovery code, or try again.')
  await fresh.button('Retry').click()
  // People don't copy a code exactly. Lower case and spaces must work too: `AB12-CD34` is typed as
  // `ab12 cd34`.
  await fresh.get('restore-code').fill(recoveryCode.toLowerCase().replaceAll('-', ' '))
  await fresh.get('restore-start').click()
  await fresh.confirmDevice()
  await fresh.get('restore-done').click()

  // The transfer that was filled in before the restore is still there and continues from its
  // review.
  await fresh.button('Review transfer').click()
  await fresh.get('confirm-to').waitFor()
  await fresh.sees('Landlord')
  // `count` doesn't wait, so it comes after the contact's name is visible. Otherwise it could find
  // nothing just because the screen is still empty.
  expect(await fresh.page.getByText("You didn't save this name").count()).toBe(0)
  await fresh.button('Confirm with Face ID').click()
  await fresh.confirmDevice()
  await fresh.get('tx-confirmed').waitFor()
  // Exactly one transaction has left the address, which is also the baseline for the refused
  // transfer below.
  expect(await transactionCount(address)).toBe(1)

  // Each phone holds one share, which cannot sign without the service's share.
  await world.dev('fault', {
    path: '/api/consumer/v1/consumer/threshold/*',
    status: 403,
    times: 100,
  })
  await old.open()
  await old.get('home-send').click()
  await old.fillTransfer({ network: 'BNB Chain', to: stranger, amount: '0.25' })
  await old.button('Review transfer').click()
  await old.button('Confirm with Face ID').click()
  await old.confirmDevice()
  await old.sees("We're busy right now. Please try again later.")
  // The old phone has confirmed the transfer, yet nothing new reached the chain.
  expect(await transactionCount(address)).toBe(1)
  // The fault allows for 100 requests, and the unused ones would make later tests fail.
  await world.endFaults()
})

/** Shows the screen of one phone to the camera of another. */
async function scanScreen(phone: Phone, other: Phone) {
  await phone.context.grantPermissions(['camera'])
  // The picture is taken once, so the other phone must already show its code when this function is
  // called.
  const picture = (await other.page.screenshot()).toString('base64')
  await phone.page.evaluate(async (data) => {
    const image = new Image()
    image.src = `data:image/png;base64,${data}`
    await image.decode()
    const canvas = Object.assign(document.createElement('canvas'), {
      width: image.width,
      height: image.height,
    })
    const draw = () => canvas.getContext('2d')?.drawImage(image, 0, 0)
    setInterval(draw, 50) // the stream has new frames only while something is drawn
    // Replaces the camera of the current page, so it must happen before the scanner opens, and a
    // page load undoes it.
    navigator.mediaDevices.getUserMedia = async () => canvas.captureStream()
  }, picture)
}

test('the recovery code reveals the keys of every wallet on any phone, also without the service', async () => {
  const eve = await world.phone()
  const code = await eve.signUp('eve@example.com')
  // Signing out and in again on the same phone must not take away its keys: Eve adds a wallet next
  // without restoring anything.
  await eve.get('top-gear').click()
  await eve.get('settings-sign-out').click()
  await eve.button('Log out').last().click()
  await eve.enterEmailCode('eve@example.com')
  await eve.get('home-wallet').click()
  await eve.button('Add Wallet').click()
  await eve.get('onboarding-create').click()
  // Cancelling the device check must leave the wallet uncreated but allow a retry. The retry then
  // creates Wallet 2, which the loop below relies on.
  await eve.get('device-auth-cancel').click()
  await eve.sees('You cancelled this')
  await eve.button('Retry').click()
  await eve.confirmDevice()
  await eve.sees('Wallet 2')
  await eve.sheetsClosed()

  // A banner must not start sending keys to a device: it could belong to an attacker.
  await world.dev('set', { key: 'banners', value: bannersTo(world.origin, ['DeviceLink']) })
  await eve.open()
  await eve.get('banner-1').click()
  // The banner may open the first step of linking, where the user still has to choose to send.
  await eve.get('link-send').waitFor()
  await eve.page.goBack()

  const fresh = await world.phone()
  await fresh.open()
  await fresh.enterEmailCode('eve@example.com')
  await fresh.get('assets-dot').waitFor()
  await fresh.get('tab-assets').click()
  await fresh.button('Use it here').click()
  await fresh.tap('Scan with old phone (recommended)')
  // Read before the scan, to compare it with what the old phone shows. The keys are sent after
  // both phones show the same text.
  const sas = await fresh.get('link-sas').textContent()
  await scanScreen(eve, fresh)
  await eve.get('top-scan').click()
  expect(await eve.get('link-sas').textContent()).toBe(sas)
  await eve.get('link-send-keys').click()
  await eve.confirmDevice()
  await fresh.get('link-received').click()

  // The service is first unreachable and then refuses everything. With two phones and two wallets,
  // the keys are revealed eight times, each time with the one code from sign-up.
  for (const fault of [{ drop: true }, { status: 403 }]) {
    await world.dev('fault', { path: '/api/*', ...fault, times: 1_000_000 })
    for (const phone of [eve, fresh]) {
      await phone.open()
      for (const wallet of [0, 1]) {
        await phone.get('home-wallet').click()
        await phone.get('portfolio').waitFor()
        // The list has one settings button for each wallet, so index 0 opens the first wallet and
        // index 1 the second.
        await phone.page.getByRole('button', { name: 'Settings' }).nth(wallet).click()
        await phone.tap('Security & Backup')
        await phone.get('reveal-keys').click()
        await phone.get('export-code').fill(code)
        await phone.get('export-start').click()
        await phone.confirmDevice()
        await phone.get('key-EVM').waitFor()
        // Returns to the start screen, from where the next round opens the wallet list.
        await phone.open()
      }
    }
    await world.endFaults()
  }
})

/** Confirms in the dialog that the recovery code is written down. */
async function confirmRecoveryCode(phone: Phone) {
  // The code may be displayed on several lines, so a line break separates groups just as a hyphen
  // does.
  const groups = (await phone.get('recovery-code').innerText()).split(/[-\n]/)
  await phone.tap("I've written it down and keep it offline")
  await phone.button('Next').click()
  const prompt = await phone.page.getByText(/^Enter group \d and group \d$/).innerText()
  // The prompt counts groups from 1 and the array from 0. For "Enter group 2 and group 5", field 0
  // gets `groups[1]` and field 1 gets `groups[4]`.
  for (const [field, number] of (prompt.match(/\d/g) ?? []).entries()) {
    await phone.get(`recovery-group-${field}`).fill(groups[Number(number) - 1] ?? '')
  }
  await phone.button('Done').click()
  // The field disappears once the groups are accepted, so callers can go on with the screen below.
  await phone.get('recovery-group-0').waitFor({ state: 'detached' })
}

test('without the old phone and the recovery code, the user can start over with a new wallet', async () => {
  const email = 'gil@example.com'
  const lostPhone = await world.phone()
  const lostCode = await lostPhone.signUp(email)
  const lostAddress = await lostPhone.addressOn('BNB Chain')

  const gil = await world.phone()
  await gil.open()
  await gil.enterEmailCode(email)
  await gil.get('assets-dot').waitFor()
  await gil.get('tab-assets').click()
  await gil.button('Use it here').click()
  await gil.tap('Enter Recovery Code')
  await gil.tap("I don't have a recovery code")
  await gil.sees('What is in Wallet 1 is lost unless you find your old phone.')

  // The new code can't restore a wallet that was added meanwhile. Cancelling creates no wallet.
  await lostPhone.open()
  // The second wallet is added after Gil has read a warning that names just Wallet 1. Starting
  // over on that outdated warning must stop and ask again.
  await lostPhone.get('home-wallet').click()
  await lostPhone.button('Add Wallet').click()
  await lostPhone.get('onboarding-create').click()
  await lostPhone.sees('Wallet 2')
  await gil.get('start-over').click()
  await gil.enterCode(email)
  await gil.confirmDevice()
  await gil.sees('Some wallets still need your old code')
  await gil.button('Cancel').last().click()
  await gil.sheetsClosed()
  await gil.button('Use it here').click()
  await gil.tap('Enter Recovery Code')
  await gil.tap("I don't have a recovery code")
  await gil.confirmDevice()
  // The warning must now name both wallets before Gil can agree to lose them.
  await gil.sees('What is in Wallet 1, Wallet 2 is lost unless you find your old phone.')
  await gil.get('start-over').click()
  await gil.enterCode(email)
  await gil.confirmDevice()
  // Starting over issues a new code. Creating the wallet can take long, hence the timeout of a
  // minute.
  expect(await gil.get('recovery-code').textContent({ timeout: 60_000 })).not.toBe(lostCode)
  await confirmRecoveryCode(gil)
  await gil.get('tab-home').click()
  // A different address shows that this is a new wallet and not the lost one restored.
  expect(await gil.addressOn('BNB Chain')).not.toBe(lostAddress)
})

test('a recovery code shows again until the user confirms it', async () => {
  const dan = await world.phone()
  await dan.open()
  await dan.enterEmailCode('dan@example.com')
  const code = await dan.get('recovery-code').textContent({ timeout: 60_000 })
  await dan.open() // before the user confirms the code
  await dan.confirmDevice()
  // Reopening the app must show the same code, not make a new one, because the user may have
  // written down the first.
  expect(await dan.get('recovery-code').textContent()).toBe(code)
  await confirmRecoveryCode(dan)

  // Going back doesn't confirm the code either.
  await dan.get('top-gear').click()
  await dan.tap('Back Up Recovery Code')
  await dan.tap('Replace Recovery Code')
  await dan.button('Continue').click()
  await dan.enterCode('dan@example.com')
  await dan.confirmDevice()
  // The checkbox appears with the new code. Going back earlier would test leaving the previous
  // step instead.
  await dan.page.getByRole('checkbox').last().waitFor()
  await dan.page.goBack()
  expect(await dan.get('recovery-code').textContent()).not.toBe(code)
  await confirmRecoveryCode(dan)
  await dan.open()
  await dan.get('home-total').waitFor()
  // The home screen is awaited first, since a count of 0 means nothing while the app is still
  // starting.
  expect(await dan.get('recovery-code').count()).toBe(0)
})

test('a recovery code that shows after a reload must be confirmed by entering parts of it', async () => {
  const cat = await world.phone()
  const create = '/api/consumer/v1/consumer/threshold/create'
  // Two requests to create the wallet fail, after which the fault is used up and creating it after
  // the reload works.
  await world.dev('fault', { path: create, status: 503, times: 2 })
  await cat.open()
  await cat.enterEmailCode('cat@example.com')
  await cat.sees("We're busy right now. Please try again later.")

  // The account exists, its wallet doesn't. After a reload, no second e-mail code is needed.
  await cat.open()
  await cat.get('home-sign-up').click()
  await cat.get('onboarding-create').click()
  const groups = (await cat.get('recovery-code').innerText()).split(/[-\n]/)
  // The user can't go on before ticking that the code is written down.
  expect(await cat.button('Next').isDisabled()).toBe(true)
  await cat.tap("I've written it down and keep it offline")
  await cat.button('Next').click()

  const prompt = await cat.page.getByText(/^Enter group \d and group \d$/).innerText()
  const [first = '', second = ''] = (prompt.match(/\d/g) ?? []).map((n) => groups[Number(n) - 1])
  // Both groups are correct but swapped, so accepting them in any order would fail here.
  await cat.get('recovery-group-0').fill(second)
  await cat.get('recovery-group-1').fill(first)
  await cat.button('Done').click()
  await cat.sees('Not quite. Compare with what you wrote and try again')
  // Now in the right order, and one in lower case, which must count as equal.
  await cat.get('recovery-group-0').fill(first.toLowerCase())
  await cat.get('recovery-group-1').fill(second)
  await cat.button('Done').click()
  await cat.get('recovery-group-0').waitFor({ state: 'detached' })
})
