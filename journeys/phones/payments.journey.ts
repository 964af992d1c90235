/*
 * Takes two phones from a new account to a payment in each direction, and then to a second wallet
 * with a recovery phrase. The first test creates the accounts on which the later ones build, so
 * the order of the tests matters.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test } from 'vitest'
import type { NativePhone } from './NativePhone'
import { createAccount, startPhones } from './startPhones'

const { ann, bob, phones } = startPhones()

async function addressOf(phone: NativePhone) {
  await phone.tap('home-receive')
  const address = await phone.reads('receive-address')
  await phone.tap('Back')
  return address
}

/**
 * Pays from the home screen and confirms twice: the first check fails and must leave the transfer
 * open for another try, the second succeeds. The device passes biometrics again afterwards.
 */
async function pay(phone: NativePhone, address = '') {
  await phone.tap('home-send')
  await phone.type('send-to', address)
  await phone.type('send-amount', '0.1')
  await phone.tap('Review transfer')
  const confirm = phone.os === 'ios' ? 'Confirm with Face ID' : 'Confirm with screen lock'
  phone.device.passesBiometrics = false
  await phone.tap(confirm)
  await phone.sees('You cancelled this')
  phone.device.passesBiometrics = true
  await phone.tap(confirm)
  await phone.sees('tx-confirmed')
}

test('the sheet that shows the recovery code blocks screenshots, the home screen allows them', async () => {
  await Promise.all(
    phones.map(async (phone) => {
      await createAccount(phone)
      expect(phone.canBeCaptured('recovery-code')).toBe(false)
      await sleep(3000) // The app must not ask for notification permission above the code.
      await phone.tap('recovery-done')
      // Polled, because the screen may become free for screenshots only some time after the tap.
      await expect.poll(() => phone.canBeCaptured('home-total')).toBe(true)
    }),
  )
})

test('the wallet can pay after a restart', async () => {
  await Promise.all([ann.restart(), bob.restart()])
  // Both addresses are read before anyone pays, since each phone needs the other's and `addressOf`
  // has to start and end on the home screen.
  const [toAnn, toBob] = await Promise.all([ann, bob].map(addressOf))
  await Promise.all([pay(ann, toBob), pay(bob, toAnn)])
})

test('a wallet with a recovery phrase is created on the phone', async () => {
  await Promise.all(
    phones.map(async (phone) => {
      await phone.restart()
      await phone.tap('home-wallet')
      await phone.tap('Add Wallet')
      await phone.tap('Use a recovery phrase or private key')
      await phone.tap('keys-create')
      await phone.sees('Back up your recovery phrase')
    }),
  )
})
