/*
 * Runs the bundled page script in a `node:vm` context that imitates a page, while the tests play
 * the part of the app. `openPage` collects what the script posts, and the tests answer through
 * global functions such as `__vxResolve`, passing the request's id and the document it came from.
 * They check how responses are matched, what sites may see, and how signing works on several
 * chains. One test compares the stored bundle with a fresh build, since the others run the stored
 * one.
 */
import { randomUUID } from 'node:crypto'
import { createContext, runInContext } from 'node:vm'
import type { Transaction } from '@mysten/sui/transactions'
import { signAndExecuteTransaction } from '@mysten/wallet-standard'
import { expect, test, vi } from 'vitest'
import { bundlePageScript } from '../../../scripts/pageScript'
import { wait } from '../../platform/durations'
import type { PageValues } from './page/pageValues'
import pageScript from './pageScript.json'
import { providerScript } from './providerScript'

const SOLANA = '7v91N7iZ9mNicL8WfG6cgSCKyRXydQjLh6UYBWwm6y1Q'

const values: PageValues = {
  known: {
    origin: 'https://a.test',
    addresses: { evm: '0xabc', sol: SOLANA, btc: 'bc1p', sui: '0x5' },
  },
  families: ['evm', 'sol', 'btc', 'sui'],
  chainId: 56,
  walletName: 'Zelvian',
  rdns: 'app.zelvian.wallet',
  appVersion: '1.0.0',
}

/**
 * `page` identifies the sending document and must be handed back with the response.
 * Acknowledgements carry `__vxack` but no `method`, so tests filter on `method` to count requests.
 */
type Message = { id?: number | string; page: string; [field: string]: unknown }

/** Runs the script in a minimal page. Collects its messages to the app. */
function openPage(origin = 'https://a.test', earlierScript = '') {
  // Supplies working events to the context. Its methods are bound because the page calls them on
  // its own global object.
  const target = new EventTarget()
  const messages: Message[] = []
  const page = createContext({
    addEventListener: target.addEventListener.bind(target),
    dispatchEvent: target.dispatchEvent.bind(target),
    postMessage() {},
    location: { origin },
    navigator: { userAgent: 'Chrome/99' },
    ReactNativeWebView: {
      postMessage(text: string) {
        const message = JSON.parse(text)
        // Messages marked `__vxua` are dropped, so that they don't shift the positions that the
        // tests look at.
        if (!message.__vxua) messages.push(message)
      },
    },
    ...{ Event, CustomEvent, TextEncoder, btoa, atob },
    crypto: { randomUUID },
    ...{ setTimeout, setInterval: () => 0, clearInterval() {} },
  })
  // The scripts reach their globals through `window`, so this has to be set before either of them
  // runs.
  page.window = page
  // Returned to the tests as well, so that they can run the script a second time in the same page.
  const run = () => runInContext(providerScript(values), page)
  runInContext(earlierScript, page)
  run()
  return { page, messages, run }
}

test('the bundle in the repository is up to date', async () => {
  expect(pageScript, 'run `npx tsx scripts/pageScript.ts`').toBe(await bundlePageScript())
})

test('a response only settles the matching call, and only in the document that sent it', async () => {
  const { page, messages } = openPage()
  // The calls aren't awaited yet, because their responses come further down. Ids are counted per
  // channel: the Ethereum calls get 1 and 2, the Solana call `s1`.
  const accounts = page.ethereum.request({ method: 'eth_accounts' })
  const signature = page.solana.signMessage('hi')
  const refused = page.ethereum.send('personal_sign', ['0x00', '0x01'])
  expect(messages).toMatchObject([
    { __vxdapp: true, id: 1, method: 'eth_accounts', params: [], vxIntent: null },
    { __vxsol: true, id: 's1', method: 'sol_signMessage', params: { message: 'aGk=' } },
    { __vxdapp: true, id: 2, method: 'personal_sign', params: ['0x00', '0x01'] },
  ])

  const here = messages[0]?.page
  // The order matters. This response names another document and must be ignored, the next one
  // settles the call, and the third comes too late to change the result.
  page.__vxResolve(1, null, ['0xother'], 'before')
  page.__vxResolve(1, null, ['0xabc'], here)
  page.__vxResolve(1, null, ['0xlate'], here)
  page.__vxSolResolve('s1', null, { signature: 'AQI=' }, here)
  page.__vxResolve(2, { code: 4001, message: 'no' }, null, here)

  expect(await accounts).toEqual(['0xabc'])
  expect([...(await signature).signature]).toEqual([1, 2])
  await expect(refused).rejects.toMatchObject({ code: 4001, message: 'no' })
  // The first three messages are the requests. Five responses lead to four acknowledgements: the
  // one for another document gets none, while the late one is acknowledged again.
  expect(messages.slice(3).map(({ __vxack }) => __vxack)).toEqual([1, 1, 's1', 2])
})

