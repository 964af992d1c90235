/*
 * Runs a real DApp client and the wallet's client against the relay of the service, over a local
 * WebSocket. The app around the wallet is simulated: a map serves as the secure store, posted
 * messages land in `posted`, and `decide` plays the user. The tests build on each other and must
 * run in order, since the first one links the DApp and sets the `topic` that later ones use. A
 * restart is simulated by closing the wallet and opening it again on the same store.
 */
import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { Core } from '@walletconnect/core'
import { SignClient } from '@walletconnect/sign-client'
import type { CoreTypes } from '@walletconnect/types'
import { recoverMessageAddress, toHex } from 'viem'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { WebSocketServer } from 'ws'
import { createRelay } from '../../service/dapp/relay'
import { wait } from '../../src/platform/durations'
import { signEvmMessage } from '../chains/evmMessages'
import { keysOfPhrase } from '../privatekey/derive'
import { keySigner } from '../privatekey/keySigner'
import { type Client, openClient } from './client'
import type { PairedAnswer, PairedRequest } from './confirm'

/**
 * The widely known test phrase of twelve words, which gives the same address at each run.
 */
const signer = keySigner(keysOfPhrase(`${'abandon '.repeat(11)}about`))
const address = signer.addresses.EVM ?? ''

/**
 * Outlives each client, so a reopened wallet finds what the one before it has stored.
 */
const items = new Map<string, string>()
type Posted = { kind: string; reqId: string; request: PairedRequest }
const posted: Posted[] = []
vi.stubGlobal('__VX_NATIVE_BIOMETRIC__', { authenticate: async () => 'ok' })
vi.stubGlobal('__VX_NATIVE_KEYSTORE__', {
  // A missing key gives null, not undefined.
  get: async (key: string) => items.get(key) ?? null,
  set: async (key: string, value: string) => void items.set(key, value),
  remove: async (key: string) => void items.delete(key),
})
vi.stubGlobal('ReactNativeWebView', {
  postMessage: (text: string) => void posted.push(JSON.parse(text)),
})

/** Responds as the app does when the user taps a button. */
async function decide(approved: boolean): Promise<PairedRequest> {
  // Takes the oldest posted message out of the list, and waits for one if it is empty. Each call
  // thus uses up one message.
  const { reqId, request } = await vi.waitUntil(() => posted.shift(), { timeout: 10_000 })
  const { __wcConfirmResolve } = globalThis as unknown as {
    __wcConfirmResolve(reqId: string, approved: boolean, answer: PairedAnswer): void
  }
  const [message] = request.params as string[]
  // False after a refusal. `resolve` then ignores the result and passes null on.
  const result = approved && (await signEvmMessage(signer, message ?? ''))
  __wcConfirmResolve(reqId, approved, { result })
  return request
}

let server: WebSocketServer
let relayUrl: string
let dapp: InstanceType<typeof SignClient>
let wallet: Client
/**
 * The account is the same at each call, so the storage keys match after a restart.
 */
const openWallet = () => openClient(12, { url: relayUrl, projectId: 'test' })

beforeAll(async () => {
  vi.stubEnv('DISABLE_GLOBAL_CORE', 'true') // each client simulates its own page
  server = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  await once(server, 'listening')
  relayUrl = `ws://127.0.0.1:${(server.address() as AddressInfo).port}`
  server.on('connection', createRelay().accept)
  const core = new Core({ relayUrl, projectId: 'test', logger: 'silent' })
  // Some DApps send no icons, although the type requires them.
  const metadata = { name: 'Shop', url: 'https://shop.example' } as CoreTypes.Metadata
  dapp = await SignClient.init({ core, metadata, logger: 'silent' })
  wallet = await openWallet()
})
afterAll(async () => {
  await wallet.close() // otherwise, it keeps writing while the next test file runs
  await dapp.core.relayer.transportClose()
  for (const socket of server.clients) socket.terminate()
  server.close()
})

let topic: string
const sign = (message: string) =>
  dapp.request<`0x${string}`>({
    topic,
    chainId: 'eip155:1',
    request: { method: 'personal_sign', params: [toHex(message), address] },
  })
const signerOf = async (message: string, signature: Promise<`0x${string}`>) =>
  recoverMessageAddress({ message, signature: await signature })
/**
 * Leaves the message in the list, unlike `decide`, so that a test can act while the request is
 * still open.
 */
const waitForRequest = () => vi.waitUntil(() => posted.length, { timeout: 10_000 })

