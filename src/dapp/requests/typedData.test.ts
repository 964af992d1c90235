/*
 * Feeds crafted messages to parseTypedData and compares the warnings, kind and amount it derives
 * with fixed expectations. The helper analyse wraps each message in a shared domain, on chain 137
 * and at a fixed time, so the table's rows differ only in their message and type name. Later tests
 * replace the declared types to show that undeclared fields have no effect, then cover chain IDs
 * and invalid input. The last table checks which warnings require an acknowledgement.
 */
import { expect, test } from 'vitest'
import { PAYS_CONTRACT, warningsNeedAck } from './riskWarnings'
import { parseTypedData } from './typedData'

/**
 * Passed as the current time, so that expiry checks don't depend on the clock.
 */
const NOW = 1_800_000_000
const DAY_SECONDS = 86_400
/**
 * The expected warnings rely on spenderName not knowing this address, but knowing ROUTER.
 */
const SPENDER = '0x1111111111111111111111111111111111111111'
const ROUTER = '0x3fC91A3afd70395Cd496C647d5a6CC9D4B2b7FAD'
const TOKEN = '0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48'
const OWN = '0x2222222222222222222222222222222222222222'
const HASH = `0x${'ab'.repeat(32)}`
/**
 * The largest 160-bit integer, kept as a decimal string because a JavaScript number would round
 * it.
 */
const MAX_160 = String(2n ** 160n - 1n)

/**
 * Has the expected chain ID and a contract, so the table's rows get no warning about either.
 */
const domain = { name: 'Any', chainId: 137, verifyingContract: TOKEN }
/**
 * Domain fields must be declared here, or signedPart drops them. The message type is left
 * undeclared, so messages pass through unchanged.
 */
const types = {
  EIP712Domain: Object.keys(domain).map((name) => ({ name, type: 'string' })),
}
/**
 * Expires after one day by default, well below the 30 days at which the warning starts.
 */
const part = (amount: unknown, expiration: unknown = NOW + DAY_SECONDS) => ({
  token: TOKEN,
  amount,
  expiration,
})
/**
 * The extra properties come last, so a test can replace the shared types or set a primary type.
 */
const analyse = (message: object, more: object = {}) =>
  parseTypedData({ types, domain, message, ...more }, 137, NOW, OWN)

