/*
 * Drives the DApp browser from both sides: as the user, through the wallet's sheets, and as the
 * site, through code that runs in its frame. A typical request starts in the page, opens a sheet
 * that the test confirms or cancels, and ends with a result that is checked in the page or on a
 * chain. The tests share one phone and depend on their order, because open tabs, the connection to
 * the sample site and the chosen network carry over. Code that changes the phone for one test
 * therefore has to restore it for the next.
 */
import { fileURLToPath } from 'node:url'
import { type Hex, recoverMessageAddress } from 'viem'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startAnvil } from '../service/chains/evm/anvil'
import { type Phone, World } from './harness'
import { openTestSite } from './testSite'

const world = new World()
let ann: Phone

beforeAll(async () => {
  await world.openWithAccounts()
  ann = await world.phoneOf('ann')
  await ann.get('tab-discover').click()
  await ann.tap('Playground')
  await ann.tap('Open anyway')
})
afterAll(() => world.close())

/** The page in the active tab. */
const site = () =>
  ann.page.locator(':not([aria-hidden="true"]) > iframe[title*="/dapps/"]').contentFrame()
/**
 * This is a function because ann has no value before beforeAll has run. The locator is resolved
 * again on each use, so it follows the active tab: a frame whose parent is marked aria-hidden
 * doesn't match.
 */
const result = () => site().locator('#result')

/**
 * Clicks a button of the page, responds to the wallet's sheet, and returns the result that the page
 * shows.
 */
async function clickAndRespond(button: string, respond: () => Promise<void>) {
  await site().getByRole('button', { name: button, exact: true }).click()
  await respond()
  await ann.sheetsClosed()
  // The page shows "Waiting" until the wallet responds, so reading the text earlier would return
  // that word instead of the result.
  await result().filter({ hasNotText: 'Waiting' }).waitFor()
  return (await result().textContent()) ?? ''
}

/** Sends a request to the injected provider. */
const request = (method: string, ...params: unknown[]) =>
  site()
    .locator('body')
    .evaluate(
      (_, request) => {
        const { ethereum } = window as unknown as {
          ethereum: { request(what: object): Promise<string[]> }
        }
        // A refusal becomes a string instead of an exception, so callers compare errors in the
        // same way as results, such as a text that contains "rejected".
        return ethereum.request(request).catch(String)
      },
      { method, params },
    )

/** Confirms a transaction after its simulation has finished. */
async function confirm() {
  // This passes at once if the text isn't there. The count below doesn't wait for anything, so a
  // checkbox has to be on the sheet by then.
  await ann.page.getByText('Checking what').waitFor({ state: 'detached' })
  const checkbox = ann.page.getByRole('checkbox')
  if (await checkbox.count()) await checkbox.click()
  await ann.button('Confirm').click()
  await ann.confirmDevice()
}

