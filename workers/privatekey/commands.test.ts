/*
 * Runs the private-key commands against a test service, with the network, the login token, the
 * biometric prompt and the secure store replaced by stubs. The tests share one signed-in user, so
 * wallets pile up on the service from one test to the next, while `newDevice` swaps in an empty
 * store. This split lets a test act as a second phone: the service still lists the wallets, but
 * their keys are absent until an import brings them back.
 */
import { recoverMessageAddress } from 'viem'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { startService, type TestService } from '../../service/testClient'
import { startRun } from '../host'
import { privateKeyCommands as page } from './commands'
import { keysOfPhrase } from './derive'

// The page loads its node URLs from its own origin.
vi.hoisted(() => vi.stubGlobal('location', { origin: '' }))

const PHRASE = `${'abandon '.repeat(11)}about`
/**
 * The key of the EVM address that PHRASE derives, so an import of either one can meet the other's
 * wallet.
 */
const EVM_KEY = '0x1ab42cc412b618bdea3a599e3c9bae199ebf030895b039e9db1e30dafb12b727'

let service: TestService
let userId: number
beforeAll(async () => {
  service = await startService()
  const session = service.signIn('keys@example.com')
  userId = session.userId
  // Has to be taken before the stub is set, or the stub would call itself. The page's URLs have no
  // origin here, so the stub resolves them against the test service.
  const realFetch = globalThis.fetch
  const { origin } = service.service
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => realFetch(new URL(url, origin), init))
  // Returns the session token for whatever name is asked.
  vi.stubGlobal('localStorage', { getItem: () => session.token })
})
afterAll(async () => {
  vi.unstubAllGlobals()
  await service.end()
})

/**
 * A mock, so that a test can make the owner refuse and later agree again.
 */
const authenticate = vi.fn(async () => 'ok')
vi.stubGlobal('__VX_NATIVE_BIOMETRIC__', { authenticate })

/** Simulates a new device with an empty secure store. */
function newDevice() {
  const items = new Map<string, string>()
  vi.stubGlobal('__VX_NATIVE_KEYSTORE__', {
    get: async (key: string) => items.get(key) ?? null,
    set: async (key: string, value: string) => void items.set(key, value),
    remove: async (key: string) => void items.delete(key),
  })
  // Gives the test the live map, to check under which names the page stores its items.
  return items
}

const addressesOf = (walletId: number) => service.service.wallets.get(walletId)?.addresses
const run = () => startRun('personalSign')

test('a new wallet belongs to its phrase, which is shown only after authentication', async () => {
  const items = newDevice()
  const { walletId, mnemonic } = await page.createLocalWallet({ userId, label: 'Mine' })
  const derived = keysOfPhrase(mnemonic).map(({ address }) => address)
  const addresses = addressesOf(walletId) ?? {}
  expect(Object.keys(addresses).sort()).toEqual(['BTC', 'BTC_TR', 'EVM', 'SOL', 'SUI', 'TRX'])
  // The phrase derives more address types than the wallet uses, so the wallet's addresses only
  // have to be among them.
  expect(derived).toEqual(expect.arrayContaining(Object.values(addresses)))
  const unproven = await service.call('GET', '/wallet/address/unproven-count', {
    token: localStorage.getItem('vx_jwt_pk') ?? '',
  })
  // Creating the wallet has to prove its addresses as well, with no further step.
  expect(unproven.body).toMatchObject({ count: 0 })

  // The deletion of the account finds the item by this name.
  expect([...items.keys()]).toEqual([`pk:${userId}:${walletId}`])
  expect(await page.exportMnemonic({ userId, walletId })).toEqual({ mnemonic })
  // Stays in force for the calls below, until the mock is set to succeed again.
  authenticate.mockRejectedValue(new Error('user_cancel'))
  const refusal = { code: 'NOT_CONFIRMED' }
  await expect(page.exportMnemonic({ userId, walletId })).rejects.toMatchObject(refusal)
  await expect(page.exportPrivateKeys({ userId, walletId })).rejects.toMatchObject(refusal)
  // Without authentication, nobody can add a wallet whose phrase they know.
  const known = { kind: 'mnemonic', secret: PHRASE, userId } as const
  // The user has a wallet by now and `isConfirmed` isn't passed, so both ways to add another one
  // have to ask the owner.
  const selected = keysOfPhrase(PHRASE)
  await expect(page.importCommit({ ...known, selected })).rejects.toMatchObject(refusal)
  await expect(page.createLocalWallet({ userId })).rejects.toMatchObject(refusal)
  // Later tests also add wallets to this account and would fail at the prompt without this reset.
  authenticate.mockResolvedValue('ok')
})

test('the keys of a new wallet are stored even if the response is lost', async () => {
  const items = newDevice()
  const realFetch = globalThis.fetch
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    // The request is completed first, so the service has created the wallet by the time the page
    // sees an error.
    const response = await realFetch(url, init)
    if (url.endsWith('/wallet/private-key')) throw new Error('cut off')
    return response
  })
  // Earlier tests left wallets in this account. The count lets `slice` pick out just the ones
  // created here.
  const before = service.service.wallets.of(userId).length
  await expect(page.createLocalWallet({ userId })).rejects.toThrow('连不上服务')
  vi.stubGlobal('fetch', realFetch)
  const created = service.service.wallets.of(userId).slice(before)
  expect([...items.keys()]).toEqual(created.map(({ id }) => `pk:${userId}:${id}`))
  // A second wallet here would mean that the page had repeated the request after the lost
  // response.
  expect(created).toHaveLength(1)
})

