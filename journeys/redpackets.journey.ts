import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'
import { signedIn } from './signedIn'

const world = new World()
let ann: Phone
let bob: Phone
let annsAddress: string
let convId: number

async function addressOf({ ask }: Awaited<ReturnType<typeof signedIn>>): Promise<string> {
  return (await ask('rp/v1/rp/me/addresses')).addresses[0]
}

async function coinsOf(address: string): Promise<number> {
  const call = { jsonrpc: '2.0', id: 1, method: 'eth_getBalance', params: [address, 'latest'] }
  const answer = await fetch(`${world.origin}/chain/evm/BSC`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(call),
  })
  return Number(BigInt((await answer.json()).result)) / 1e18
}

/** Ann's with Bob, as a tap on a notification opens it. */
async function openChat() {
  await ann.page.waitForFunction(() => window.__zelvianFake?.push) // loaded after the first screen
  await ann.page.evaluate(
    (payload) => {
      const push = window.__zelvianFake?.push as { tap(payload: object): void }
      push.tap(payload)
    },
    { kind: 'im_message', convId },
  )
  await ann.get('chat-input').waitFor()
}

/** In the direct chat, up to the last look at the packet. */
async function compose(amount: string) {
  await ann.button('More').last().click()
  await ann.tap('Red packet')
  await ann.get('redpacket-amount').fill(amount)
  await ann.button('Next').click()
  await ann.get('redpacket-total').waitFor()
}

beforeAll(async () => {
  await world.open()
  ;[ann, bob] = await Promise.all([world.phone(), world.phone()])
  await Promise.all([ann.signUp('ann@example.com'), bob.signUp('bob@example.com')])
  const { userId: peerUserId } = await signedIn(bob)
  const asAnn = await signedIn(ann)
  annsAddress = await addressOf(asAnn)
  convId = (await asAnn.ask('im/v1/im/conversations', { type: 'single', peerUserId })).convId
  await ann.get('tab-home').waitFor()
  await openChat()
})
afterAll(() => world.close())

test('a friend grabs through the link what was paid for, and withdraws it to the wallet', async () => {
  await compose('0.2')
  const created = ann.page.waitForResponse((answer) => answer.url().endsWith('/rp/packets'))
  await ann.doubleTap('Confirm and send')
  const { code } = (await (await created).json()).packet
  await ann.confirmDevice()
  await ann.sees('Red packet sent', 60_000)
  await ann.button('Done').click()

  const asBob = await signedIn(bob)
  const address = await addressOf(asBob)
  const before = await coinsOf(address)
  await bob.open(`/rp/${code.toLowerCase()}`)
  await bob.get('redpacket-grab').click()
  await expect.poll(() => bob.get('redpacket-share').textContent()).toBe('0.2 BNB')
  // The first money of a newcomer comes without a coin for the network fee.
  const noCoin = { enough: false, feeDisplay: '0.0002', nativeSymbol: 'BNB' }
  await bob.context.route('**/claims/preflight*', (route) => route.fulfill({ json: noCoin }))
  await bob.button('Withdraw').click()
  await bob.sees('We pay the network fee for you')
  // A service that was broken into has the wallet give its dollars away.
  const theClaim = /\/rp\/claims\/\d+$/
  await bob.context.route(theClaim, async (route) => {
    const json = await (await route.fetch()).json()
    const data = `0xa9059cbb${'0'.repeat(24)}${'ab'.repeat(20)}${'1'.padStart(64, '0')}`
    const to = '0x55d398326f99059fF775485246999027B3197955'
    Object.assign(json.claim.voucher.call, { to, data })
    await route.fulfill({ json })
  })
  await bob.button('Sign and withdraw').click()
  await bob.sees(/Nothing was signed/)
  await bob.context.unroute(theClaim)
  const underWay = await asBob.ask('rp/v1/rp/me/balances')
  await bob.doubleTap('Sign and withdraw')
  await bob.confirmDevice()
  await bob.get('withdrawal-done').waitFor({ timeout: 60_000 })
  expect((await coinsOf(address)) - before).toBeCloseTo(0.2, 2)

  // The money arrived after the list was read: whoever goes on from there sees that it did.
  await bob.context.route('**/me/balances', (route) => route.fulfill({ json: underWay }))
  await bob.button('Done').click()
  await bob.closed()
  await bob.button('Continue').click()
  await bob.get('withdrawal-done').waitFor()
  expect(await bob.get('withdrawal-amount').textContent()).toBe('0.2 BNB')
  await bob.context.unroute('**/me/balances')
  await bob.open(`/rp/${code}`)
  await bob.sees('Withdrawn to your wallet')
})

test('a payment whose answer was lost fills its packet', async () => {
  const before = await coinsOf(annsAddress)
  await compose('0.3')
  // The node takes the transaction, but nobody hears of it.
  await ann.context.route('**/chain/evm/BSC', async (route) => {
    const call = route.request().postData() ?? ''
    if (call.includes('eth_sendRawTransaction')) await route.fetch()
    if (/eth_(sendRawTransaction|getTransactionByHash)/.test(call)) {
      return route.fulfill({ status: 503 })
    }
    return route.continue()
  })
  await ann.button('Confirm and send').click()
  await ann.confirmDevice()
  await ann.sees('Red packet sent', 60_000)
  // The app may be asking at this moment.
  await ann.context.unrouteAll({ behavior: 'ignoreErrors' })
  expect(before - (await coinsOf(annsAddress))).toBeCloseTo(0.3, 2)
})

test('a newcomer sees what a link promises, keeps the recovery code, and finds the packet again', async () => {
  const { items } = await (await signedIn(ann)).ask('rp/v1/rp/me/sent')
  const carla = await world.phone()
  await carla.open(`/rp/${items[0].code}`)
  await carla.sees('0.3 BNB')
  const signIn = carla.get('redpacket-grab')
  await carla.enterEmailCode('carla@example.com', signIn)
  await carla.get('recovery-code').waitFor({ timeout: 60_000 })
  expect(await carla.covers('redpacket-sheet', 'recovery-code')).toBe(false)
  expect(await carla.page.getByTestId('redpacket-sheet').count()).toBe(0)
  await carla.get('recovery-done').click()
  await carla.get('redpacket-sheet').waitFor()
  await carla.sees('0.3 BNB')
})
