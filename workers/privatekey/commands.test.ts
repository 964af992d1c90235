import { recoverMessageAddress } from 'viem'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { startService, type TestService } from '../../service/testClient'
import { startRun } from '../host'
import { privateKeyCommands as page } from './commands'
import { keysOfPhrase } from './derive'

const PHRASE = `${'abandon '.repeat(11)}about`
const EVM_KEY = '0x1ab42cc412b618bdea3a599e3c9bae199ebf030895b039e9db1e30dafb12b727'

let service: TestService
let userId: number
beforeAll(async () => {
  service = await startService()
  const session = service.signIn('keys@example.com')
  userId = session.userId
  const reach = globalThis.fetch
  const { origin } = service.service
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => reach(new URL(url, origin), init))
  vi.stubGlobal('localStorage', { getItem: () => session.token })
})
afterAll(async () => {
  vi.unstubAllGlobals()
  await service.end()
})

const authenticate = vi.fn(async () => 'ok')
vi.stubGlobal('__VX_NATIVE_BIOMETRIC__', { authenticate })

/** From here on the page runs on a device that holds nothing yet. */
function newDevice() {
  const items = new Map<string, string>()
  vi.stubGlobal('__VX_NATIVE_KEYSTORE__', {
    get: async (key: string) => items.get(key) ?? null,
    set: async (key: string, value: string) => void items.set(key, value),
    remove: async (key: string) => void items.delete(key),
  })
  return items
}

const addressesOf = (walletId: number) => service.service.wallets.get(walletId)?.addresses
const run = () => startRun('personalSign')

test('a new wallet is its phrase, and the phrase needs the owner', async () => {
  const items = newDevice()
  const { walletId, mnemonic } = await page.createLocalWallet({ userId, label: 'Mine' })
  const derived = keysOfPhrase(mnemonic).map(({ address }) => address)
  const addresses = addressesOf(walletId) ?? {}
  expect(Object.keys(addresses).sort()).toEqual(['BTC', 'BTC_TR', 'EVM', 'SOL', 'SUI', 'TRX'])
  expect(derived).toEqual(expect.arrayContaining(Object.values(addresses)))
  const unproven = await service.call('GET', '/wallet/address/unproven-count', {
    token: localStorage.getItem('vx_jwt_pk') ?? '',
  })
  expect(unproven.body).toMatchObject({ count: 0 })

  // The account's wipe finds the item by its name.
  expect([...items.keys()]).toEqual([`pk:${userId}:${walletId}`])
  expect(await page.exportMnemonic({ userId, walletId })).toEqual({ mnemonic })
  authenticate.mockRejectedValue(new Error('user_cancel'))
  const refusal = { code: 'NOT_CONFIRMED' }
  await expect(page.exportMnemonic({ userId, walletId })).rejects.toMatchObject(refusal)
  await expect(page.exportPrivateKeys({ userId, walletId })).rejects.toMatchObject(refusal)
  // Nor does anybody else add a wallet whose phrase they know.
  const known = { kind: 'mnemonic', secret: PHRASE, userId } as const
  const selected = keysOfPhrase(PHRASE)
  await expect(page.importCommit({ ...known, selected })).rejects.toMatchObject(refusal)
  await expect(page.createLocalWallet({ userId })).rejects.toMatchObject(refusal)
  authenticate.mockResolvedValue('ok')
})

test('the keys of a wallet are here even when nobody hears that it was made', async () => {
  const items = newDevice()
  const reach = globalThis.fetch
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const response = await reach(url, init)
    if (url.endsWith('/wallet/private-key')) throw new Error('cut off')
    return response
  })
  const before = service.service.wallets.of(userId).length
  await expect(page.createLocalWallet({ userId })).rejects.toThrow('连不上服务')
  vi.stubGlobal('fetch', reach)
  const made = service.service.wallets.of(userId).slice(before)
  expect([...items.keys()]).toEqual(made.map(({ id }) => `pk:${userId}:${id}`))
  expect(made).toHaveLength(1)
})

test('the wallets of a deleted account go on in the next one, with their phrase', async () => {
  const items = newDevice()
  const { walletId, mnemonic } = await page.createLocalWallet({ userId })
  items.set(`pk:7:${walletId}`, String(items.get(`pk:${userId}:${walletId}`)))
  items.delete(`pk:${userId}:${walletId}`)
  const wallets = [{ id: walletId, label: 'Mine' }]
  const { adopted } = await page.adoptWallets({ userId, formerId: 7, wallets })
  const to = Number(adopted[0]?.to)
  expect([...items.keys()]).toEqual([`pk:${userId}:${to}`])
  expect(await page.exportMnemonic({ userId, walletId: to })).toEqual({ mnemonic })
  expect(addressesOf(to)).toEqual(addressesOf(walletId))
})

test('a wallet of one key learns further chains from a phrase, and forgets none', async () => {
  newDevice()
  const secret = { kind: 'privatekey', secret: EVM_KEY, chain: 'EVM' } as const
  const { candidates } = await page.importDiscover(secret)
  const selected = candidates.filter(({ subtype }) => !subtype || subtype === 'p2wpkh')
  const { walletId } = await page.importCommit({ ...secret, userId, selected })
  const wallet = { userId, walletId }
  expect(await page.hasLocalShares(wallet)).toEqual({
    complete: true,
    families: ['EVM', 'TRX', 'BTC'],
    addresses: selected.map(({ address }) => address),
    own: Object.fromEntries(selected.map(({ family, address }) => [family, address])),
  })
  expect(await page.exportMnemonic(wallet)).toEqual({ reason: 'NO_MNEMONIC' })

  // The phrase has the wallet's EVM address, but Tron and bitcoin addresses of its own.
  const phrase = { kind: 'mnemonic', secret: `  ${PHRASE.toUpperCase()} ` } as const
  const found = await page.importDiscover(phrase)
  const before = addressesOf(walletId)
  const merged = await page.importCommit({
    ...phrase,
    userId,
    selected: found.candidates.filter(({ subtype }) => subtype !== 'sol_0'),
    mergeWalletId: walletId,
  })
  expect(merged).toEqual({ walletId, merged: true })
  expect(addressesOf(walletId)).toMatchObject(before ?? {})
  expect((await page.hasLocalShares(wallet)).families.sort()).toEqual([
    ...['BTC', 'EVM', 'SOL', 'SUI', 'TRX'],
  ])
  // Written down, it would not bring back the Tron and bitcoin addresses.
  expect(await page.exportMnemonic(wallet)).toEqual({ reason: 'NO_MNEMONIC' })

  // Elsewhere the wallet can only be watched, until one of its keys comes along.
  newDevice()
  expect(await page.hasLocalShares(wallet)).toEqual({
    complete: false,
    families: [],
    addresses: [],
    own: {},
  })
  expect(await page.exportPrivateKeys(wallet)).toEqual({ reason: 'RECOVER_REQUIRED' })
  const hello = { ...wallet, chain: 'ETH', message: 'hello' }
  await expect(page.personalSign(hello, run())).rejects.toThrow('私钥')
  await page.importCommit({ ...secret, userId, selected, mergeWalletId: walletId })
  const { signature } = await page.personalSign(hello, run())
  expect(await recoverMessageAddress({ message: 'hello', signature })).toBe(before?.EVM)
})
