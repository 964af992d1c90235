/*
 * Runs a sign-up, a restore and a payment once on reliable phones to learn the posted API paths,
 * and then once per kind of loss with a fault on each path. The phones of one run share only the
 * email address and the recovery code, which the first phone hands to the second. The faults come
 * from the recorded paths, so a new endpoint is covered as soon as the flow uses it.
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
  // The wait for the confirmation is what makes a payment count as successful here.
  await phone.get('tx-confirmed').waitFor()
  await phone.button('Done').click()
}

/** Signs up, restores the wallet on another phone with the recovery code, and pays from both. */
async function signUpRestoreAndPay(email: string, phones: [Phone, Phone]) {
  const [old, next] = phones
  const recoveryCode = await old.signUp(email)
  await pay(old)
  await next.open()
  await next.enterEmailCode(email)
  await next.get('home-send').click()
  await next.tap('Use it here')
  await next.tap('Enter Recovery Code')
  await next.get('restore-code').fill(recoveryCode)
  await next.get('restore-start').click()
  await next.get('restore-done').click()
  await next.page.goBack()
  await pay(next)
}

test('sign-up, restore and payment succeed if the response to any request is lost', async () => {
  const openPhones = async () => [await world.phone(), await world.phone()] as [Phone, Phone]
  const reliablePhones = await openPhones()
  const paths = new Set<string>()
  for (const { context } of reliablePhones) {
    context.on('request', (request) => {
      // Only the path is kept, without origin and query, because the faults are set by path.
      const { pathname } = new URL(request.url())
      if (request.method() === 'POST' && pathname.startsWith('/api/')) paths.add(pathname)
    })
  }
  await signUpRestoreAndPay('ann@example.com', reliablePhones)
  // These three prove that the recording reached the passkey, the wallet's creation and the
  // signing, so that the faults below can't be set on an empty list.
  for (const endpoint of ['passkey/create', 'threshold/create/agree', 'threshold/ecdsa/finish'])
    expect([...paths]).toContain(`/api/consumer/v1/consumer/${endpoint}`)

  // The browser itself repeats requests after a dropped connection, the app those that a proxy
  // failed.
  for (const loss of [{ drop: true }, { status: 502 }]) {
    for (const path of paths) {
      await world.dev('fault', { method: 'POST', path, after: true, ...loss })
    }
    await signUpRestoreAndPay(`${Object.keys(loss)}@example.com`, await openPhones())
  }
})
