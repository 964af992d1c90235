import { fileURLToPath } from 'node:url'
import { type Hex, recoverMessageAddress } from 'viem'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startAnvil } from '../service/chains/evm/anvil'
import { type Phone, World } from './harness'
import { openTestSite } from './testSite'

const world = new World()
let ann: Phone

beforeAll(async () => {
  await world.open()
  ann = await world.phone()
  await ann.signUp('ann@example.com')
  await ann.get('tab-discover').click()
  await ann.tap('Playground')
  await ann.tap('Open anyway')
})
afterAll(() => world.close())

/** The page of the tab that shows. */
const site = () =>
  ann.page.locator(':not([aria-hidden="true"]) > iframe[title*="/dapps/"]').contentFrame()
const result = () => site().locator('#result')

/** Taps a button of the page and answers what the page got in the end. */
async function ask(button: string, answer: () => Promise<void>) {
  await site().getByRole('button', { name: button, exact: true }).click()
  await answer()
  await ann.closed()
  await result().filter({ hasNotText: 'Waiting' }).waitFor()
  return (await result().textContent()) ?? ''
}

/** The page asks the wallet itself. */
const request = (method: string, ...params: unknown[]) =>
  site()
    .locator('body')
    .evaluate(
      (_, what) => {
        const { ethereum } = window as unknown as {
          ethereum: { request(what: object): Promise<string[]> }
        }
        return ethereum.request(what).catch(String)
      },
      { method, params },
    )

/** Has read the sheet with all that is found out about a transaction while it shows. */
async function confirm() {
  await ann.page.getByText('Checking what').waitFor({ state: 'detached' })
  const tick = ann.page.getByRole('checkbox')
  if (await tick.count()) await tick.click()
  await ann.button('Confirm').click()
  await ann.confirmDevice()
}

