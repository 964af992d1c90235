import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'
import { signedIn } from './signedIn'

const world = new World()
let ann: Phone
const stranger = '0x1111111111111111111111111111111111111111'
const another = stranger.replaceAll('1', '4')

beforeAll(async () => {
  await world.open()
  ann = await world.phone()
  await ann.signUp('ann@example.com')
})
afterAll(() => world.close())
afterEach(() => ann.context.unrouteAll({ behavior: 'ignoreErrors' }))

/** The node of Ethereum answers so where `answerTo` has something to say. */
const nodeSays = (answerTo: (method: string) => object | 'nothing' | undefined) =>
  ann.context.route('**/chain/evm/ETH', async (route) => {
    const { method } = JSON.parse(route.request().postData() ?? '{}')
    const answer = answerTo(method)
    if (answer === 'nothing') await route.abort()
    else if (answer) await route.fulfill({ json: { jsonrpc: '2.0', id: 1, ...answer } })
    else await route.fallback()
  })

async function pay(amount: string, to = stranger) {
  await ann.open()
  await ann.get('home-send').click()
  await ann.fillTransfer({ network: 'Ethereum', token: 'ETH', to, amount })
  await ann.get('send-fee').waitFor()
  await ann.button('Review transfer').click()
  await ann.get('confirm-to').waitFor()
  await ann.button('Confirm with Face ID').click()
  await ann.confirmDevice()
}

const row = (amount: string) =>
  ann.page.getByTestId('history-row').filter({ visible: true, hasText: `−${amount} ETH` })

/** What the history and the coin's own page say of a payment. */
async function stateOf(amount: string, state: string) {
  await ann.get('tab-assets').click()
  await ann.get('assets-history').click()
  await row(amount).filter({ hasText: state }).waitFor()
  expect(await row(amount).count()).toBe(1)
  await ann.page.goBack()
  await ann.get('holding-ETH').click()
  await row(amount).filter({ hasText: state }).waitFor()
  await row(amount).scrollIntoViewIfNeeded()
}

test('a refused payment reads as refused, wherever it stands', async () => {
  await nodeSays((method) => {
    if (method === 'eth_sendRawTransaction') {
      return { error: { message: 'insufficient funds for gas * price + value' } }
    }
    return method === 'eth_getTransactionByHash' ? { result: null } : undefined
  })
  await pay('0.011')
  await ann.sees("You don't have enough for this")
  await ann.open()
  await stateOf('0.011', 'Rejected')
})

test('a payment on its way reads so, and what the app did not live to hear of is shown once', async () => {
  let isSigned = () => {}
  const signed = new Promise<void>((resolve) => {
    isSigned = resolve
  })
  await nodeSays((method) => {
    if (method !== 'eth_sendRawTransaction') return undefined
    isSigned()
    return 'nothing'
  })
  await pay('0.012')
  await signed
  await ann.open()
  await ann.sees(/0\.012 ETH/)
  await ann.button('Got it').click()
  await stateOf('0.012', 'Confirming')
  await ann.page.waitForTimeout(2000) // the key page hears of it as soon as it has started
  await ann.open()
  await ann.page.waitForTimeout(3000)
  expect(await ann.page.getByTestId('alert').count()).toBe(0)
})

test('a payment that is stuck is freed by the same one for a higher fee, and paid once', async () => {
  // The node accepts it and doesn't pass it on.
  await nodeSays((method) =>
    method === 'eth_sendRawTransaction' ? { result: `0x${'ab'.repeat(32)}` } : undefined,
  )
  await pay('0.013', another)
  await ann.get('tx-pending').waitFor()
  await ann.context.unrouteAll()
  await ann.page.waitForTimeout(2000) // as above: until then a reload counts as an interruption

  await ann.open()
  await ann.get('home-send').click()
  await ann.fillTransfer({ network: 'Ethereum', token: 'ETH', to: another, amount: '0.013' })
  await ann.get('send-fee').waitFor()
  await ann.button('Review transfer').click()
  await ann.get('send-acknowledge').waitFor()
  await ann.tap('Replace the first one')
  await ann.get('send-acknowledge').waitFor({ state: 'detached' })
  await ann.button('Confirm with Face ID').click()
  await ann.confirmDevice()
  await ann.get('tx-confirmed').waitFor()
  await ann.sees('Save as contact')
  await ann.open()
  await ann.get('tab-assets').click()
  await ann.get('assets-history').click()
  await row('0.013').first().waitFor()
  expect(await row('0.013').count()).toBe(1)
  expect(await row('0.013').filter({ hasText: 'Confirming' }).count()).toBe(0)
})

test('nobody gets a name by a payment that a stolen session has listed', async () => {
  const { ask } = await signedIn(ann)
  const { addresses } = await ask('rp/v1/rp/me/addresses')
  await ask('consumer/v1/consumer/tx/record', {
    chain: 'ETH',
    txHash: `0x${'cd'.repeat(32)}`,
    fromAddress: addresses[0],
    toAddress: stranger.replaceAll('1', '7'),
    tokenSymbol: 'ETH',
    amountRaw: '0.014',
  })
  await ann.open()
  await ann.get('tab-assets').click()
  await ann.get('assets-history').click()
  await row('0.014').click()
  await ann.get('tx-pending').waitFor()
  await ann.page.waitForTimeout(1000)
  expect(await ann.page.getByText('Save as contact').count()).toBe(0)
})
