import { afterAll, afterEach, beforeAll, expect } from 'vitest'
import { World } from '../harness'
import { NativePhone } from './NativePhone'
import { waitFor } from './waitFor'

/** Gives a test file its own service, Ann's iPhone and Bob's Android phone. */
export function startPhones() {
  const world = new World()
  const ann = new NativePhone(world, 'ios')
  const bob = new NativePhone(world, 'android')
  const phones = [ann, bob]

  beforeAll(async () => {
    await world.open()
    // Phones must use the key pages in their bundle: the service could serve modified ones.
    await world.dev('fault', { path: '/vessik-*', status: 500, times: 1_000_000 })
  })
  afterEach(() => expect(phones.flatMap(({ errors }) => errors)).toEqual([]))
  afterAll(async () => {
    await Promise.all(phones.map((phone) => phone.end()))
    await world.close()
  })
  return { world, ann, bob, phones }
}

/** Creates an account with a wallet, up to the sheet that shows the recovery code. */
export async function createAccount(phone: NativePhone) {
  const email = `${phone.os}@example.com`
  phone.start()
  await phone.tap('home-sign-up')
  await phone.type('proof-email', email)
  // The same sheet also shows and accepts recovery phrases.
  expect(phone.canBeCaptured('proof-email')).toBe(false)
  await phone.tap('proof-send')
  await phone.sees('proof-code')
  await phone.type('proof-code', await phone.world.codeFor(email))
  await phone.sees('recovery-code')
}

export async function signUp(phone: NativePhone) {
  await createAccount(phone)
  await phone.tap('recovery-done')
  await waitFor(
    () => !phone.find('recovery-code') || undefined,
    () => 'The recovery code stays open',
  )
  await phone.sees('home-total')
}

/** Sends a request as the user who is signed in on this phone. */
export async function callApi(phone: NativePhone, path: string, body?: object) {
  const response = await fetch(`${phone.world.origin}/api/${path}`, {
    method: body ? 'POST' : 'GET',
    headers: {
      'content-type': 'application/json',
      authorization: `Bearer ${phone.device.secrets.get('vx_consumer_token')}`,
    },
    body: JSON.stringify(body),
  })
  return response.json()
}