/** In whole coins. */
async function balanceOf(address: string, chain: string) {
  const answer = await fetch(`${world.origin}/chain/evm/${chain}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({
      jsonrpc: '2.0',
      id: 1,
      method: 'eth_getBalance',
      params: [address, 'latest'],
    }),
  })
  return Number((await answer.json()).result) / 1e18
}

test('a site sees the wallet once the user allows it, and gets true signatures and refusals', async () => {
  await ask('Connect wallet', () => ann.button('Reject').click())
  await site().getByText('No wallet connected').waitFor()
  const solanaKey = () =>
    result().evaluate(async () => {
      const { solana } = window as unknown as { solana: { connect(how: object): Promise<object> } }
      return solana.connect({ onlyIfTrusted: true }).then(JSON.stringify, String)
    })
  expect(await solanaKey()).toBe('Error: not connected')
  const account = await ask('Connect wallet', () => ann.button('Connect').click())
  expect(await solanaKey()).toContain('publicKey')

  const signature = (await ask('Message', confirm)) as Hex
  const message = 'Hello from the playground. Nonce: 48151623'
  const signer = await recoverMessageAddress({ message, signature })
  expect(signer.toLowerCase()).toBe(account)
  expect(await ask('Typed order', () => ann.button('Cancel').click())).toMatch(/^The user/)
})

test('taps that were meant for the page agree to nothing', async () => {
  await ask('Message', async () => {
    const { x, y, width, height } = (await ann.button('Confirm').boundingBox()) ?? expect.fail()
    const middle = [x + width / 2, y + height / 2] as const
    const { touchscreen, mouse } = ann.page
    for (const press of [() => touchscreen.tap(...middle), () => mouse.click(...middle)]) {
      for (let count = 0; count < 10; count += 1) {
        await press()
        await ann.page.waitForTimeout(150)
      }
    }
    expect(await ann.page.getByTestId('device-auth-confirm').count()).toBe(0)
    await confirm()
  })
})

/** An order at a market: whoever fills it takes all that is offered, and brings the gifts. */
function giftsFor(owner: string, loss: object, gifts: object[]) {
  const fields = (list: string) =>
    list.split(', ').map((field) => {
      const [type, name] = field.split(' ')
      return { type, name }
    })
  const item = 'uint8 itemType, address token, uint256 identifierOrCriteria, '
  const amounts = 'uint256 startAmount, uint256 endAmount'
  return {
    primaryType: 'OrderComponents',
    domain: { chainId: 1, verifyingContract: '0x0000000000000068f116a894984e2db1123eb395' },
    types: {
      EIP712Domain: fields('uint256 chainId, address verifyingContract'),
      OfferItem: fields(item + amounts),
      ConsiderationItem: fields(`${item + amounts}, address recipient`),
      OrderComponents: fields(
        'address offerer, OfferItem[] offer, ConsiderationItem[] consideration',
      ),
    },
    message: { offerer: owner, offer: [loss], consideration: gifts },
  }
}

test('no site can hide what it takes, not even on the smallest phones', async () => {
  const thing = (token: string, amount: string) => ({
    itemType: 1,
    token,
    identifierOrCriteria: '0',
    startAmount: amount,
    endAmount: amount,
  })
  const [owner = ''] = await request('eth_accounts')
  const gifts = [1, 2, 3, 4, 5, 6].map((digit) => ({
    ...thing(`0x${String(digit).repeat(40)}`, '7000000'),
    recipient: owner,
  }))
  const USDC = '0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48'
  const order = giftsFor(owner, thing(USDC, '5000000000'), gifts)
  await ann.page.setViewportSize({ width: 320, height: 568 })
  const answer = request('eth_signTypedData_v4', owner, JSON.stringify(order))
  const seen = async (where: string, text: string) => {
    const found = ann.get(where).getByText(text)
    await found.waitFor()
    await ann.page.waitForTimeout(300) // until the sheet stands still
    return found.evaluate((element) => {
      const { left, top, right, bottom } = element.getBoundingClientRect()
      const corners = [left + 1, right - 1].flatMap((x) =>
        [top + 1, bottom - 1].map((y) => document.elementFromPoint(x, y)),
      )
      return corners.every((shown) => shown === element)
    })
  }
  expect(await seen('balance-changes', '-5,000 USDC')).toBe(true)
  expect(await seen('risks', 'This is an order')).toBe(true)
  expect(await ann.button('Confirm').isDisabled()).toBe(true)
  await ann.button('Cancel').click()
  expect(await answer).toContain('rejected')
  await ann.closed()
  await ann.page.setViewportSize({ width: 390, height: 844 })
})

test('a payment goes out on the network that the site switched to', async () => {
  const jar = '0x7c0FFEE7A5b1E55ed7199A11dE5e1fa57c0FfEe7'
  await ask('BNB Chain', async () => {})
  expect(await ask('Tip 0.001', confirm)).toMatch(/^0x\w{64}$/)
  await expect.poll(() => balanceOf(jar, 'BSC'), { timeout: 15_000 }).toBe(0.001)
  expect(await balanceOf(jar, 'ETH')).toBe(0)

  await ann.get('browser-chain').click()
  await ann.tap('Base')
  await site().locator('button[aria-pressed="true"]', { hasText: 'Base' }).waitFor()
})

test('what a page asks for behind another tab or screen waits until the user sees the page', async () => {
  const address = ann.get('browser-address')
  const first = site()
  await first.getByText('Another page').click()
  await expect.poll(() => address.inputValue()).toContain('?page=2')
  const hidden = ann.page.frames().find((frame) => frame.url().includes('page=2'))
  // It asks, and leads away before the sheet is there.
  await hidden?.evaluate(() => {
    for (const one of document.querySelectorAll<HTMLElement>('button, a')) {
      if (/^(Solana|Another tab)$/.test(one.textContent ?? '')) one.click()
    }
  })
  await expect.poll(() => address.inputValue()).toContain('?tab=new')
  await ann.page.waitForTimeout(500)
  expect(await ann.button('Confirm').count()).toBe(0)

  await ask('Solana', () => ann.button('Cancel').click())
  await hidden?.getByRole('button', { name: 'Solana' }).dispatchEvent('click')
  await site().getByText('Ethereum').first().waitFor()
  expect(await ann.button('Confirm').count()).toBe(0)

  await ann.get('browser-menu').click()
  await ann.tap('Tabs')
  await ann.page.getByRole('button', { name: /^127/ }).first().click()
  await confirm()
  await result().filter({ hasText: /==$/ }).waitFor()

  // Over another screen its sheet would pass for one of the app itself.
  await ann.page.evaluate(() => {
    const push = window.__zelvianFake?.push as { tap(payload: object): void }
    push.tap({ kind: 'im_friend_request' })
  })
  await ann.sees('No friend requests')
  await hidden?.locator('button', { hasText: 'Solana' }).dispatchEvent('click')
  await hidden?.getByText('Waiting').waitFor({ state: 'attached' })
  await ann.page.waitForTimeout(500)
  expect(await ann.button('Confirm').count()).toBe(0)
  await ann.button('Back').click()
  await ann.button('Cancel').click()
  await ann.closed()

  await ann.button('Back').click()
  await expect.poll(() => address.inputValue()).toMatch(/sample$/)
})

test('tabs outlast the visit, and a site that was disconnected no longer sees the wallet', async () => {
  await ann.button('Back').click()
  await ann.tap('Playground')
  await site().getByText('0x').first().waitFor()
  await ann.get('browser-menu').click()
  await ann.tap('Disconnect')
  await site().getByText('No wallet connected').waitFor()
  expect(ann.complaints).toEqual([])
})

test('a site pays on a network that the user added', async () => {
  const node = await startAnvil(146, 1_000_000_000n)
  await ann.context.route('https://rpc.own.example/', async (route) => {
    const { id, method, params } = route.request().postDataJSON()
    const answer = await node.ask(method, params)
    if (method === 'eth_gasPrice') answer.result = '0x77359400' // with a tip, as elsewhere
    if (method === 'eth_sendRawTransaction') await node.call('evm_mine')
    const headers = { 'access-control-allow-origin': '*' }
    await route.fulfill({ headers, json: { jsonrpc: '2.0', id, ...answer } })
  })
  const network = {
    key: 'CUSTOM_SONIC_146',
    name: 'Sonic',
    native: 'S',
    chainId: 146,
    rpcUrl: 'https://rpc.own.example',
    family: 'EVM',
    group: '自定义网络',
    custom: true,
  }
  await ann.page.evaluate(
    (list) => localStorage.setItem('vx_custom_networks_v1', list),
    JSON.stringify([network]),
  )
  try {
    await ann.open()
    await ann.get('tab-discover').click()
    await ann.button('Playground').first().click()
    await ann.button('Open anyway').click()
    await ann.get('browser-chain').click()
    await ann.tap('Sonic')
    expect(await request('eth_chainId')).toBe('0x92')
    await request('wallet_switchEthereumChain', { chainId: '0x1' })
    await request('wallet_addEthereumChain', { chainId: '0x92' })
    const accounts = request('eth_requestAccounts')
    await ann.button('Connect').click()
    const [from = ''] = await accounts
    await node.call('anvil_setBalance', [from, '0xde0b6b3a7640000'])

    const to = '0x7c0ffee7a5b1e55ed7199a11de5e1fa57c0ffee7'
    const paid = request('eth_sendTransaction', { from, to, value: '0x2386f26fc10000' })
    await ann.get('balance-changes').getByText('-0.01 S').waitFor()
    await confirm()
    expect(await paid).toMatch(/^0x\w{64}$/)
    expect(await node.call('eth_getBalance', [to, 'latest'])).toBe('0x2386f26fc10000')
    await request('wallet_revokePermissions')
  } finally {
    node.stop()
  }
})

const SEARCH = '/api/consumer/v1/consumer/discover/search'
const field = (label: string) => ann.page.getByLabel(label, { exact: true })

test('what a DApp was allowed to take is listed, and is gone once it was taken back', async () => {
  await ann.open()
  await ann.get('tab-discover').click()
  await ann.button('Playground').first().click()
  await ann.button('Open anyway').click()
  const dapp = ann.page.frameLocator('iframe[src*="/dapps/"]')
  await dapp.getByRole('button', { name: 'Connect wallet' }).click()
  await ann.button('Connect').click()
  await dapp.getByRole('button', { name: 'Approve all USDC' }).click()
  await ann.sees('Unlimited approval')
  await confirm()
  await dapp.getByText(/0x[0-9a-f]{64}/).waitFor()

  await ann.open()
  await ann.get('home-more').click()
  await ann.tap('Approvals')
  await ann.sees('Unlimited USDC')
  await ann.sees(new URL(world.origin).host.replace('localhost', '127.0.0.1')) // who asked for it
  const spender = await ann.page.getByLabel(/^0x\w{40}$/).getAttribute('aria-label')
  await ann.doubleTap('Revoke')
  await ann.confirmDevice()
  await ann.sees('Revoking')
  await ann.tap('OK')
  await ann.sees(/^Revoking\. Waiting/)
  await ann.page.getByText('Unlimited USDC').waitFor({ state: 'detached', timeout: 20_000 })

  // The chain itself says so too.
  await ann.get('approval-network').click()
  await ann.tap('Ethereum')
  await ann.closed()
  await field('Token contract address').fill('0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48')
  await field('Spender address').fill(spender ?? '')
  await ann.button('Check allowance').click()
  await ann.sees('0 USDC')
  expect(await ann.button('Revoke').isDisabled()).toBe(true)
  expect(ann.complaints).toEqual([])
})

test('favorites and recent visits are kept, and a late answer does not replace a newer one', async () => {
  await ann.open()
  await ann.get('tab-discover').click()
  await ann.button('Add Uniswap to favorites').click()
  const address = field('Search DApps or enter a URL')
  await address.fill(`${world.origin.replace('localhost', '127.0.0.1')}/dapps/sample`)
  await ann.button('Open').click()
  await site().getByText('0x').first().waitFor() // connected before, it opens at once
  await ann.open()
  await ann.get('tab-discover').click()
  await ann.button('Favorites only').click()
  await ann.sees('Uniswap')
  expect(await ann.button('Playground').count()).toBe(0)

  await address.tap()
  await ann.sees('Recently visited')
  await ann.page.getByText(/^127\.0\.0\.1:\d+$/).tap()
  await site().getByText('0x').first().waitFor()

  await ann.open()
  await ann.tap('Search token / contract / URL')
  const box = field('Token / contract / DApp URL')
  await world.dev('fault', { path: SEARCH, hold: true })
  const late = ann.page.waitForResponse(/search\?q=usdt/)
  await box.fill('usdt')
  await box.press('Enter')
  await box.fill('usdc')
  await box.press('Enter')
  await ann.sees('USDC')
  await world.release()
  await (await late).finished()
  await ann.page.waitForTimeout(200)
  expect(await ann.page.getByText('USDT', { exact: true }).isVisible()).toBe(false)
  expect(ann.complaints).toEqual([])
})

test('the test site of another wallet gets what it expects of one', async () => {
  const folder = fileURLToPath(new URL('../node_modules/@metamask/test-dapp/dist', import.meta.url))
  const other = await openTestSite(folder, world.origin)
  try {
    await ann.open()
    await ann.get('tab-discover').click()
    await field('Search DApps or enter a URL').fill(other.url)
    await ann.button('Open').click()
    await ann.button('Open anyway').click()
    const page = ann.page.frameLocator(`iframe[src="${other.url}"]`)
    const press = (id: string) => page.locator(`#${id}`).click()
    const shows = (id: string, text: string | RegExp) =>
      page.locator(`#${id}`).filter({ hasText: text }).waitFor()

    const agreeTo = async (amount: string) => {
      await ann.get('balance-changes').filter({ hasText: amount }).waitFor()
      await confirm()
      await ann.closed()
    }

    await press('requestPermissions')
    await ann.button('Connect').click()
    await ann.closed()
    await shows('accounts', /^0x/)
    const account = (await page.locator('#accounts').textContent()) ?? ''

    // The site itself reads the signer from each signature. Its text is always the same, as those of keys are.
    for (const [kind, recovered] of [
      ['personalSign', 'SigUtilResult'],
      ['signTypedData', 'Result'],
      ['signTypedDataV3', 'Result'],
      ['signTypedDataV4', 'Result'],
      ['signPermit', 'Result'],
    ] as const) {
      await press(kind)
      await ann.get('request-details').waitFor()
      expect(await ann.page.getByRole('checkbox').count()).toBe(1)
      await confirm()
      await shows(`${kind}Result`, /^0x\w{130}$/)
      await press(`${kind}Verify`)
      await shows(`${kind}Verify${recovered}`, account)
      await ann.closed()
    }
    await shows('personalSignVerifyECRecoverResult', account)

    for (const [button, answer, text] of [
      ['siweBadAccount', 'siweResult', "haven't connected"],
      ['signInvalidType', 'signMalformedResult', "doesn't support"],
      ['sendWithInvalidTxType', 'sendMalformedResult', "can't read"],
      ['getEncryptionKeyButton', 'encryptionKeyDisplay', "isn't supported"],
      ['eip5792SendCallsButton', 'eip5792SendCallsError', 'one by one'],
    ] as const) {
      await press(button)
      await shows(answer, text)
    }

    await press('eip5792SendCallsEdit')
    await page.locator('.eip5792CallRemove').first().click()
    await press('eip5792SendCallsButton')
    await agreeTo('<0.000001 ETH')
    await expect
      .poll(async () => {
        await press('eip5792GetCallsStatusButton')
        return page.locator('#eip5792GetCallsStatusResult').textContent()
      })
      .toContain('"status": 200')

    await press('createToken')
    await ann.page.getByRole('heading', { name: 'Deploy contract' }).waitFor()
    await confirm()
    await ann.closed()
    await press('approveTokens')
    await agreeTo('7 TST')
    await page.locator('#allowanceOwner').fill(account)
    await page.locator('#allowanceSpender').fill(await page.locator('#approveTo').inputValue())
    await expect
      .poll(async () => {
        await press('getAllowance')
        return page.locator('#allowanceAmountResult').textContent()
      })
      .toBe('7.0000')

    await press('transferTokens')
    await ann.get('balance-changes').filter({ hasText: '-1.5 TST' }).waitFor()
    await ann.button('Cancel').click()
    await ann.closed()

    await press('openNetworkPicker')
    await page.getByText('Binance Smart Chain').click()
    await shows('network', /^56$/)
    await press('revokeAccountsPermission')
    await shows('connectButton', /^\s*Connect\s*$/)
  } finally {
    await world.endFaults()
    other.close()
    await ann.open()
    ann.complaints.length = 0 // the site's own, which looks for servers of its makers
  }
})

