/*
 * Checks in the Chinese version, on a small screen, which transfers the app refuses, which it lets
 * through after a warning, and how it recovers from failures. Before each test the app restarts
 * and opens the send form, but balances, risky addresses and contacts stay in the shared world.
 * The order therefore matters: the amount test needs the initial 0.5 ETH, and the one after it
 * adds 1 ETH. The only payment that goes through is 0.25 BNB, near the end.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type Phone, World } from './harness'
import { bannersTo } from './routes'

const world = new World()
let ann: Phone

beforeAll(async () => {
  await world.openWithAccounts()
  ann = await world.phoneOf('ann', { width: 360, height: 640, language: 'zh' })
})
afterAll(() => world.close())

beforeEach(async () => {
  await ann.open()
  await ann.get('home-send').click()
})

const stranger = '0x1111111111111111111111111111111111111111'
/**
 * Stands for the whole confirmation. Making a locator doesn't wait, so callers can either wait for
 * the sheet or count that there is none.
 */
const sheet = () => ann.page.getByTestId('confirm-to')

/** Reads the wallet's own address on the receive screen, and returns to the send screen. */
async function readOwnAddress() {
  // Expects the send screen to be open, as `beforeEach` leaves it. The first Back leaves that
  // screen, the second the receive screen.
  await ann.page.goBack()
  const ownAddress = await ann.addressOn('Ethereum')
  await ann.page.goBack()
  await ann.get('home-send').click()
  return ownAddress
}

test('a wrong or dangerous recipient is refused before signing', async () => {
  const scam = '0x2222222222222222222222222222222222222222'
  await world.dev('set', {
    key: 'riskyAddresses',
    value: { [scam]: { level: 'block', code: 'scam', message: '该地址被多次举报诈骗' } },
  })
  const malformed = '地址格式不对,请检查是否完整复制。'
  const tokenContract = '该地址是代币合约地址,不是收款地址,转入将永久无法找回。'
  // `stranger` has 42 characters, so without its first one it is too short for Ethereum. In full
  // it is well-formed there but not on the other four networks; Sui, for example, wants 66
  // characters.
  const recipients = [
    ['Ethereum', stranger.slice(1), `${malformed}EVM 地址以 0x 开头,共 42 位。`],
    ['Ethereum', '0xdAC17F958D2ee523a2206206994597C13D831ec7', tokenContract],
    ['Ethereum', `0x${'0'.repeat(36)}dEaD`, '该地址是烧币/黑洞地址,转入将被永久销毁。'],
    ['Ethereum', scam, '该地址被多次举报诈骗'],
    ['Tron', stranger, `${malformed}Tron 地址以 T 开头,共 34 位。`],
    ['Solana', stranger, `${malformed}Solana 地址由 32 到 44 位字母和数字组成。`],
    ['Sui', stranger, `${malformed}Sui 地址以 0x 开头,共 66 位。`],
    ['Bitcoin', stranger, `${malformed}比特币地址以 bc1、1 或 3 开头。`],
  ] as const
  for (const [network, to, sentence] of recipients) {
    await ann.fillTransfer({ network, to, amount: '0.001' })
    await ann.button('审核转账').click()
    await ann.sees(sentence)
    // `count` doesn't wait, so the refusal must be visible first. Otherwise this would pass while
    // the recipient is still being checked. The second argument names the failing row.
    expect(await sheet().count(), sentence).toBe(0)
  }
})