test('a linked DApp gets what the user confirms, one request at a time', async () => {
  const { uri = '', approval } = await dapp.connect({
    optionalNamespaces: {
      eip155: { chains: ['eip155:1', 'eip155:56'], methods: ['personal_sign'], events: [] },
    },
  })
  const proposal = await wallet.pair(uri, { id: 7, addresses: signer.addresses })
  // The chains come back as numbers: "eip155:56" becomes 56.
  expect(proposal).toMatchObject({ dappName: 'Shop', chains: [1, 56] })
  await wallet.approve(proposal.proposalId, address)
  topic = (await approval()).topic
  expect(wallet.sessions()).toMatchObject([{ topic, name: 'Shop' }])

  // Registered before the first request, as the event may arrive at any time from then on. It is
  // awaited at the end.
  const extended = new Promise((resolve) => dapp.once('session_extend', resolve))
  const first = sign('first')
  // Request IDs consist of the time and a random number, so two in one millisecond may be equal.
  await wait(5)
  const second = sign('second')
  // Attached at once, so that the rejection has a handler whenever it comes.
  const refused = expect(second).rejects.toMatchObject({ code: 5000 })
  await vi.waitUntil(() => posted.length)
  // Gives the second request time to show up wrongly. It must stay back until the first one is
  // answered.
  await wait(300)
  expect(posted).toHaveLength(1)
  expect(await decide(true)).toMatchObject({
    dapp: 'Shop',
    url: 'https://shop.example',
    chain: 'ETH',
    params: [toHex('first'), address],
  })
  const signature = await first
  expect(await recoverMessageAddress({ message: 'first', signature })).toBe(address)
  // Waits for the second request, which is posted only now, and refuses it.
  await decide(false)
  await refused
  await extended

  // The pairing survives a restart of the page.
  await wallet.close()
  wallet = await openWallet()
  const later = sign('third')
  await decide(true)
  expect(await recoverMessageAddress({ message: 'third', signature: await later })).toBe(address)
  // Nothing may be stored outside the account's own prefix, or accounts would share data.
  expect([...items.keys()].every((key) => key.startsWith('wc:12:'))).toBe(true)
})

test('a pending request is shown again after a restart', async () => {
  const signature = sign('fourth')
  await waitForRequest()
  // Forgets the request shown before the restart, so that `decide` has to wait for the one posted
  // anew. Its ID differs, and a response with the old one would be ignored.
  posted.length = 0
  await wallet.close()
  wallet = await openWallet()
  await decide(true)
  expect(await signerOf('fourth', signature)).toBe(address)
})

test('a lost response is sent after a restart, without asking the user again', async () => {
  const storedAnswers = () => items.get('wc:12:answers')
  // Earlier tests may have left responses here, so the test looks for a change and not for a first
  // value.
  const before = storedAnswers()
  const signature = sign('fifth')
  await waitForRequest()
  // Cuts off both sides just before the user decides.
  for (const socket of server.clients) socket.terminate()
  await decide(true)
  // The response must be in the store before the wallet closes, or the restart would have nothing
  // to send.
  await vi.waitUntil(() => storedAnswers() !== before)
  await wallet.close()
  wallet = await openWallet()
  expect(await signerOf('fifth', signature)).toBe(address)
  // `decide` has emptied the list, so a message in it would mean that the user was asked a second
  // time.
  expect(posted).toEqual([])
})

test('the sheet closes when the DApp disconnects', async () => {
  // This request gets no signature. Its failure is caught, as an unhandled rejection would fail
  // the test run.
  sign('sixth').catch(() => {})
  await waitForRequest()
  await dapp.disconnect({ topic, reason: { code: 6000, message: '' } })
  // Searches the whole list, because the request itself was posted first and is still in it.
  await vi.waitUntil(() => posted.some(({ kind }) => kind === 'wc_gone'), { timeout: 10_000 })
})

test('a DApp that proposes an unknown chain gets the supported ones', async () => {
  // This links the DApp anew, as the session before was ended. Its only chain is one that the
  // wallet doesn't know.
  const { uri = '', approval } = await dapp.connect({
    optionalNamespaces: {
      eip155: { chains: ['eip155:0'], methods: ['personal_sign'], events: [] },
    },
  })
  const { proposalId } = await wallet.pair(uri, { id: 7, addresses: signer.addresses })
  await wallet.approve(proposalId, address)
  // Other chains may be listed too. The account has the address in lower case.
  expect((await approval()).namespaces.eip155?.accounts).toContain(
    `eip155:1:${address.toLowerCase()}`,
  )
})
