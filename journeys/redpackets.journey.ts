/*
 * Sends red packets from a chat, claims them through their links and withdraws them, with the
 * app's requests answered late, wrongly or not at all. The setup signs in Ann and Bob and opens
 * their chat on Ann's phone, where the first two tests compose their packets. The order of the
 * tests matters: the last one opens the packet that the second one paid for. Balances are read
 * directly from the chain, so the tests don't depend on what the app or the service claims.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { getSession } from './getSession'
import { type Phone, World } from './harness'

const world = new World()
let ann: Phone
let bob: Phone
let annsAddress: string
let convId: number

async function addressOf({ callApi }: Awaited<ReturnType<typeof getSession>>): Promise<string> {
  return (await callApi('rp/v1/rp/me/addresses')).addresses[0]
}

async function balanceOf(address: string): Promise<number> {
  const call = { jsonrpc: '2.0', id: 1, method: 'eth_getBalance', params: [address, 'latest'] }
  const response = await fetch(`${world.origin}/chain/evm/BSC`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(call),
  })
  // The balance is a hexadecimal number of the coin's smallest unit, 10^18 to a coin.
  // `0x2c68af0bb140000` is 0.2. The conversion to `Number` rounds, so compare results with a
  // tolerance.
  return Number(BigInt((await response.json()).result)) / 1e18
}

/** Opens Ann's chat with Bob by tapping a notification. */
async function openChat() {
  await ann.page.waitForFunction(() => window.__zelvianFake?.push) // loaded after the first screen
  await ann.page.evaluate(
    (payload) => {
      // Delivers the tap as the phone's push plugin would, with the conversation to open in its
      // payload.
      const push = window.__zelvianFake?.push as { tap(payload: object): void }
      push.tap(payload)
    },
    { kind: 'im_message', convId },
  )
  await ann.get('chat-input').waitFor()
}

/** Enters a red packet in the chat with Bob, and opens its confirmation. */
async function compose(amount: string) {
  await ann.button('More').last().click()
  await ann.tap('Red packet')
  await ann.get('redpacket-amount').fill(amount)
  await ann.button('Next').click()
  await ann.get('redpacket-total').waitFor()
}

beforeAll(async () => {
  await world.openWithAccounts()
  ;[ann, bob] = await Promise.all([world.phoneOf('ann'), world.phoneOf('bob')])
  const { userId: peerUserId } = await getSession(bob)
  const asAnn = await getSession(ann)
  annsAddress = await addressOf(asAnn)
  // The conversation must exist and its id be stored before `openChat`, which puts the id into the
  // notification.
  convId = (await asAnn.callApi('im/v1/im/conversations', { type: 'single', peerUserId })).convId
  await ann.get('tab-home').waitFor()
  await openChat()
})
afterAll(() => world.close())