test('a doubtful recipient must be confirmed with a checkbox', async () => {
  const contract = '0x3333333333333333333333333333333333333333'
  // Level `warn` lets the confirmation open but asks for the checkbox, whereas `block` in the test
  // above keeps it from opening.
  await world.dev('set', {
    key: 'riskyAddresses',
    value: { [contract]: { level: 'warn', code: 'contract_generic' } },
  })
  // An attacker with a stolen session saves their own address under a friend's name.
  const thief = '0x4444444444444444444444444444444444444444'
  // Listening starts before the navigation, because `waitForRequest` misses requests already sent.
  // The app's own request then supplies the URL and the authorization for `saveAsMum`.
  const contactsRequest = ann.page.waitForRequest('**/consumer/contacts')
  const ownAddress = await readOwnAddress()
  const { authorization = '' } = (await contactsRequest).headers()
  const url = (await contactsRequest).url()
  // Posts straight to the service, so the phone has no record of having saved this name itself.
  // That is what the warning below depends on.
  const saveAsMum = async (address: string) => {
    const { status } = await fetch(url, {
      method: 'POST',
      headers: { authorization, 'content-type': 'application/json' },
      body: JSON.stringify({ name: '妈妈', address, chainFamily: 'EVM' }),
    })
    expect(status).toBe(200)
  }
  await saveAsMum(thief)
  await ann.page.goBack()
  // They also rename an address that the user saved on this phone.
  const shop = '0x5555555555555555555555555555555555555555'
  await ann.get('home-more').click()
  await ann.get('more-contacts').click()
  await ann.page.getByLabel('备注名(可选)').fill('商店')
  await ann.page.getByLabel('地址', { exact: true }).fill(shop)
  await ann.button('添加联系人').click()
  await ann.sees('商店')
  await saveAsMum(shop)
  await ann.page.goBack()
  await ann.get('home-send').click()
  for (const to of [thief, shop]) {
    await ann.fillTransfer({ network: 'Ethereum', to, amount: '0.001' })
    await ann.button('审核转账').click()
    await sheet().waitFor()
    await ann.sees('这个名字不是在这台手机上存的')
    // This warning only informs. Signing is possible without a checkbox, unlike with the warnings
    // in the next loop.
    expect(await ann.button('用 Face ID 确认').isEnabled()).toBe(true)
    await ann.button('关闭').last().click()
    await ann.sheetsClosed()
  }
  // The own address is given in lower case, so it must be recognized whatever the case of its
  // letters.
  const warnings = [
    [ownAddress.toLowerCase(), '收款地址就是你当前钱包自己的地址,确认要转给自己吗?'],
    [contract, '该地址是一个合约地址,不是普通钱包地址,请确认对方要求向合约转账。'],
  ] as const
  for (const [to, warning] of warnings) {
    await ann.fillTransfer({ network: 'Ethereum', to, amount: '0.001' })
    await ann.button('审核转账').click()
    await sheet().waitFor()
    await ann.sees(warning)
    const confirm = ann.button('用 Face ID 确认')
    expect(await confirm.isDisabled()).toBe(true)
    await ann.get('send-acknowledge').click()
    await expect.poll(() => confirm.isEnabled()).toBe(true)
    await ann.button('关闭').last().click()
    await ann.sheetsClosed()
  }

  // Names picked from the address book have the same warning, even if all other requests for the
  // list fail.
  let requestCount = 0
  // Requests 1 and 2 are the first attempt and its retry, and both fail. Request 3, sent for the
  // address book, goes through. Later ones get no answer.
  await ann.page.route('**/consumer/contacts', async (route) => {
    requestCount += 1
    if (requestCount < 3) await route.abort() // each request is retried once
    if (requestCount === 3) await route.continue()
  })
  await ann.open()
  await ann.get('home-send').click()
  await ann.get('send-amount').fill('0.001')
  // Both failures must be used up before the address book opens, or its own request would be among
  // those aborted.
  await expect.poll(() => requestCount).toBe(2)
  await ann.tap('地址簿')
  await ann.tap('妈妈')
  await ann.sheetsClosed()
  await ann.button('审核转账').click()
  await sheet().waitFor()
  await ann.sees('这个名字不是在这台手机上存的')
  // Ends the interception, so that contacts load normally after the next restart.
  await ann.page.unrouteAll({ behavior: 'ignoreErrors' })

  // Sending an NFT needs the same confirmation.
  await world.dev('set', { key: 'banners', value: bannersTo(world.origin, ['SendNft']) })
  // The restart loads the banner just set, which has ID 1. The recipient below is still marked
  // `warn` from the start of this test.
  await ann.open()
  await ann.get('banner-1').click()
  await ann.get('screen-SendNft').getByRole('textbox').fill(contract)
  await ann.button('转出').click()
  const checkbox = ann.page.getByRole('checkbox')
  await checkbox.waitFor()
  expect(await ann.button('确认并签名').isDisabled()).toBe(true)
  await checkbox.click()
  await expect.poll(() => ann.button('确认并签名').isEnabled()).toBe(true)
})

test('an amount is refused if it exceeds the balance, leaves no fee or is below the minimum', async () => {
  // With a decimal comma this is 0.51, which is 0.01 more than the balance. The form refuses it
  // before any confirmation opens.
  await ann.fillTransfer({ network: 'Ethereum', to: stranger, amount: '0,51' })
  await ann.sees('余额不足,可用 0.5 ETH')
  expect(await ann.button('审核转账').isDisabled()).toBe(true)

  const bitcoin = 'bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4'
  // These amounts are within the balance, so they are refused only after the button in the
  // confirmation is pressed. Sending 0.5 of 0.5 ETH leaves nothing for the fee, and 0.000009 BTC
  // is 900 satoshis where 1,000 are needed.
  const refused = [
    [
      'Ethereum',
      stranger,
      '0.5',
      /^需为网络手续费预留约 0\.000\d+ ETH · 请把金额降到 0\.499\d+ ETH 以内$/,
    ],
    ['Bitcoin', bitcoin, '0.000009', /^转账金额太小,本次至少需 0\.00001 BTC$/],
  ] as const
  for (const [network, to, amount, sentence] of refused) {
    await ann.fillTransfer({ network, to, amount })
    // The fee must be in the coin of the chosen network. Without the filter, the ETH fee of the
    // previous round could end the wait too early.
    await ann
      .get('send-fee')
      .filter({ hasText: network === 'Bitcoin' ? 'BTC' : 'ETH' })
      .waitFor()
    await ann.button('审核转账').click()
    await ann.button('用 Face ID 确认').click()
    await ann.sees(sentence)
    await ann.button('关闭').last().click()
    await ann.sheetsClosed()
  }
})