test('the assistant needs no address bar, and wherever its links lead has one', async () => {
  const folder = fileURLToPath(new URL('librarySite', import.meta.url))
  const other = await openTestSite(folder, world.origin)
  const url = `${world.origin.replace('localhost', '127.0.0.1')}/dapps/sample`
  const linkValue = JSON.stringify({ screen: 'DAppBrowser', params: { ai: true, url } })
  const banner = { id: 1, imageUrl: '', linkType: 'internal', linkValue }
  await world.dev('set', { key: 'banners', value: [banner] })
  await ann.open()
  await ann.get('banner-1').click()
  await site().getByText('Ethereum').first().waitFor()
  expect(await ann.get('browser-address').count()).toBe(0)
  await site()
    .locator('body')
    .evaluate((_, address) => location.assign(address), other.url)
  await expect.poll(() => ann.get('browser-address').inputValue()).toBe(other.url)
  // What a browser shows beside the wallet is never an empty page.
  const plain = `${world.origin.replace('localhost', '127.0.0.1')}/health`
  await site()
    .locator('body')
    .evaluate((_, address) => location.assign(address), plain)
  await ann.sees('This site can only connect to your wallet in the phone app')
  other.close()
  await ann.open()
  ann.complaints.length = 0 // the other site's own, whose scripts are not built here
})

