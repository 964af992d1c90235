/*
 * Tests the path of a remote configuration: checking and merging it, fetching and storing it, and
 * the lookups that read it. `mergeConfig` is called directly where only its result matters; the
 * fetch test goes through the store, with a map in place of the device's storage. The store and
 * the remembered etag live in the modules and outlast a test, so the lookup test sets its own
 * configuration first.
 */
import AsyncStorage from '@react-native-async-storage/async-storage'
import { afterEach, expect, test, vi } from 'vitest'
import {
  cc,
  hydrateClientConfig,
  isStableSymbol,
  isTrustedHost,
  isUnlimited,
  knownSpenderName,
  minSend,
  refreshClientConfig,
  useClientConfig,
} from './clientConfig'
import { type ClientConfig, DEFAULT_CLIENT_CONFIG } from './defaults'
import { mergeConfig } from './mergeConfig'
import { VALID } from './validators'

const PERMIT2 = '0x000000000022D473030F116dDEE9F6B43aC78BA3'
const { approvalRules, swap, urls } = DEFAULT_CLIENT_CONFIG

/**
 * Where a built-in object is spread, one field alone is wrong. Some values would fail later if
 * accepted: `isUnlimited` passes `unlimitedMinPow2` to `BigInt`, which throws for 128.5.
 */
const refused: [keyof ClientConfig, unknown][] = [
  ['approvalRules', { ...approvalRules, unlimitedMinPow2: 300 }],
  ['approvalRules', { ...approvalRules, unlimitedMinPow2: 128.5 }],
  ['approvalRules', { ...approvalRules, ackRequired: ['unlimited', 'everything'] }],
  ['trustedHosts', ['good.example', 'Upper.example']],
  ['trustedHosts', ['nodots']],
  ['knownSpenders', { '0x1234': 'Short' }],
  ['selectorNames', { '0xA9059CBB': 'transfer' }],
  ['swap', { ...swap, defaultSlippageBps: '100' }],
  ['swap', { ...swap, slippagesBps: [] }],
  ['swap', { ...swap, gasMin: [] }],
  ['urls', { ...urls, terms: 'http://plain.example/terms' }],
  ['evmRpc', { ETH: [] }],
  ['airdropJoint', { codes: ['a'] }],
  ['minSend', { BTC: { min: 1, symbol: 'BTC', reason: 'mood', nativeOnly: false } }],
  ['feeGwei', null],
  ['stablecoins', []],
]

test.each(refused)(
  'an invalid value of %s is ignored, and other keys are used: %j',
  (key, value) => {
    // The valid `hongbao` beside the bad key shows that one mistake doesn't discard the whole
    // answer.
    const config = mergeConfig({
      hongbao: { maxAmount: 7, maxSlots: 7, ttlHours: [7] },
      [key]: value,
    })
    expect(config[key]).toEqual(DEFAULT_CLIENT_CONFIG[key])
    expect(config.hongbao.maxAmount).toBe(7)
  },
)

test('the built-in configuration is valid, except for URLs of localhost', () => {
  const keys = Object.keys(VALID) as (keyof ClientConfig)[]
  expect(keys.filter((key) => !VALID[key](DEFAULT_CLIENT_CONFIG[key]))).toEqual([
    'trustedHosts',
    'evmRpc',
    'urls',
    'explorers',
  ])
})

/**
 * A `Response` with status 304 must have a null body, or its constructor throws.
 */
const serve = (body: unknown, etag?: string, status = 200) =>
  vi.fn(
    async (_url: string, _init?: RequestInit) =>
      new Response(status === 304 ? null : JSON.stringify(body), {
        status,
        headers: etag ? { etag } : {},
      }),
  )
const sentTag = (fetch: ReturnType<typeof serve>) => fetch.mock.calls[0]?.[1]?.headers

afterEach(() => vi.unstubAllGlobals())