// Each row holds a name, a message and its warnings in the order parseTypedData lists them. Two
// rows fix the expiry limit: 30 days, or 2,592,000 seconds, pass, and one second more warns. In a
// one-time transfer only the first token decides whether it is unlimited, whereas one unlimited
// token anywhere in a lasting approval is enough.
test.each<[string, object, string[]]>([
  ['a small approval', { spender: ROUTER, details: part('5') }, []],
  [
    'an approval just below the unlimited ones',
    { spender: ROUTER, details: part(String(2n ** 128n - 1n)) },
    [],
  ],
  ['an unlimited approval', { spender: ROUTER, details: part(MAX_160) }, ['无限额度授权']],
  ['an unlimited approval as a number', { spender: ROUTER, details: part(1e40) }, ['无限额度授权']],
  [
    'an unlimited approval in hexadecimal digits',
    { spender: ROUTER, details: part(`0x${'f'.repeat(40)}`) },
    ['无限额度授权'],
  ],
  ['an unknown spender', { spender: SPENDER, details: part('5') }, ['陌生授权对象']],
  ['an expiry after 30 days', { spender: ROUTER, details: part('5', NOW + 30 * DAY_SECONDS) }, []],
  [
    'a longer expiry',
    { spender: ROUTER, details: part('5', NOW + 30 * DAY_SECONDS + 1) },
    ['授权期限过长'],
  ],
  [
    'several tokens, the last one unlimited',
    { spender: ROUTER, details: [part('5'), part(MAX_160)] },
    ['一次授权多个代币', '无限额度授权'],
  ],
  [
    'a transfer of several tokens',
    { spender: ROUTER, deadline: NOW, permitted: [part('5'), part(MAX_160)] },
    ['一次授权多个代币'],
  ],
  [
    'an unlimited transfer with an unsigned smaller approval',
    { spender: ROUTER, deadline: NOW, permitted: part(MAX_160), details: part('5') },
    ['无限额度授权'],
  ],
  [
    'a permit without an expiry',
    { owner: SPENDER, spender: SPENDER, value: MAX_160, deadline: String(2n ** 256n - 1n) },
    ['无限额度授权', '授权期限过长', '陌生授权对象'],
  ],
  [
    'a permit in the format of DAI',
    { holder: SPENDER, spender: SPENDER, nonce: 0, expiry: 0, allowed: true },
    ['无限额度授权', '授权期限过长', '陌生授权对象'],
  ],
  [
    'a signed transfer',
    { from: ROUTER, to: SPENDER, value: '5', validAfter: 0, validBefore: NOW, nonce: '0x01' },
    ['陌生授权对象'],
  ],
  [
    'a signed transfer to a known contract',
    { from: OWN, to: ROUTER, value: '5', validAfter: 0, validBefore: NOW, nonce: '0x01' },
    [PAYS_CONTRACT],
  ],
  [
    'a call in the name of the signer',
    { nonce: 0, from: ROUTER, functionSignature: '0x095ea7b3' },
    ['无法看出签名后会发生什么'],
  ],
  [
    'full control over a lending account, called "permit"',
    { signer: OWN, sender: SPENDER, nonce: 0, deadline: NOW, value: 0, data: '0x1f8b5215' },
    ['签名后,其中写明的地址或密钥可能动用你的资产,或替你操作'],
  ],
  [
    'control of a position',
    { authorizer: OWN, authorized: SPENDER, isAuthorized: true },
    ['签名后,其中写明的地址或密钥可能动用你的资产,或替你操作'],
  ],
  [
    'a withdrawal from an exchange',
    { chain: 'Mainnet', destination: SPENDER, amount: '25000' },
    ['签名后,其中写明的地址或密钥可能动用你的资产,或替你操作'],
  ],
  [
    'a withdrawal to an address padded to 32 bytes',
    { chain: 'Mainnet', destination: `0x${'0'.repeat(24)}${SPENDER.slice(2)}`, amount: '25000' },
    ['签名后,其中写明的地址或密钥可能动用你的资产,或替你操作'],
  ],
  [
    'a withdrawal to another chain',
    { destination: '7xKXtg2CW87d97TXJSDpbD5jBkheTqA83TZRuJosgAsU', amount: '25000' },
    ['签名后,其中写明的地址或密钥可能动用你的资产,或替你操作'],
  ],
  [
    'authorized accounts inside a string',
    { chain: 'Mainnet', signers: `{"authorizedUsers":["${SPENDER}"],"threshold":1}`, nonce: 7 },
    ['签名后,其中写明的地址或密钥可能动用你的资产,或替你操作'],
  ],
  [
    'an authorized account',
    { agent: SPENDER, name: 'Mainnet' },
    ['签名后,其中写明的地址或密钥可能动用你的资产,或替你操作'],
  ],
  ['a vote', { from: OWN, space: 'dao', proposal: HASH, choice: 1 }, []],
  [
    'an authorized account next to a sentence',
    { agent: SPENDER, name: 'Welcome to Any', nonce: 0 },
    ['签名后,其中写明的地址或密钥可能动用你的资产,或替你操作'],
  ],
  [
    'a registered key next to a sentence',
    { statement: 'Sign in to Any', publicKey: HASH, nonce: 7 },
    ['签名后,其中写明的地址或密钥可能动用你的资产,或替你操作'],
  ],
  ['a login', { wallet: OWN, statement: 'Sign in to Any', nonce: HASH, issuedAt: NOW }, []],
  [
    'the hash of an action of a shared account',
    { chain: 'Mainnet', actionHash: HASH, nonce: 7 },
    ['只有一串哈希,无法看出签名后会发生什么'],
  ],
  [
    'an exchange order',
    { market: 'ETH-USD', size: '5', price: '1', isBuy: false },
    ['无法看出签名后会发生什么'],
  ],
  [
    'a price next to a sentence',
    { statement: 'Sign in to Any', nonce: 7, price: '1' },
    ['无法看出签名后会发生什么'],
  ],
  [
    'an exchange order as a query string',
    { message: 'side=SELL&price=1&remark=Welcome to Any' },
    ['无法看出签名后会发生什么'],
  ],
  ['a bare hash', { root: HASH }, ['只有一串哈希,无法看出签名后会发生什么']],
  [
    'the hash of an exchange order',
    { source: 'a', connectionId: HASH },
    ['只有一串哈希,无法看出签名后会发生什么'],
  ],
])('%s', (_, message, warnings) => {
  // The row with a holder has no value field, so only this type name makes it a permit. The row
  // with a signer shows the opposite: without a spender, the name alone isn't enough.
  const primaryType = 'holder' in message || 'signer' in message ? 'Permit' : 'Any'
  // Compares the whole list, so an additional warning or another order fails too.
  expect(analyse(message, { primaryType }).warnings).toEqual(warnings)
})

