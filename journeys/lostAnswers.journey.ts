/*
 * Records which API paths a sign-up, a restore and a payment post to, then repeats the same walk
 * with a fault set on each of them. The first walk runs undisturbed and fills `steps`; each later
 * one gets two new phones and a new account. A walk has no result to compare: it succeeds by
 * reaching its end, because a screen that doesn't appear fails the test.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'

const world = new World()
beforeAll(() => world.open())
afterAll(() => world.close())

const stranger = '0x1111111111111111111111111111111111111111'

async function pay(phone: Phone) {
  await phone.get('home-send').click()
  await phone.fillTransfer({ network: 'BNB Chain', to: stranger, amount: '0.25' })
  await phone.button('Review transfer').click()
  await phone.button('Confirm with Face ID').click()
  await phone.confirmDevice()
  await phone.get('tx-confirmed').waitFor()
  await phone.button('Done').click()
}

/** Signs up, goes on with another phone by the recovery code, and pays with both. */
async function walk(email: string, phones: [Phone, Phone]) {
  const [old, fresh] = phones
  const recoveryCode = await old.signUp(email)
  await pay(old)
  await fresh.open()
  await fresh.enterEmailCode(email)
  await fresh.get('home-send').click()
  await fresh.tap('Use it here')
  await fresh.tap('Enter Recovery Code')
  await fresh.get('restore-code').fill(recoveryCode)
  await fresh.get('restore-start').click()
  await fresh.get('restore-done').click()
  await fresh.page.goBack()
  await pay(fresh)
}

test('a lost answer at each step of a sign-up, a restore and a payment is noticed by nobody', async () => {
  const phones = async () => [await world.phone(), await world.phone()] as [Phone, Phone]
  const undisturbed = await phones()
  const steps = new Set<string>()
  for (const { context } of undisturbed) {
    // The listeners must be in place before the walk starts, or its first requests would be
    // missing. The set keeps a path once, although both phones may post to it.
    context.on('request', (request) => {
      const { pathname } = new URL(request.url())
      if (request.method() === 'POST' && pathname.startsWith('/api/')) steps.add(pathname)
    })
  }
  await walk('ann@example.com', undisturbed)
  // If the recording missed steps, the loops below would set too few faults and still pass.
  for (const step of ['passkey/create', 'threshold/create/agree', 'threshold/ecdsa/finish'])
    expect([...steps]).toContain(`/api/consumer/v1/consumer/${step}`)

  // The browser repeats what a broken line lost, and the app what a proxy did.
  for (const loss of [{ drop: true }, { status: 502 }]) {
    for (const path of steps) {
      await world.dev('fault', { method: 'POST', path, after: true, ...loss })
    }
    // The one key of `loss` becomes the name of the account, `drop` or `status`, so no walk signs
    // up with an address that is already taken.
    await walk(`${Object.keys(loss)}@example.com`, await phones())
  }
})