test('a friend claims a red packet through its link and withdraws it to the wallet', async () => {
  await compose('0.2')
  // Waiting starts before the tap, so that the response with the packet's code can't be missed.
  const created = ann.page.waitForResponse((response) => response.url().endsWith('/rp/packets'))
  // A double tap must not pay for two packets.
  await ann.doubleTap('Confirm and send')
  const { code } = (await (await created).json()).packet
  await ann.confirmDevice()
  await ann.sees('Red packet sent', 60_000)
  await ann.button('Done').click()

  const asBob = await getSession(bob)
  const address = await addressOf(asBob)
  const before = await balanceOf(address)
  await bob.open(`/rp/${code.toLowerCase()}`)
  await bob.get('redpacket-grab').click()
  await expect.poll(() => bob.get('redpacket-share').textContent()).toBe('0.2 BNB')
  // Some services don't know the network fee in dollars.
  let preflight: object = { enough: true, nativeSymbol: 'BNB' }
  // The handler reads `preflight` at each request. Assigning a new object later changes the answer
  // without a new route.
  await bob.context.route('**/claims/preflight*', (route) => route.fulfill({ json: preflight }))
  await bob.button('Withdraw').click()
  await bob.sees(/need a little BNB/)
  await bob.button('Close').last().click()
  await bob.sheetsClosed()
  // New users have no coins for the network fee.
  preflight = { enough: false, feeDisplay: '0.0002', nativeSymbol: 'BNB' }
  await bob.button('Withdraw').click()
  await bob.sees('We pay the network fee for you')
  // A compromised service must not get a transfer of the wallet's tokens signed.
  const claimPath = /\/rp\/claims\/\d+$/
  let openClaim = {}
  await bob.context.route(claimPath, async (route) => {
    const json = await (await route.fetch()).json()
    // Kept from before the withdrawal, to be shown again at the end as a claim that is still open.
    openClaim = { ...json.claim }
    // The call data is a selector and two words of 64 hexadecimal digits: a 20-byte address with
    // 24 zeros in front, and the amount 1.
    const data = `0xa9059cbb${'0'.repeat(24)}${'ab'.repeat(20)}${'1'.padStart(64, '0')}`
    const to = '0x55d398326f99059fF775485246999027B3197955'
    Object.assign(json.claim.voucher.call, { to, data })
    await route.fulfill({ json })
  })
  await bob.button('Sign and withdraw').click()
  // The phone must refuse by itself, before asking for any confirmation.
  await bob.sees(/Nothing was signed/)
  await bob.context.unroute(claimPath)
  // Remembers the list while the withdrawal is pending, to replay it after the money has arrived.
  const pendingBalances = await asBob.callApi('rp/v1/rp/me/balances')
  await bob.doubleTap('Sign and withdraw')
  await bob.confirmDevice()
  await bob.get('withdrawal-done').waitFor({ timeout: 60_000 })
  // Passes if the difference is within 0.005 of 0.2. A second payout from the double tap would
  // make it about 0.4.
  expect((await balanceOf(address)) - before).toBeCloseTo(0.2, 2)

  // The money arrived after the list was loaded. Continuing from the old entry shows the finished
  // withdrawal.
  await bob.context.route('**/me/balances', (route) => route.fulfill({ json: pendingBalances }))
  await bob.button('Done').click()
  await bob.sheetsClosed()
  await bob.button('Continue').click()
  await bob.get('withdrawal-done').waitFor()
  expect(await bob.get('withdrawal-amount').textContent()).toBe('0.2 BNB')

  // The claim now names Ann's address, which Bob's wallet can't be paid at, so the app must ask
  // for another wallet.
  const othersClaim = { claim: { ...openClaim, address: annsAddress } }
  await bob.context.route(claimPath, (route) => route.fulfill({ json: othersClaim }))
  await bob.button('Done').click()
  await bob.sheetsClosed()
  await bob.button('Continue').click()
  await bob.sees(/Switch to the wallet with that address/)
  await bob.context.unroute(claimPath)
  await bob.context.unroute('**/me/balances')
  // Some services name the sender only in the packet's details.
  await bob.context.route('**/by-code/*', async (route) => {
    // Takes `sender` out of the response and passes on the rest.
    const { sender: _, ...json } = await (await route.fetch()).json()
    await route.fulfill({ json })
  })
  await bob.open(`/rp/${code}`)
  await bob.sees('Withdrawn to your wallet')
  await bob.sees(/'s red packet$/)
})

test('a payment whose response is lost still funds its red packet', async () => {
  const before = await balanceOf(annsAddress)
  await compose('0.3')
  // The node receives the transaction, but its responses are lost.
  await ann.context.route('**/chain/evm/BSC', async (route) => {
    const call = route.request().postData() ?? ''
    // Forwards the transaction to the node but drops the answer, so the payment happens while the
    // app sees an error.
    if (call.includes('eth_sendRawTransaction')) await route.fetch()
    // Looking up the transaction by its hash fails as well, so the app can't learn the outcome
    // that way. Other calls still reach the node.
    if (/eth_(sendRawTransaction|getTransactionByHash)/.test(call)) {
      return route.fulfill({ status: 503 })
    }
    return route.continue()
  })
  await ann.button('Confirm and send').click()
  await ann.confirmDevice()
  await ann.sees('Red packet sent', 60_000)
  // Some requests may still be pending.
  await ann.context.unrouteAll({ behavior: 'ignoreErrors' })
  // Paying again after the lost response would cost 0.6 instead of 0.3. The tolerance of 0.005
  // leaves room for the network fee.
  expect(before - (await balanceOf(annsAddress))).toBeCloseTo(0.3, 2)
})

test('a new user opens a link, signs up with a recovery code, and returns to the red packet', async () => {
  // The first entry must be the packet of 0.3 BNB from the previous test, which nobody has claimed
  // yet.
  const { items } = await (await getSession(ann)).callApi('rp/v1/rp/me/sent')
  const carla = await world.phone()
  await carla.open(`/rp/${items[0].code}`)
  await carla.sees('0.3 BNB')
  const signIn = carla.get('redpacket-grab')
  await carla.enterEmailCode('carla@example.com', signIn)
  await carla.get('recovery-code').waitFor({ timeout: 60_000 })
  // The new user must be able to read the recovery code, so the red packet has to give way until
  // the code is dismissed.
  expect(await carla.covers('redpacket-sheet', 'recovery-code')).toBe(false)
  expect(await carla.page.getByTestId('redpacket-sheet').count()).toBe(0)
  await carla.get('recovery-done').click()
  // The packet returns by itself, without opening the link again.
  await carla.get('redpacket-sheet').waitFor()
  await carla.sees('0.3 BNB')
})