test("numbers in an unusual notation don't hide a permit", () => {
  // The nonce must be declared as an integer, because signedPart converts only those. All three
  // notations then become "7", although the first has the length of a 32-byte hash.
  const types = {
    EIP712Domain: [],
    Any: [
      { name: 'agent', type: 'address' },
      { name: 'name', type: 'string' },
      { name: 'nonce', type: 'uint64' },
    ],
  }
  for (const nonce of [`0x${'7'.padStart(64, '0')}`, '0b111', ' 7']) {
    const message = { agent: SPENDER, name: 'Mainnet', nonce }
    // The empty domain type also causes the warning about a missing contract, so this checks for
    // one entry instead of the whole list.
    expect(analyse(message, { types, primaryType: 'Any' }).warnings).toContain(
      '签名后,其中写明的地址或密钥可能动用你的资产,或替你操作',
    )
  }
})

test("an undeclared domain is ignored, because it isn't signed", () => {
  // Without a declared domain type, parseTypedData uses an empty one. The contract and chain ID
  // are dropped, which leaves one warning and no chain to compare.
  expect(analyse({ text: 'Sign in' }, { types: {} }).warnings).toEqual(['签名缺少验证合约'])
})

test('unsigned fields are ignored', () => {
  // Declaring the addresses as integers turns them into decimal strings, which doesn't affect the
  // properties checked below.
  const types = {
    EIP712Domain: [{ name: 'name', type: 'string' }],
    Permit: ['owner', 'spender', 'value', 'deadline'].map((name) => ({ name, type: 'uint256' })),
  }
  // If these fields were kept, "permitted" would be read first, and the result would be a permit2
  // for an amount of 1 without the unlimited warning.
  const decoy = { details: part('1'), permitted: part('1') }
  const message = { owner: SPENDER, spender: SPENDER, value: MAX_160, deadline: NOW, ...decoy }
  const analysis = analyse(message, { types, primaryType: 'Permit' })
  // The contract is empty because the domain type declares only a name.
  expect(analysis).toMatchObject({ kind: 'permit', amountRaw: MAX_160, verifyingContract: '' })
  expect(analysis.message).not.toHaveProperty('details')
  expect(analysis.warnings).toContain('无限额度授权')
})

// The hexadecimal 0x89 is 8 × 16 + 9 = 137, so it matches. Without a chain ID, nothing is
// compared.
test.each([
  ['0x89', 137, []],
  [137, 1, ['签名网络与当前网络不一致']],
  [undefined, 1, []],
])('a domain for chain %j on chain %i', (chainId, current, warnings) => {
  // Passes JSON text instead of an object. Stringifying also removes an undefined chain ID, so the
  // last row has no such field.
  const typedData = JSON.stringify({
    types,
    domain: { ...domain, chainId },
    message: { text: 'Sign in' },
  })
  expect(parseTypedData(typedData, current).warnings).toEqual(warnings)
})

// Two of these fail to parse, and the others aren't objects. All are treated as an empty request,
// which must still need an acknowledgement instead of passing silently or throwing.
test.each(['{"domain":', 'null', '', '[1]', undefined])('%j is not typed data', (nonsense) => {
  const { kind, warnings } = parseTypedData(nonsense, 1)
  expect(kind).toBe('other')
  expect(warningsNeedAck(warnings)).toBe(true)
})

// One serious warning is enough, whatever stands next to it. The text in the last row is added by
// typedDataView, not by parseTypedData.
test.each([
  [[], false],
  [['陌生授权对象'], false],
  [['陌生授权对象', '无限额度授权'], true],
  [['无法识别这个代币,请核对合约地址'], true],
])('%j needs the tick: %s', (warnings, needed) => {
  expect(warningsNeedAck(warnings)).toBe(needed)
})
