/*
 * Checks how a downloaded chain list is merged into the built-in catalogue, and how token keys,
 * display symbols, colors and logo URLs are derived. The catalogue is module state shared by the
 * tests, so a merge in one test would otherwise leak into the next. Coin IDs taken from official
 * entries outlast later merges.
 */
import { afterEach, expect, test } from 'vitest'
import {
  applyOfficialChains,
  defaultTokens,
  dispSym,
  getChain,
  getChains,
  isEvmChain,
  pickColor,
} from './catalogue'
import { logoUrl, tokenLogoByContract } from './logos'
import { tokenDetailTarget, tokenKeyOf } from './tokenKeys'

const bsc = { key: 'bsc', name: 'BSC', native: 'BNB', family: 'EVM', chainId: 56, cgId: 'other' }
const hood = { key: 'hood', name: 'Hood', native: 'HOD', family: 'EVM', cgId: 'hood-coin' }
const builtIn = getChains().map(({ key }) => key)

// An empty list is ignored, so the reset needs one valid entry; a built-in chain adds no key.
afterEach(() => applyOfficialChains([bsc]))

test("an official chain extends a built-in one, but can't rename its coin", () => {
  applyOfficialChains([
    { ...bsc, name: 'Polygon', native: 'POL', explorerUrl: 'https://a.example' },
  ])
  expect(getChain('Bsc')).toMatchObject({
    key: 'BSC',
    name: 'BNB Chain',
    native: 'BNB',
    explorerUrl: 'https://a.example',
    chainId: 56,
    color: '#f3ba2f',
    group: '主流',
  })
  // The built-in coin ID wins over the entry's "other".
  expect(logoUrl('bsc')).toMatch(/\/logos\/binancecoin\.png\?v=2$/)
})

test('each merge starts from the built-in chains', () => {
  applyOfficialChains([hood])
  expect(getChains().at(-1)).toMatchObject({ key: 'HOOD', short: 'H' })

  // The empty list changes nothing, so HOOD from the previous call remains.
  applyOfficialChains([])
  expect(isEvmChain('hood')).toBe(true)

  applyOfficialChains([bsc])
  expect(getChains().map(({ key }) => key)).toEqual(builtIn)
  expect(isEvmChain('hood')).toBe(false)
  // The chain is gone, but its coin ID stays registered under its native symbol.
  expect(logoUrl('HOD')).toContain('hood-coin')
})

test("an official list can't reuse the chain ID of a built-in chain", () => {
  // 56 belongs to BSC, so HOOD gets no ID, while BSC keeps 56 although the entry says 1.
  applyOfficialChains([
    { ...hood, chainId: 56 },
    { ...bsc, chainId: 1 },
  ])
  expect([getChain('HOOD')?.chainId, getChain('BSC')?.chainId]).toEqual([undefined, 56])
})

test('invalid entries are skipped, the others are used', () => {
  applyOfficialChains([
    null,
    { ...hood, family: 'evm' },
    { ...hood, native: '' },
    { ...hood, key: 5 },
    { ...hood, key: 'good' },
  ])
  expect(getChains().map(({ key }) => key)).toEqual([...builtIn, 'GOOD'])
})

// CONFLUX and BOTCHAIN are EVM chains too, but their own cases come before the family's rule.
test.each([
  ['BASE', ['ETH', 'USDT', 'USDC']],
  ['CONFLUX', ['CFX']],
  ['BOTCHAIN', ['BOT', 'USDT']],
  ['TRX', ['TRX', 'USDT']],
  ['SOL', ['SOL', 'USDT', 'USDC']],
  ['BTC_TR', ['BTC']],
  ['COSMOS', ['ATOM']],
  ['NOWHERE', []],
])('%s offers %j', (key, tokens) => {
  expect(defaultTokens(key)).toEqual(tokens)
})

test('symbols are cleaned up and shortened', () => {
  const contract = '0xdAC17F958D2ee523a2206206994597C13D831ec7'
  expect(tokenKeyOf('BNB', ` ${contract} `)).toBe(`bsc:${contract.toLowerCase()}`)
  // Solana addresses are case-sensitive, so only the 0x contract above is lowercased.
  expect(tokenKeyOf('Solana', 'EPjFWdd5')).toBe('solana:EPjFWdd5')
  expect(tokenKeyOf('', contract)).toBeNull()

  const none = { tokenKey: null, symbol: null, chain: null, hint: null }
  expect(tokenDetailTarget('eth:0x1', ' ')).toEqual({ ...none, tokenKey: 'eth:0x1' })
  expect(tokenDetailTarget(null, ' SOL ', { chain: 'ETH' })).toEqual({
    ...none,
    symbol: 'SOL',
    chain: 'ETH',
  })
  expect(tokenDetailTarget(':x', '')).toBeNull()
  expect(['matic', 'WMATIC', undefined].map(dispSym)).toEqual(['POL', 'WMATIC', ''])
  // Length counts code points, so a crown, which takes two UTF-16 units, is never cut in half.
  expect(['\u202eCDSU\n', '👑'.repeat(300)].map(dispSym)).toEqual(['CDSU', `${'👑'.repeat(24)}…`])
})

test('colors and logo URLs', () => {
  // "BTC" hashes to 66097, and 66097 % 9 = 1 picks the second color. Empty text is hashed as "?",
  // whose code 63 gives index 0.
  expect([pickColor('BTC'), pickColor(''), pickColor('?')]).toEqual([
    '#627eea',
    '#f7931a',
    '#f7931a',
  ])
  expect(tokenLogoByContract('bsc', ' 0xA&b ', 'A B')).toMatch(
    /\/api\/v1\/logo\/token\?chain=BSC&contract=0xA%26b&symbol=A%20B&img=1&v=2$/,
  )
  expect(tokenLogoByContract('bsc', ' ', 'A')).toBeUndefined()
})