test('every imported address ends up in a wallet, with its key', async () => {
  newDevice()
  const key = { kind: 'privatekey', secret: EVM_KEY, chain: 'EVM' } as const
  // Capitals and outer spaces must not matter. The export further down has to return the tidy
  // form.
  const phrase = { kind: 'mnemonic', secret: `  ${PHRASE.toUpperCase()} ` } as const
  type Source = typeof key | typeof phrase
  /** Imports like the app: into the wallet that the page suggests, or into a new one. */
  async function bring(source: Source, subtypes: string) {
    const { candidates } = await page.importDiscover(source)
    // Addresses without a subtype are taken in any case. Others are matched by substring: 'sol_0_0
    // p2wpkh' would also let 'sol_0' through, but 'sol_0' doesn't let 'sol_0_0' through.
    const selected = candidates
      .filter(({ subtype }) => !subtype || subtypes.includes(subtype))
      .map((address) => ({ ...address, used: address.family === 'EVM' }))
    const target = await page.importTarget({ ...source, selected })
    // Without a target this is undefined, and `importCommit` then makes a new wallet.
    const mergeWalletId = target?.walletId
    const { walletId } = await page.importCommit({ ...source, userId, selected, mergeWalletId })
    const { addresses } = await page.hasLocalShares({ userId, walletId })
    expect(addresses).toEqual(expect.arrayContaining(selected.map(({ address }) => address)))
    return { walletId, isWhole: target?.isWhole }
  }

  const single = await bring(key, 'p2wpkh')
  // No target was suggested, so the key got a wallet of its own.
  expect(single.isWhole).toBeUndefined()
  expect(await page.exportMnemonic({ userId, ...single })).toEqual({ reason: 'NO_MNEMONIC' })
  // Don't show a phrase for a wallet that it restores only partly.
  const selected = keysOfPhrase(PHRASE).filter(({ family }) => family === 'EVM')
  const part = { ...phrase, userId, selected, mergeWalletId: single.walletId }
  expect(await page.importCommit(part)).toEqual({ walletId: single.walletId, merged: true })
  expect(await page.exportMnemonic({ userId, ...single })).toEqual({ reason: 'NO_MNEMONIC' })
  // The phrase has the EVM address of that wallet, but other Tron and Bitcoin addresses.
  const allAddresses = await bring(phrase, 'sol_0_0 p2wpkh')
  expect(allAddresses).not.toMatchObject({ walletId: single.walletId })
  // Kept to check at the end that later imports leave the wallet's main addresses unchanged.
  const main = addressesOf(allAddresses.walletId)
  // More addresses were used later, or are imported from another phone.
  expect(await bring(phrase, 'sol_0 p2tr p2pkh')).toEqual({ ...allAddresses, isWhole: true })
  expect(await bring(key, 'p2wpkh p2pkh')).toEqual({ ...single, isWhole: true })
  const addresses = async () => (await page.hasLocalShares({ userId, ...allAddresses })).addresses
  // Taken on the first phone. The comparison after `newDevice` includes the order, because the
  // first address of a chain is its main one.
  const here = await addresses()
  expect(await page.exportMnemonic({ userId, ...allAddresses })).toEqual({ mnemonic: PHRASE })
  newDevice()
  // Only one Bitcoin type is selected here, yet the new phone must end up with the keys of all
  // addresses that the wallet had on the old one.
  expect(await bring(phrase, 'p2wpkh')).toEqual({ ...allAddresses, isWhole: true })
  expect(await addresses()).toEqual(here)
  expect(addressesOf(allAddresses.walletId)).toMatchObject(main ?? {})
})

test('a private key is added to the wallet with its address, unless other addresses would be lost', async () => {
  newDevice()
  const { walletId, mnemonic } = await page.createLocalWallet({ userId })
  const evm = keysOfPhrase(mnemonic).find(({ family }) => family === 'EVM')
  const secret = { kind: 'privatekey', secret: `${evm?.privateKey}`, chain: 'EVM' } as const
  const { candidates } = await page.importDiscover(secret)
  // One EVM key also yields addresses on other chains. They differ from those that the phrase
  // gives this wallet.
  const selected = candidates.filter(({ subtype }) => !subtype || subtype === 'p2wpkh')
  const wallet = { userId, walletId }

  // On another device the wallet is view-only until one of its keys is imported.
  newDevice()
  const nothing = { complete: false, families: [], addresses: [], own: {} }
  expect(await page.hasLocalShares(wallet)).toEqual(nothing)
  expect(await page.exportPrivateKeys(wallet)).toEqual({ reason: 'RECOVER_REQUIRED' })
  const hello = { ...wallet, chain: 'ETH', message: 'hello' }
  // The signer finds no stored keys for the wallet and throws before anything is signed.
  await expect(page.personalSign(hello, run())).rejects.toThrow('私钥')

  const used = selected.map((address) => ({ ...address, used: true }))
  // The key's other addresses aren't in this wallet. If they are in use, joining it would leave
  // them out, so no target may be suggested.
  expect(await page.importTarget({ ...secret, selected: used })).toBeNull()
  const joining = [{ family: 'EVM', address: evm?.address }]
  const target = await page.importTarget({ ...secret, selected })
  // Now only the EVM address joins. `isWhole` is false because this key can't restore the wallet's
  // other addresses.
  expect(target).toEqual({ walletId, joining, isWhole: false })
  await page.importCommit({ ...secret, userId, selected, mergeWalletId: walletId })
  expect(await page.hasLocalShares(wallet)).toMatchObject({ families: ['EVM'] })
  expect(await page.exportMnemonic(wallet)).toEqual({ reason: 'NO_MNEMONIC' })
  const { signature } = await page.personalSign(hello, run())
  // Recovering the address from the signature shows that the imported key signed, not just that
  // some signature came back.
  expect(await recoverMessageAddress({ message: 'hello', signature })).toBe(evm?.address)
})
