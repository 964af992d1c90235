import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'

const world = new World()
beforeAll(() => world.open())
afterAll(() => world.close())

const stranger = '0x1111111111111111111111111111111111111111'

/** How many transactions an address has sent, asked at the chain itself. */
async function sentFrom(address: string): Promise<number> {
  const answer = await fetch(`${world.origin}/chain/evm/BSC`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({
      jsonrpc: '2.0',
      id: 1,
      method: 'eth_getTransactionCount',
      params: [address, 'latest'],
    }),
  })
  return Number(((await answer.json()) as { result: string }).result)
}

test('a second phone can only look, until the recovery code brings the key', async () => {
  const [old, fresh] = [await world.phone(), await world.phone()]
  const recoveryCode = await old.signUp('ann@example.com')
  const address = await old.addressOn('BNB Chain')

  await fresh.open()
  await fresh.enterEmailCode('ann@example.com')
  await fresh.get('home-send').click()
  await fresh.fillTransfer({ network: 'BNB Chain', to: stranger, amount: '0.25' })
  expect(await fresh.button('View only on this device').isDisabled()).toBe(true)

  await fresh.tap('Enable here')
  await fresh.tap('Enter Recovery Code')
  await fresh.proveEmail('ann@example.com')
  await fresh.get('restore-code').fill('AAAA-BBBB-CCCC-DDDD-EEEE-FFFF')
  await fresh.get('restore-start').click()
  await fresh.sees('Check that the recovery code is correct, or try again.')
  await fresh.button('Retry').click()
  await fresh.get('restore-code').fill(recoveryCode.toLowerCase().replaceAll('-', ' '))
  await fresh.get('restore-start').click()
  await fresh.confirmDevice()
  await fresh.get('restore-done').click()

  await fresh.button('Review transfer').click()
  await fresh.button('Confirm with Face ID').click()
  await fresh.confirmDevice()
  await fresh.get('tx-confirmed').waitFor()
  expect(await sentFrom(address)).toBe(1)

  // Each phone holds one share; without the service's share there is no signature.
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
  await old.sees('The service is busy right now. Please try again later.')
  expect(await sentFrom(address)).toBe(1)
  await world.endFaults()
})

/** Proves to the dialog that the code was written down. */
async function keepCode(phone: Phone) {
  const groups = (await phone.get('recovery-code').innerText()).split('-')
  await phone.tap('I wrote the recovery code down and keep it offline')
  await phone.button('Next').click()
  const asked = await phone.page.getByText(/^Enter group \d and group \d$/).innerText()
  for (const [field, number] of (asked.match(/\d/g) ?? []).entries()) {
    await phone.get(`recovery-group-${field}`).fill(groups[Number(number) - 1] ?? '')
  }
  await phone.button('Done').click()
  await phone.get('recovery-group-0').waitFor({ state: 'detached' })
}

test('a recovery code that nobody got to see is shown again', async () => {
  const dan = await world.phone()
  await dan.open()
  await dan.enterEmailCode('dan@example.com')
  const code = await dan.get('recovery-code').textContent({ timeout: 60_000 })
  await dan.open() // the app was closed over it
  expect(await dan.get('recovery-code').textContent()).toBe(code)
  await keepCode(dan)

  // Back is no answer either.
  await dan.get('top-gear').click()
  await dan.tap('Back Up Recovery Code')
  await dan.tap('Replace Recovery Code')
  await dan.button('Continue').click()
  await dan.page.getByPlaceholder('Enter the code').fill(await world.codeFor('dan@example.com'))
  await dan.page.getByRole('checkbox').last().waitFor()
  await dan.page.goBack()
  expect(await dan.get('recovery-code').textContent()).not.toBe(code)
  await keepCode(dan)
  await dan.open()
  await dan.get('home-total').waitFor()
  expect(await dan.get('recovery-code').count()).toBe(0)
})

test('a code made after sign-up must be proven to be written down', async () => {
  const cat = await world.phone()
  const create = '/api/consumer/v1/consumer/threshold/create'
  await world.dev('fault', { path: create, status: 503 })
  await cat.open()
  await cat.enterEmailCode('cat@example.com')
  await cat.sees('The service is busy right now. Please try again later.')

  // The account is there, its wallet is not.
  await cat.open()
  await cat.enterEmailCode('cat@example.com')
  await cat.get('onboarding-create').click()
  await cat.confirmDevice()
  const groups = (await cat.get('recovery-code').innerText()).split('-')
  expect(await cat.button('Next').isDisabled()).toBe(true)
  await cat.tap('I wrote the recovery code down and keep it offline')
  await cat.button('Next').click()

  const asked = await cat.page.getByText(/^Enter group \d and group \d$/).innerText()
  const [first = '', second = ''] = (asked.match(/\d/g) ?? []).map((n) => groups[Number(n) - 1])
  await cat.get('recovery-group-0').fill(second)
  await cat.get('recovery-group-1').fill(first)
  await cat.button('Done').click()
  await cat.sees('Not quite. Compare with what you wrote and try again')
  await cat.get('recovery-group-0').fill(first.toLowerCase())
  await cat.get('recovery-group-1').fill(second)
  await cat.button('Done').click()
  await cat.get('recovery-group-0').waitFor({ state: 'detached' })
})