/** Returns the balance in whole coins. */
async function balanceOf(address: string, chain: string) {
  const response = await fetch(`${world.origin}/chain/evm/${chain}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({
      jsonrpc: '2.0',
      id: 1,
      method: 'eth_getBalance',
      params: [address, 'latest'],
    }),
  })
  // The node answers with a hexadecimal amount in the smallest unit. For example, 0x38d7ea4c68000
  // is 10^15, which gives 0.001 coins.
  return Number((await response.json()).result) / 1e18
}

test('a site sees the wallet only after the user connects it, and gets valid signatures and errors', async () => {
  // The refusal comes first, while the site is still unknown to the wallet. Later tests rely on
  // the connection that this test makes afterwards.
  await clickAndRespond('Connect wallet', () => ann.button('Reject').click())
  await site().getByText('No wallet connected').waitFor()
  const solanaKey = () =>
    result().evaluate(async () => {
      const { solana } = window as unknown as { solana: { connect(how: object): Promise<object> } }
      // With onlyIfTrusted, a site asks to connect without bothering the user, so no sheet needs a
      // response here. The call fails before the user connects the site and succeeds afterwards.
      return solana.connect({ onlyIfTrusted: true }).then(JSON.stringify, String)
    })
  expect(await solanaKey()).toBe('Error: not connected')
  const account = await clickAndRespond('Connect wallet', () => ann.button('Connect').click())
  expect(await solanaKey()).toContain('publicKey')

  const signature = (await clickAndRespond('Message', confirm)) as Hex
  // This has to be exactly the text that the playground signs. With any other text, the recovery
  // below would give a different address.
  const message = 'Hello from the playground. Nonce: 48151623'
  const signer = await recoverMessageAddress({ message, signature })
  // The page shows the account in lower case, while viem returns an address with mixed-case
  // checksum letters.
  expect(signer.toLowerCase()).toBe(account)
  expect(await clickAndRespond('Typed order', () => ann.button('Cancel').click())).toMatch(
    /^The user/,
  )
})

test("taps meant for the page don't confirm a request", async () => {
  const { touchscreen, mouse, clock } = ann.page
  const confirmButton = ann.page.getByRole('button', { name: 'Confirm', exact: true })
  let middle: [x: number, y: number] = [0, 0]
  // This first round only measures where the middle of "Confirm" is, and then cancels. The second
  // round presses that same point.
  await clickAndRespond('Message', async () => {
    const { x, y, width, height } = (await ann.button('Confirm').boundingBox()) ?? expect.fail()
    middle = [x + width / 2, y + height / 2]
    await ann.button('Cancel').click()
  })
  // The page's clock only runs between the taps, however slow the machine is.
  await clock.install()
  // The clock jumps ahead and stops there. From now on, timers in the page fire only during
  // runFor, until resume is called.
  await clock.pauseAt(Date.now() + 10_000)
  await clickAndRespond('Message', async () => {
    // The small steps end the loop at most 50 ms of page time after the button becomes visible, so
    // the presses start while the sheet is still new.
    while (!(await confirmButton.isVisible())) await clock.runFor(50)
    for (const press of [() => touchscreen.tap(...middle), () => mouse.click(...middle)]) {
      // Ten presses with 150 ms after each make 1.5 seconds of page time by touch, and then the
      // same again by mouse. Presses that keep coming must not get through, however long they go
      // on.
      for (let count = 0; count < 10; count += 1) {
        await press()
        await clock.runFor(150)
      }
    }
    expect(await ann.page.getByTestId('device-auth-confirm').count()).toBe(0)
    // Confirming needs a running clock again. The call in finally covers a failure before this
    // line, which would otherwise leave the page's time stopped for the following tests.
    await clock.resume()
    await confirm()
  }).finally(() => clock.resume())
})

/** Creates a marketplace order: the buyer takes what is offered, and pays the consideration. */
function createOrder(owner: string, offered: object, consideration: object[]) {
  // Turns a short list into the entries that typed data needs. For example, "uint256 chainId,
  // address verifyingContract" gives two entries, the first with type uint256 and name chainId.
  const fields = (list: string) =>
    list.split(', ').map((field) => {
      const [type, name] = field.split(' ')
      return { type, name }
    })
  // The comma and space at the end matter: they separate this list from the amounts that are
  // appended to it, and fields splits at exactly these two characters.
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
    message: { offerer: owner, offer: [offered], consideration },
  }
}

test('a site cannot hide what it takes, even on the smallest phones', async () => {
  const createItem = (token: string, amount: string) => ({
    itemType: 1,
    token,
    identifierOrCriteria: '0',
    startAmount: amount,
    endAmount: amount,
  })
  // This returns the account without a sheet only because the first test left the site connected.
  const [owner = ''] = await request('eth_accounts')
  // Six tokens that the owner would receive, with addresses from 0x1111… to 0x6666…, make the list
  // long. The loss must stay visible despite them.
  const gifts = [1, 2, 3, 4, 5, 6].map((digit) => ({
    ...createItem(`0x${String(digit).repeat(40)}`, '7000000'),
    recipient: owner,
  }))
  const USDC = '0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48'
  // USDC has six decimals, so 5000000000 is the 5,000 USDC that the sheet has to show as a loss.
  const order = createOrder(owner, createItem(USDC, '5000000000'), gifts)
  await ann.page.setViewportSize({ width: 320, height: 568 })
  // Not awaited here, because the response only comes after "Cancel" is pressed below. Waiting now
  // would block the test.
  const response = request('eth_signTypedData_v4', owner, JSON.stringify(order))
  const isUncovered = async (testId: string, text: string) => {
    const found = ann.get(testId).getByText(text)
    await found.waitFor()
    await ann.page.waitForTimeout(300) // until the sheet stands still
    return found.evaluate((element) => {
      const { left, top, right, bottom } = element.getBoundingClientRect()
      // Takes the four corners, one pixel inside the edges: an element from 10 to 110 is tested at
      // 11 and 109. A corner under another element, or outside the viewport, where
      // elementFromPoint returns null, makes the result false.
      const corners = [left + 1, right - 1].flatMap((x) =>
        [top + 1, bottom - 1].map((y) => document.elementFromPoint(x, y)),
      )
      return corners.every((topElement) => topElement === element)
    })
  }
  expect(await isUncovered('balance-changes', '-5,000 USDC')).toBe(true)
  expect(await isUncovered('risks', 'This is an order')).toBe(true)
  expect(await ann.button('Confirm').isDisabled()).toBe(true)
  await ann.button('Cancel').click()
  expect(await response).toContain('rejected')
  await ann.sheetsClosed()
  // The following tests use the same phone and shouldn't run on the tiny screen.
  await ann.page.setViewportSize({ width: 390, height: 844 })
})

test('a payment uses the network that the site switched to', async () => {
  const tipJar = '0x7c0FFEE7A5b1E55ed7199A11dE5e1fa57c0FfEe7'
  // Nothing is pressed here: this switch of networks has to work without a response from the user.
  await clickAndRespond('BNB Chain', async () => {})
  expect(await clickAndRespond('Tip 0.001', confirm)).toMatch(/^0x\w{64}$/)
  // The page gets the transaction hash before the payment has to be in a block, so the balance is
  // polled.
  await expect.poll(() => balanceOf(tipJar, 'BSC'), { timeout: 15_000 }).toBe(0.001)
  // The same address on the other chain shows that the payment didn't go there instead.
  expect(await balanceOf(tipJar, 'ETH')).toBe(0)

  await ann.get('browser-chain').click()
  await ann.tap('Base')
  // The network was changed in the browser's own menu, so the pressed button in the page shows
  // that the site was told about it.
  await site().locator('button[aria-pressed="true"]', { hasText: 'Base' }).waitFor()
})

test('requests of a hidden page wait until the user sees the page', async () => {
  const address = ann.get('browser-address')
  const firstPage = site()
  await firstPage.getByText('Another page').click()
  await expect.poll(() => address.inputValue()).toContain('?page=2')
  // Takes the frame itself instead of the locator from site, which would move on to the new tab.
  // The frame stays reachable while its tab is hidden.
  const hiddenPage = ann.page.frames().find((frame) => frame.url().includes('page=2'))
  await hiddenPage?.getByText('Another tab').waitFor()
  // The page sends a request and opens another tab before the sheet shows.
  await hiddenPage?.evaluate(() => {
    // Both clicks happen in one piece of page code, so no sheet can show between them. Clicks sent
    // one by one from the test would leave time for that.
    for (const element of document.querySelectorAll<HTMLElement>('button, a')) {
      if (/^(Solana|Another tab)$/.test(element.textContent ?? '')) element.click()
    }
  })
  await expect.poll(() => address.inputValue()).toContain('?tab=new')
  // There is no event for a sheet that doesn't show, so a short pause gives a wrong one time to
  // appear before the count.
  await ann.page.waitForTimeout(500)
  expect(await ann.button('Confirm').count()).toBe(0)

  // The visible tab can still make its own request while the one of the hidden page waits.
  await clickAndRespond('Solana', () => ann.button('Cancel').click())
  // A normal click would wait for the button to become visible, so the event is sent directly.
  await hiddenPage?.getByRole('button', { name: 'Solana' }).dispatchEvent('click')
  await site().getByText('Ethereum').first().waitFor()
  expect(await ann.button('Confirm').count()).toBe(0)

  await ann.get('browser-menu').click()
  await ann.tap('Tabs')
  // The tab is listed under its host, 127.0.0.1. Selecting it makes the page visible, and the
  // request that has waited since then can be confirmed.
  await ann.page.getByRole('button', { name: /^127/ }).first().click()
  await confirm()
  // A Solana signature has 64 bytes. That is one more than a multiple of three, so its base64 text
  // ends in two equals signs.
  await result().filter({ hasText: /==$/ }).waitFor()

  // Above another screen, the sheet would look like one of the app's own.
  await ann.page.evaluate(() => {
    const push = window.__zelvianFake?.push as { tap(payload: object): void }
    // A simulated tap on a notification opens another screen above the browser while the page
    // stays loaded below it.
    push.tap({ kind: 'im_friend_request' })
  })
  await ann.sees('No friend requests')
  await hiddenPage?.locator('button', { hasText: 'Solana' }).dispatchEvent('click')
  await hiddenPage?.getByText('Waiting').waitFor({ state: 'attached' })
  await ann.page.waitForTimeout(500)
  expect(await ann.button('Confirm').count()).toBe(0)
  // Leaving the other screen makes the page visible again, so its request now shows and can be
  // cancelled.
  await ann.button('Back').click()
  await ann.button('Cancel').click()
  await ann.sheetsClosed()

  // With no sheet open, this goes back within the tab, from the address with ?page=2 to the first
  // page.
  await ann.button('Back').click()
  await expect.poll(() => address.inputValue()).toMatch(/sample$/)
})

test('tabs stay open after leaving the browser, and a disconnected site no longer sees the wallet', async () => {
  await ann.button('Back').click()
  await ann.tap('Playground')
  // An address in the page shows that it is still connected after the browser was closed and
  // opened again.
  await site().getByText('0x').first().waitFor()
  await ann.get('browser-menu').click()
  await ann.tap('Disconnect')
  await site().getByText('No wallet connected').waitFor()
  expect(ann.errors).toEqual([])
})

test('a site can pay on a network that the user added', async () => {
  const node = await startAnvil(146, 1_000_000_000n)
  // The host is made up: the browser's requests to it are caught here and passed on to the local
  // node.
  await ann.context.route('https://rpc.own.example/', async (route) => {
    const { id, method, params } = route.request().postDataJSON()
    const response = await node.ask(method, params)
    // This is 2,000,000,000 wei, or 2 gwei.
    if (method === 'eth_gasPrice') response.result = '0x77359400' // includes a priority fee, as on other nodes
    // Mining a block right after the transaction lets the balance check at the end find the
    // payment.
    if (method === 'eth_sendRawTransaction') await node.call('evm_mine')
    // The app runs on another origin, so the browser would withhold the response from it without
    // this header.
    const headers = { 'access-control-allow-origin': '*' }
    await route.fulfill({ headers, json: { jsonrpc: '2.0', id, ...response } })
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
  // The list has to be stored before the app is opened below, so that the app finds the network
  // when it starts.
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
    // 0x92 is 9 × 16 + 2 = 146, the chain id of the added network.
    expect(await request('eth_chainId')).toBe('0x92')
    // Moves away to Ethereum first. The next request names a network that the wallet already has,
    // and the payment in S below shows that it was selected again.
    await request('wallet_switchEthereumChain', { chainId: '0x1' })
    await request('wallet_addEthereumChain', { chainId: '0x92' })
    const accounts = request('eth_requestAccounts')
    await ann.button('Connect').click()
    const [from = ''] = await accounts
    // The new network starts without money for this account. The amount is 10^18 wei, which is one
    // coin.
    await node.call('anvil_setBalance', [from, '0xde0b6b3a7640000'])

    const to = '0x7c0ffee7a5b1e55ed7199a11de5e1fa57c0ffee7'
    // The value is 10^16 wei, the 0.01 S that the sheet has to show. The promise is awaited only
    // after the confirmation, because it stays open until then.
    const paid = request('eth_sendTransaction', { from, to, value: '0x2386f26fc10000' })
    await ann.get('balance-changes').getByText('-0.01 S').waitFor()
    await confirm()
    expect(await paid).toMatch(/^0x\w{64}$/)
    expect(await node.call('eth_getBalance', [to, 'latest'])).toBe('0x2386f26fc10000')
    // Disconnects the site again, because the next test expects to be asked when it connects.
    await request('wallet_revokePermissions')
  } finally {
    node.stop()
  }
})

const SEARCH = '/api/consumer/v1/consumer/discover/search'
const field = (label: string) => ann.page.getByLabel(label, { exact: true })

test('a token approval is listed with its site until it is revoked', async () => {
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
  await ann.sees(new URL(world.origin).host.replace('localhost', '127.0.0.1')) // the site that requested it
  // The spender is read while the approval is still listed. The entry disappears after the
  // revocation, but the check on the chain needs the address.
  const spender = await ann.page.getByLabel(/^0x\w{40}$/).getAttribute('aria-label')
  await ann.doubleTap('Revoke')
  await ann.confirmDevice()
  await ann.sees(/^Tx hash:\s0x\w{64}/)
  await ann.tap('OK')
  await ann.sees(/^Revoking\. Waiting/)
  // The entry may only go away once the revocation has taken effect, which takes longer than a
  // change on the screen.
  await ann.page.getByText('Unlimited USDC').waitFor({ state: 'detached', timeout: 20_000 })

  // The allowance on the chain is 0, too.
  await ann.get('approval-network').click()
  await ann.tap('Ethereum')
  await ann.sheetsClosed()
  await field('Token contract address').fill('0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48')
  await field('Spender address').fill(spender ?? '')
  await ann.button('Check allowance').click()
  await ann.sees('0 USDC')
  // With an allowance of 0 there is nothing to revoke.
  expect(await ann.button('Revoke').isDisabled()).toBe(true)
  expect(ann.errors).toEqual([])
})

test('favorites and recent sites are saved, and a late search result is ignored', async () => {
  await ann.open()
  await ann.get('tab-discover').click()
  await ann.button('Add Uniswap to favorites').click()
  const address = field('Search DApps or enter a URL')
  await address.fill(`${world.origin.replace('localhost', '127.0.0.1')}/dapps/sample`)
  await ann.button('Open').click()
  await site().getByText('0x').first().waitFor() // without asking, because it was connected before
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
  // Holds back the response to the first search until release is called, so that it arrives after
  // the newer one.
  await world.dev('fault', { path: SEARCH, hold: true })
  const lateRequest = ann.page.waitForRequest(/search\?q=usdt/)
  await box.fill('usdt')
  const late = await lateRequest
  await box.fill('usdc')
  await ann.sees('USDC')
  await world.release()
  // Waits until the late response has arrived completely. The pause after it gives the app time to
  // show the old result by mistake; without both, the check could pass too early.
  await (await late.response())?.finished()
  await ann.page.waitForTimeout(200)
  expect(await ann.page.getByText('USDT', { exact: true }).isVisible()).toBe(false)
  expect(ann.errors).toEqual([])
})

test('a third-party test site for wallets gets the expected results', async () => {
  const folder = fileURLToPath(new URL('../node_modules/@metamask/test-dapp/dist', import.meta.url))
  const other = await openTestSite(folder, world.origin)
  try {
    await ann.open()
    await ann.get('tab-discover').click()
    await field('Search DApps or enter a URL').fill(other.url)
    await ann.button('Open').click()
    await ann.button('Open anyway').click()
    const page = ann.page.frameLocator(`iframe[src="${other.url}"]`)
    const click = (id: string) => page.locator(`#${id}`).click()
    const shows = (id: string, text: string | RegExp) =>
      page.locator(`#${id}`).filter({ hasText: text }).waitFor()

    // Waits for the expected amount before confirming, so a sheet with other contents fails the
    // test instead of being accepted. The sheet has to be gone before the next click in the page.
    const confirmChange = async (amount: string) => {
      await ann.get('balance-changes').filter({ hasText: amount }).waitFor()
      await confirm()
      await ann.sheetsClosed()
    }

    await click('requestPermissions')
    await ann.button('Connect').click()
    await ann.sheetsClosed()
    await shows('accounts', /^0x/)
    const account = (await page.locator('#accounts').textContent()) ?? ''

    // The site itself recovers the signer from each signature. The checkbox warns that a text
    // without a unique part could be used to derive keys.
    for (const [kind, recovered] of [
      ['personalSign', 'SigUtilResult'],
      ['signTypedData', 'Result'],
      ['signTypedDataV3', 'Result'],
      ['signTypedDataV4', 'Result'],
      ['signPermit', 'Result'],
    ] as const) {
      await click(kind)
      await ann.get('request-details').waitFor()
      expect(await ann.page.getByRole('checkbox').count()).toBe(1)
      await confirm()
      // 130 hexadecimal digits are 65 bytes: two numbers of 32 bytes and one recovery byte.
      await shows(`${kind}Result`, /^0x\w{130}$/)
      await click(`${kind}Verify`)
      // The ids are put together from the table: personalSign gives
      // personalSignVerifySigUtilResult, and signPermit gives signPermitVerifyResult.
      await shows(`${kind}Verify${recovered}`, account)
      await ann.sheetsClosed()
    }
    await shows('personalSignVerifyECRecoverResult', account)

    // The wallet refuses these requests without a sheet, so nothing is pressed. Each has to give
    // the site a message that tells the reason.
    for (const [button, resultId, text] of [
      ['siweBadAccount', 'siweResult', "haven't connected"],
      ['signInvalidType', 'signMalformedResult', "doesn't support"],
      ['sendWithInvalidTxType', 'sendMalformedResult', "can't read"],
      ['getEncryptionKeyButton', 'encryptionKeyDisplay', "isn't supported"],
      ['eip5792SendCallsButton', 'eip5792SendCallsError', 'one by one'],
    ] as const) {
      await click(button)
      await shows(resultId, text)
    }

    await click('eip5792SendCallsEdit')
    // The batch was refused above. With one call removed, the same button leads to a sheet that
    // can be confirmed.
    await page.locator('.eip5792CallRemove').first().click()
    await click('eip5792SendCallsButton')
    await confirmChange('<0.000001 ETH')
    await expect
      .poll(async () => {
        // The page asks for the status only when its button is clicked, so each attempt clicks
        // again. Status 200 means that the calls are confirmed on the chain.
        await click('eip5792GetCallsStatusButton')
        return page.locator('#eip5792GetCallsStatusResult').textContent()
      })
      .toContain('"status": 200')

    // The token has to exist first: the approval and the transfer below both use it, and the sheet
    // shows its symbol, TST.
    await click('createToken')
    await ann.page.getByRole('heading', { name: 'Deploy contract' }).waitFor()
    await confirm()
    await ann.sheetsClosed()
    await click('approveTokens')
    await confirmChange('7 TST')
    await page.locator('#allowanceOwner').fill(account)
    await page.locator('#allowanceSpender').fill(await page.locator('#approveTo').inputValue())
    await expect
      .poll(async () => {
        await click('getAllowance')
        return page.locator('#allowanceAmountResult').textContent()
      })
      .toBe('7.0000')

    await click('transferTokens')
    // Only the preview matters here. The transfer is cancelled after the sheet has shown the
    // amount.
    await ann.get('balance-changes').filter({ hasText: '-1.5 TST' }).waitFor()
    await ann.button('Cancel').click()
    await ann.sheetsClosed()

    await click('openNetworkPicker')
    await page.getByText('Binance Smart Chain').click()
    // 56 is the chain id of BNB Smart Chain.
    await shows('network', /^56$/)
    await click('revokeAccountsPermission')
    await shows('connectButton', /^\s*Connect\s*$/)
  } finally {
    await world.endFaults()
    other.close()
    await ann.open()
    ann.errors.length = 0 // from the site itself, which contacts its makers' servers
  }
})