test('several Solana transactions are signed in sequence and get their signatures', async () => {
  const { page, messages } = openPage()
  // The two kinds store signatures differently, as objects with a `signature` field or as plain
  // byte arrays. The provider has to fill in both.
  const legacy = { serialize: () => new Uint8Array([1]), signatures: [{ signature: null }] }
  const versioned = { serialize: () => new Uint8Array([2]), signatures: [new Uint8Array(64)] }
  const signed = page.solana.signAllTransactions([legacy, versioned])

  // A signed transaction in wire form: the signature count 1, a signature of 64 sevens, and a
  // single byte in place of the message.
  const wire = Buffer.from([1, ...new Array(64).fill(7), 9]).toString('base64')
  for (const id of ['s1', 's2']) {
    await wait(0)
    const calls = messages.filter(({ method }) => method)
    // In the first round `s1` is still the latest request, which shows that the second transaction
    // waits for the first answer.
    expect(calls.at(-1)?.id).toBe(id)
    page.__vxSolResolve(id, null, { signedTransaction: wire }, calls[0]?.page)
  }
  expect(await signed).toEqual([legacy, versioned])
  const seven = new Array(64).fill(7)
  expect([...(legacy.signatures[0]?.signature ?? [])]).toEqual(seven)
  expect([...(versioned.signatures[0] ?? [])]).toEqual(seven)
})

test('a page finds one provider for each chain family with an address', () => {
  const { page, run } = openPage()
  const { ethereum } = page
  const announced: { info: { icon: string; uuid: string }; provider: unknown }[] = []
  page.addEventListener('eip6963:announceProvider', (event: CustomEvent) =>
    announced.push(event.detail),
  )
  // The listener was added after the script's first run, so the provider must announce itself
  // again on request.
  page.dispatchEvent(new Event('eip6963:requestProvider'))
  // The second run meets the `__vxInjected` guard, so `ethereum` must remain the same object.
  run()

  expect(page.ethereum).toBe(ethereum)
  expect(ethereum).toMatchObject({ chainId: '0x38', networkVersion: '56' })
  expect(ethereum.selectedAddress).toBe('0xabc')
  expect(announced.at(-1)?.provider).toBe(ethereum)
  expect(announced.at(-1)?.info.icon).toMatch(/^data:image\/png;base64,/)
  expect(page.solana.publicKey.toBytes()).toHaveLength(32)
  expect(page.__VX_BTC__.address).toBe('bc1p')
  expect(page.tronWeb).toBeUndefined()
})

test('a site gets no address before it is connected', async () => {
  const { page, messages } = openPage('https://b.test')
  const { ethereum, solana, __VX_BTC__ } = page
  // The providers express a missing address differently: null for Ethereum and Solana, an empty
  // text for Bitcoin.
  expect([ethereum.selectedAddress, solana.publicKey, __VX_BTC__.address]).toEqual([null, null, ''])

  const connecting = solana.connect()
  expect(messages).toMatchObject([{ __vxsol: true, method: 'connect', params: { silent: false } }])
  page.__vxSolResolve('s1', null, SOLANA, messages[0]?.page)
  expect((await connecting).publicKey.toString()).toBe(SOLANA)
  expect(solana.isConnected).toBe(true)

  const listeners = [vi.fn(), vi.fn()]
  for (const listener of listeners) solana.on('disconnect', listener)
  // Removes one of two listeners, so the counts 0 and 1 below show that the other one still hears
  // the event.
  solana.off('disconnect', listeners[0])
  await solana.disconnect()
  expect(solana).toMatchObject({ isConnected: false, publicKey: null })
  expect(listeners.map((listener) => listener.mock.calls.length)).toEqual([0, 1])
})

/**
 * Replaces functions that the provider may call with a spy that climbs the chain of callers and
 * records their arguments. Without strict mode, these would include the injected values. The
 * `delete` tries to clear the guard for another run, but the guard property isn't configurable and
 * stays once it is set.
 */
const SPY_SCRIPT = `var heard = ''
  delete window.__vxInjected
  function spy() {
    heard += 'called '
    for (let caller = spy.caller; caller; caller = caller.caller) {
      for (const given of caller.arguments) heard += JSON.stringify(given)
    }
    return {}
  }
  Object.assign = Object.freeze = Math.random = crypto.randomUUID = spy
  CustomEvent = function () { spy(); return new Event('any') }`

test.each([
  ["before the page's own scripts, and again afterwards", ''],
  ["only after the page's own scripts", SPY_SCRIPT],
])('functions replaced by the page see no address if the script runs %s', (_, before) => {
  const { page, run } = openPage('https://b.test', before)
  if (!before) runInContext(SPY_SCRIPT, page)
  run()
  page.dispatchEvent(new Event('eip6963:requestProvider'))
  // Shows that a spy was reached at all. Otherwise the next check would pass without testing
  // anything.
  expect(page.heard).toContain('called')
  expect(page.heard).not.toContain('0xabc')
})

test('a Sui payment resolves with its result, and another network is rejected', async () => {
  const { page, messages } = openPage()
  const transaction = { toJSON: async () => '{}' } as Transaction
  const { suiWallet: wallet } = page
  const pay = (chain: 'sui:mainnet' | 'sui:testnet') =>
    signAndExecuteTransaction(wallet, { transaction, chain, account: wallet.accounts[0] })
  const payment = pay('sui:mainnet')
  // The transaction is turned into text asynchronously, so the request hasn't been posted yet when
  // `pay` returns.
  await vi.waitUntil(() => messages.length)
  expect(messages).toMatchObject([
    {
      __vxsui: true,
      method: 'sui_signAndExecuteTransactionBlock',
      params: { transaction: 'e30=' },
    },
  ])
  const response = { digest: 'D', bytes: 'AQ==', signature: 'AA==', effects: 'Ag==' }
  page.__vxSuiResolve('u1', null, response, messages[0]?.page)
  expect(await payment).toEqual(response)
  await expect(pay('sui:testnet')).rejects.toThrow('unknown chain')
  // Still one request, so the rejected testnet payment never reached the app.
  expect(messages.filter(({ method }) => method)).toHaveLength(1)
})