test('a new configuration replaces the stored one', async () => {
  const store = new Map<string, string>()
  vi.spyOn(AsyncStorage, 'getItem').mockImplementation(async (key) => store.get(key) ?? null)
  vi.spyOn(AsyncStorage, 'setItem').mockImplementation(async (key, value) => {
    store.set(key, value)
  })

  const first = serve({ ok: true, version: 3, config: { feeGwei: { ETH: 9 } } }, '"one"')
  vi.stubGlobal('fetch', first)
  // The second call gets the promise of the first, so there is a single request.
  await Promise.all([refreshClientConfig(), refreshClientConfig()])
  expect(first).toHaveBeenCalledTimes(1)
  expect(cc().feeGwei).toEqual({ ETH: 9 })

  const unchanged = serve(null, undefined, 304)
  vi.stubGlobal('fetch', unchanged)
  await refreshClientConfig()
  // The tag of the first answer is sent back. A 304 isn't `ok`, so the fetch ends early and
  // version 3 stays.
  expect(sentTag(unchanged)).toEqual({ 'if-none-match': '"one"' })
  expect(useClientConfig.getState().version).toBe(3)

  // A missing key returns to its built-in value.
  vi.stubGlobal('fetch', serve({ ok: true, version: 4, config: { stablecoins: ['ABC'] } }))
  await refreshClientConfig()
  // `toBe` demands the built-in object itself, not a merged copy.
  expect(cc().feeGwei).toBe(DEFAULT_CLIENT_CONFIG.feeGwei)

  // Resetting the store proves that ABC comes from storage, as the network fails next.
  useClientConfig.setState({ cfg: mergeConfig() })
  const offline = vi.fn(async () => Promise.reject(new Error('offline')))
  vi.stubGlobal('fetch', offline)
  await hydrateClientConfig()
  expect(cc().stablecoins).toEqual(['ABC'])
  // The answer with version 4 had no etag, so null was stored with it and no condition is sent.
  expect(offline).toHaveBeenCalledWith(expect.anything(), expect.objectContaining({ headers: {} }))
})

test('approval rules can only get stricter', () => {
  // Each value is laxer than the built-in one: a higher threshold flags fewer amounts, and the
  // empty list would drop confirmations.
  const lenient = { unlimitedMinPow2: 255, longExpiryDays: 300, ackRequired: [] }
  expect(mergeConfig({ approvalRules: lenient }).approvalRules).toEqual(approvalRules)
  const strict = { unlimitedMinPow2: 64, longExpiryDays: 1, ackRequired: ['unknownSpender'] }
  // The lists are united, so the service can add a confirmation but not remove one.
  const ackRequired = [...approvalRules.ackRequired, 'unknownSpender']
  expect(mergeConfig({ approvalRules: strict }).approvalRules).toEqual({ ...strict, ackRequired })
})

test('looks up names, hosts and minimum amounts', () => {
  useClientConfig.setState({ cfg: mergeConfig({ trustedHosts: ['wallet.example'] }) })
  // The dot in front of the trusted host matters: "evilwallet.example" ends with "wallet.example"
  // but not with ".wallet.example".
  expect(
    ['wallet.example', 'App.Wallet.example', 'evilwallet.example', '', null].map(isTrustedHost),
  ).toEqual([true, true, false, false, false])
  // "constructor" exists on every plain object, so only an own-key check returns null for it.
  expect([PERMIT2, 'constructor', null].map(knownSpenderName)).toEqual([
    'Uniswap Permit2',
    null,
    null,
  ])
  // "usdc.e" becomes "USDC.E" and then "USDC"; "BridgedUSDT" loses its prefix after the same
  // upper-casing.
  expect(
    ['usdc.e', 'axlUSDC', 'BridgedUSDT', 'USDT', 'ETH', '', undefined].map(isStableSymbol),
  ).toEqual([true, true, true, true, false, false, false])
  // The rule for XRP applies to the native coin only. Chains are matched with their exact case, so
  // "btc" finds no rule.
  expect(minSend('XRP', false)).toBeNull()
  expect(minSend('XRP', true)).toEqual({ min: 1, symbol: 'XRP', reason: 'reserve' })
  expect(minSend('btc', true)).toBeNull()
  // The threshold 2^128 itself already counts as unlimited.
  expect([2n ** 128n - 1n, 2n ** 128n].map(isUnlimited)).toEqual([false, true])
})