test('the assistant has no address bar, but sites opened from it do', async () => {
  const folder = fileURLToPath(new URL('librarySite', import.meta.url))
  const other = await openTestSite(folder, world.origin)
  const url = `${world.origin.replace('localhost', '127.0.0.1')}/dapps/sample`
  // The link target is JSON inside a string, because the banner carries it as text.
  const linkValue = JSON.stringify({ screen: 'DAppBrowser', params: { ai: true, url } })
  const banner = { id: 1, imageUrl: '', linkType: 'internal', linkValue }
  await world.dev('set', { key: 'banners', value: [banner] })
  await ann.open()
  await ann.get('banner-1').click()
  await site().getByText('Ethereum').first().waitFor()
  expect(await ann.get('browser-address').count()).toBe(0)
  // The page itself navigates away, as it would after a click on a link. The address bar has to
  // appear then, so that the user can see which site is open.
  await site()
    .locator('body')
    .evaluate((_, address) => location.assign(address), other.url)
  await expect.poll(() => ann.get('browser-address').inputValue()).toBe(other.url)
  // Pages that browsers can't connect to the wallet show a message instead of staying empty.
  const pageWithoutWallet = `${world.origin.replace('localhost', '127.0.0.1')}/health`
  await site()
    .locator('body')
    .evaluate((_, address) => location.assign(address), pageWithoutWallet)
  await ann.sees('This site can only connect to your wallet in the phone app')
  other.close()
  await ann.open()
  ann.errors.length = 0 // from the other site, whose scripts are not built here
})