test('a site in another window is connected by link, and asks with the same sheet', async () => {
  const window = await ann.context.newPage()
  await window.goto(`${world.origin.replace('localhost', '127.0.0.1')}/dapps/sample`)
  const answer = window.locator('#result')
  await window.getByRole('button', { name: 'Connect by link' }).click()
  await answer.filter({ hasText: /^wc:/ }).waitFor()

  await ann.page.bringToFront()
  await ann.open()
  await ann.get('home-more').click()
  await ann.tap('WalletConnect')
  const paste = async (text: string) => {
    await ann.page.evaluate((copied) => navigator.clipboard.writeText(copied), text)
    await ann.button('Paste link').click()
  }
  await paste('https://example.com')
  await ann.sees('Not a WalletConnect link')
  await ann.tap('OK')
  await paste((await answer.textContent()) ?? '')
  await ann.button('Connect').click()
  await ann.sees('Connected')
  await ann.tap('OK')
  await answer.filter({ hasText: /^0x\w{40}$/ }).waitFor()

  await window.getByRole('button', { name: 'Tip 0.001' }).click()
  await ann.get('balance-changes').filter({ hasText: '0.001 ETH' }).waitFor()
  await confirm()
  await answer.filter({ hasText: /^0x\w{64}$/ }).waitFor()

  await window.getByRole('button', { name: 'Message', exact: true }).click()
  await ann.sees('Hello from the playground. Nonce: 48151623')
  await ann.button('Cancel').click()
  await answer.filter({ hasText: /reject/i }).waitFor()
  // The library looks for its makers' servers, which the key page may not reach.
  expect(ann.complaints.filter((text) => !text.includes('walletconnect.org'))).toEqual([])
})