test('the confirmation closes if the maximum amount changes, and stays closed if the recipient does', async () => {
  const ownAddress = await readOwnAddress()
  await ann.fillTransfer({ network: 'Ethereum', to: stranger, amount: '' })
  await ann.tap('MAX')
  await expect.poll(() => ann.get('send-amount').inputValue()).toMatch(/^0\.499/)
  await ann.button('审核转账').click()
  await sheet().waitFor()
  // The balance grows from 0.5 to 1.5 ETH, so the maximum after the fee moves from 0.499… to
  // 1.499…. The open confirmation shows the old amount and has to close.
  await world.dev('fund', { chain: 'ETH', address: ownAddress, amount: '1' })
  await ann.sheetsClosed()
  await expect.poll(() => ann.get('send-amount').inputValue()).toMatch(/^1\.499/)

  // Changing the coin clears a maximum amount.
  await ann.get('pick-network').click()
  await ann.tap('BNB Chain')
  await ann.sheetsClosed()
  await ann.get('send-fee').filter({ hasText: 'BNB' }).waitFor()
  expect(await ann.get('send-amount').inputValue()).toBe('')
  await ann.fillTransfer({ network: 'Ethereum', to: stranger, amount: '0.2' })

  // Changes the recipient while the previous one is being checked.
  const precheck = '/api/consumer/v1/consumer/address/precheck'
  // `hold` keeps the check unanswered until `release`, which leaves time to replace the
  // recipient's ones with fours.
  await world.dev('fault', { path: precheck, hold: true })
  const late = ann.page.waitForResponse(`**${precheck}`)
  await ann.button('审核转账').click()
  await ann.get('send-to').fill(stranger.replaceAll('1', '4'))
  await world.release()
  // The outdated answer must have arrived in full and the button be usable again. Only then does a
  // missing sheet show that the answer was ignored.
  await (await late).finished()
  await expect.poll(() => ann.button('审核转账').isEnabled()).toBe(true)
  expect(await sheet().count()).toBe(0)
})

test('after a failure the form keeps its values, and the next attempt succeeds', async () => {
  await ann.fillTransfer({ network: 'BNB Chain', to: stranger, amount: '0.25' })
  expect(
    await ann.page
      .getByText(/^≈ [\d.]+ (BTC|ETH)$/)
      .filter({ visible: true })
      .count(),
  ).toBe(0)
  await world.dev('fault', { path: '/api/consumer/v1/consumer/address/precheck', status: 503 })
  await ann.button('审核转账').click()
  await ann.sees('暂时无法核对收款地址,请自行确认无误;签名需 Face ID。')
  // The locator is resolved anew at each use, so it serves the three attempts below: one
  // cancelled, one without a chain node and one that succeeds.
  const confirm = ann.button('用 Face ID 确认')

  await confirm.click()
  await ann.get('device-auth-cancel').click()
  await ann.sees('你取消了操作')

  // Only this chain's node fails, and often enough to outlast automatic retries.
  await world.dev('fault', { path: '/chain/evm/BSC', status: 503, times: 100 })
  await confirm.click()
  await ann.confirmDevice()
  await ann.sees('连不上区块链节点,请稍后重试')
  await world.endFaults()

  expect(await ann.get('send-amount').inputValue()).toBe('0.25')
  await confirm.click()
  await ann.confirmDevice()
  await ann.get('tx-confirmed').waitFor()
  await ann.sees('−0.25 BNB')
})

test('without the service the app shows cached balances and refuses to sign', async () => {
  // Set before the restart, so the total shown afterwards can only come from data saved on the
  // phone.
  for (const path of ['/api/*', '/chain/*']) {
    await world.dev('fault', { path, status: 502, times: 10_000 })
  }
  await ann.open()
  await expect.poll(() => ann.get('home-total').textContent()).toMatch(/^\$\d\d,\d{3}/)
  await ann.get('home-send').click()
  await ann.fillTransfer({ network: 'Ethereum', to: stranger, amount: '0.1' })
  await ann.button('审核转账').click()
  await ann.button('用 Face ID 确认').click()
  await ann.sees('网络不可用,当前为只读状态,联网后才能转账和兑换。')
  await world.endFaults()
})