test('a site in another window connects by link and uses the same confirmation sheet', async () => {
  // This window isn't inside the app's browser, so the site has to reach the wallet by link.
  const window = await ann.context.newPage()
  await window.goto(`${world.origin.replace('localhost', '127.0.0.1')}/dapps/sample`)
  const siteResult = window.locator('#result')
  await window.getByRole('button', { name: 'Connect by link' }).click()
  await siteResult.filter({ hasText: /^wc:/ }).waitFor()

  // The clipboard can only be written by a page that has the focus, and the other window was
  // opened last.
  await ann.page.bringToFront()
  await ann.open()
  await ann.get('home-more').click()
  await ann.tap('WalletConnect')
  const pasteLink = async (text: string) => {
    await ann.page.evaluate((copied) => navigator.clipboard.writeText(copied), text)
    await ann.button('Paste link').click()
  }
  // A wrong link comes first, to show that it is refused and that the right one still works
  // afterwards.
  await pasteLink('https://example.com')
  await ann.sees('Not a WalletConnect link')
  await ann.tap('OK')
  await pasteLink((await siteResult.textContent()) ?? '')
  await ann.button('Connect').click()
  await ann.sees('Connected')
  await ann.tap('OK')
  // The page now shows an address instead of the link, so the connection has reached the site too.
  await siteResult.filter({ hasText: /^0x\w{40}$/ }).waitFor()

  await window.getByRole('button', { name: 'Tip 0.001' }).click()
  await ann.get('balance-changes').filter({ hasText: '0.001 ETH' }).waitFor()
  await confirm()
  await siteResult.filter({ hasText: /^0x\w{64}$/ }).waitFor()

  await window.getByRole('button', { name: 'Message', exact: true }).click()
  await ann.sees('Hello from the playground. Nonce: 48151623')
  await ann.button('Cancel').click()
  await siteResult.filter({ hasText: /reject/i }).waitFor()
  // The library contacts its makers' servers, which the key page blocks.
  expect(ann.errors.filter((text) => !text.includes('walletconnect.org'))).toEqual([])
})
