/*
 * Tests the rules of the send form as plain functions, without rendering or network calls: address
 * checks, recipient risks, limits and errors of the amount, the choice of asset and paying
 * address, and sponsorship. The balance rows are shared by several tests and contain look-alike
 * assets on purpose, so changing a row or the order can weaken a test that doesn't mention it.
 */
import { expect, test } from 'vitest'
import { isAddress } from '../../../chains/isAddress'
import { type BalanceRow, NOT_LOADED } from '../../balances/fetchBalances'
import { amountError, findHolding, maxAmount, minSendHint, sendLimits } from './amount'
import { addrError, addrRisk, isFullLength, serviceRisk } from './recipient'
import {
  openingAsset,
  payingAddress,
  payingChain,
  sourceAddresses,
  walletChains,
  wantedAsset,
} from './source'
import { isSponsoredChain, sponsorshipHint } from './sponsorship'

/**
 * Returns the source text unchanged, so the expected texts below are the Chinese ones with their
 * placeholders filled in.
 */
const t = (text: string) => text

const EVM = '0xdAC17F958D2ee523a2206206994597C13D831ec7'
const TRON = 'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t'
const SOL = 'So11111111111111111111111111111111111111112'
/**
 * Has 66 characters. Its first 42 also serve below as the wallet's own EVM address.
 */
const SUI = `0x${'a'.repeat(64)}`
const TAPROOT = 'bc1p5cyxnuxmeuwuvkwfem96lqzszd02n6xdcjrs20cac6yqjjwudpxqkedrcr'

// Most of the wrong addresses differ in one detail. `0` and `l` don't exist in Base58, and the
// last row changes the case of one letter, which breaks the EVM checksum although start and length
// still fit. The row with spaces passes because `addrError` trims.
test.each([
  ['BASE', EVM, true],
  ['BASE', ` ${EVM} `, true],
  ['BASE', SUI, false],
  ['BASE', TRON, false],
  ['TRX', TRON, true],
  ['TRX', TRON.replace('N', '0'), false],
  ['SOL', SOL, true],
  ['SOL', `${SOL.slice(0, -1)}l`, false],
  ['SUI', SUI, true],
  ['SUI', EVM, false],
  ['BTC', TAPROOT, true],
  ['BTC', '1A1zP1eP5QGefi2DMPTfTL5SLmv7DivfNa', true],
  ['BTC', TAPROOT.toUpperCase(), false],
  ['XRP', 'rHb9CJAWyB4rj91VRWn96DkukG4bwdtyTh', true],
  ['XRP', EVM, false],
  ['DOT', 'anything', true],
  ['BSC', EVM.replace('d', 'D'), false],
])('on %s, %s is an address: %s', (chain, address, isValid) => {
  expect(addrError(chain, address, t, isAddress) === null).toBe(isValid)
})

test('checks an address during typing once it is long enough', () => {
  // A space is trimmed away, so this counts as empty and not as malformed.
  expect(addrError('ETH', ' ', t, isAddress)).toBe('请填写收款地址')
  expect(addrError('TRX', 'T', t, isAddress)).toBe(
    '地址格式不对,请检查是否完整复制。Tron 地址以 T 开头,共 34 位。',
  )
  // The 42 characters of the EVM address are enough, 41 are not.
  expect([EVM, EVM.slice(1)].map((text) => isFullLength('BSC', text))).toEqual([true, false])
  // Both texts have 41 characters. The prefix `bc1`, in either case, needs 42, while an address
  // starting with 1 needs only 34.
  expect(['BC1', '1'].map((start) => isFullLength('BTC', start.padEnd(41, '2')))).toEqual([
    false,
    true,
  ])
})

/**
 * Has the length of an EVM address: `0x`, four characters, 32 in the middle and four at the end.
 * The look-alikes below keep the ends and change the middle.
 */
const PAID = `0xee15${'3'.repeat(32)}6d62`
const burn = '0x000000000000000000000000000000000000DEAD'

// EVM contracts match in any case, Tron contracts only exactly. Burn addresses are blocked on
// every chain, because their list isn't divided by chain. The last row ends in 7777 instead of
// 6d62, so its short form differs from the paid one.
test.each([
  ['a token contract, ignoring case', 'ETH', EVM.toUpperCase().replace('X', 'x'), 'block'],
  ['a Tron contract', 'TRX', TRON, 'block'],
  ['a Tron contract in lower case', 'TRX', TRON.toLowerCase(), undefined],
  ['a burn address', 'BSC', burn, 'block'],
  ['the burn address of another chain', 'SOL', '1'.repeat(32), 'block'],
  ["the wallet's own address", 'ETH', SUI.slice(0, 42), 'warn'],
  ['an empty field', 'ETH', '', undefined],
  ['an address that was paid before', 'ETH', PAID.toUpperCase().replace('X', 'x'), undefined],
  ['an address with the same start and end', 'ETH', `0xEe15${'7'.repeat(32)}6D62`, 'warn'],
  ['an address with the same start only', 'ETH', `0xEe15${'7'.repeat(36)}`, undefined],
])('%s', (_name, chain, to, risk) => {
  // The empty contract stands in the list to show that it matches nothing, not even an empty
  // recipient.
  const found = addrRisk(chain, to, SUI.slice(0, 42), ['', EVM, TRON], [PAID])
  // Comparing the keys also proves that a block and a warning are never returned together in these
  // cases.
  expect(Object.keys(found)).toEqual(risk ? [risk] : [])
})

test('the service can only add risks', () => {
  const reasons = [{ code: 'contract_generic', message: 'x' }]
  // A known code brings its own text, and the message `x` is ignored.
  expect(serviceRisk({ ok: true, level: 'warn', reasons }).warn).toContain('合约地址')
  // An unknown code falls back to the message, and without a message to the code itself, so the
  // risk always has a text to show.
  expect(
    serviceRisk({ ok: true, level: 'block', reasons: [{ code: 'new', message: 'x' }] }),
  ).toEqual({ block: 'x' })
  expect(serviceRisk({ ok: true, level: 'block', reasons: [{ code: 'new' }] })).toEqual({
    block: 'new',
  })
  // A failed answer or one without reasons adds no risk, even at level `block`.
  expect(serviceRisk({ ok: false, level: 'block', reasons })).toEqual({})
  expect(serviceRisk({ ok: true, level: 'block', reasons: [] })).toEqual({})
})

/**
 * Without `more`, the row is a native coin, since its token address is empty. `amount` is derived
 * from the text so that the two agree.
 */
const row = (
  chain: string,
  symbol: string,
  amountText: string,
  more: Partial<BalanceRow> = {},
) => ({
  chain,
  symbol,
  amountText,
  amount: Number(amountText),
  usd: 0,
  tokenAddress: '',
  decimals: 18,
  verified: true,
  category: 'token' as const,
  ...more,
})

/**
 * The fake USDT, the lending position and the token named ETH come before the real holdings, so a
 * search by symbol alone would find the wrong row. The real USDT amount has more digits than a
 * number can hold, which shows whether the text is kept.
 */
const balances = [
  row('ETH', 'USDT', '5000000', { tokenAddress: '0xFa15E', verified: false }),
  row('ETH', 'USDT', '900', { tokenAddress: EVM, category: 'defi' }),
  row('ETH', 'USDT', '12.345678901234567891', { tokenAddress: EVM, tokenDecimals: 6 }),
  row('ETH', 'ETH', '77', { tokenAddress: '0xFa15E2' }),
  row('ETH', 'ETH', '1'),
  row('POLYGON', 'MATIC', '10'),
  row('XRP', 'XRP', '100'),
]
/**
 * In lower case, unlike the row, so finding it requires a comparison that ignores case.
 */
const usdt = { chain: 'ETH', symbol: 'USDT', tokenAddress: EVM.toLowerCase() }
const eth = { chain: 'ETH', symbol: 'ETH', tokenAddress: '' }
const fee = { amount: 0.0021, symbol: 'ETH' }

test('ignores fake tokens and lending positions with the same symbol', () => {
  expect(findHolding(balances, usdt)?.amountText).toBe('12.345678901234567891')
  expect(findHolding(balances, eth)?.amountText).toBe('1')
  // A token that is merely called ETH must not have the network fee taken from it.
  expect(sendLimits(balances, { ...eth, tokenAddress: '0xFa15E2' }, fee)).toMatchObject({
    native: false,
    reserve: '0',
  })
})

test('MAX is the exact balance, minus the fee for native coins', () => {
  expect(maxAmount(sendLimits(balances, usdt, fee))).toBe('12.345678901234567891')
  // 1 minus 0.0021 leaves 0.9979.
  expect(maxAmount(sendLimits(balances, eth, fee))).toBe('0.9979')
  // A fee of 2 exceeds the balance of 1. The sendable amount stops at 0, and `maxAmount` turns
  // that into null.
  expect(maxAmount(sendLimits(balances, eth, { ...fee, amount: 2 }))).toBeNull()
  // Many small coins cost more than a usual transfer.
  expect(maxAmount(sendLimits(balances, eth, { ...fee, wholeBalance: 0.01 }))).toBe('0.99')
  // The row says MATIC and the asset says POL; both get the same key, and 10 minus 1 gives 9.
  const polygon = { chain: 'POLYGON', symbol: 'POL' }
  expect(maxAmount(sendLimits(balances, polygon, { amount: 1, symbol: 'POL' }))).toBe('9')
})

test('an address can only pay its own balance', () => {
  const rows = [row('SOL', 'SOL', '3', { byAddress: { A: '1', B: '2' } })]
  const sol = { chain: 'SOL', symbol: 'SOL' }
  const most = (from: string) =>
    maxAmount(sendLimits(rows, sol, { amount: 0.5, symbol: 'SOL' }, from))
  // The fee of 0.5 is taken from each address's own 1 or 2. The unknown address C has nothing and
  // must not fall back to the total of 3.
  expect([most('A'), most('B'), most('C')]).toEqual(['0.5', '1.5', null])
  expect(maxAmount(sendLimits(rows, sol, { amount: 0.5, symbol: 'SOL' }, 'A'), true)).toBe('1')
})

const xrp = { chain: 'XRP', symbol: 'XRP' }

// 0.999 is within the balance of 1 but above 0.9979, so the fee is the problem. The next amount is
// too high only in its 18th decimal, which a number would lose. The minimum is checked before the
// balance and applies only to the native XRP.
test.each([
  ['an empty amount', eth, null, '请输入金额'],
  ['zero', eth, '0', '请输入金额'],
  ['the balance minus the fee', eth, '0.9979', null],
  [
    'the whole balance, without the fee',
    eth,
    '0.999',
    '需为网络手续费预留约 0.0021 ETH · 请把金额降到 0.9979 ETH 以内',
  ],
  ['more than the balance', eth, '1.000000000000000001', '余额不足,可用 1 ETH'],
  ['below the minimum', xrp, '0.5', '转账金额太小,本次至少需 1 XRP'],
  ['a token without a minimum', { ...xrp, tokenAddress: 'issuer' }, '0.5', '余额不足,可用 0 XRP'],
])('%s', (_name, asset, amount, problem) => {
  expect(amountError(amount, sendLimits(balances, asset, fee), { sponsored: false }, t)).toBe(
    problem,
  )
})

test('a sponsored transfer can send everything, and an unknown balance allows any amount', () => {
  expect(amountError('1', sendLimits(balances, eth, fee), { sponsored: true }, t)).toBeNull()
  // `NOT_LOADED` is recognised by identity, so the new empty array below counts as loaded, with a
  // balance of 0.
  expect(amountError('999', sendLimits(NOT_LOADED, eth), { sponsored: false }, t)).toBeNull()
  const empty = sendLimits([], eth)
  expect(amountError('999', empty, { sponsored: false }, t)).toBe('余额不足,可用 0 ETH')
  expect(minSendHint(sendLimits([], { chain: 'BTC', symbol: 'BTC' }), t)).toBe(
    '单笔最小约 0.00001 BTC · 低于此金额会被网络当作粉尘拒绝',
  )
})

test("the send screen opens with the link's asset, then the last sent one, then the first holding", () => {
  const token = { tokenAddress: EVM, decimals: 6 }
  // The link gives only chain and symbol. The result must be the real token and must take its 6
  // decimals from `tokenDecimals`, not the 18 of `decimals`.
  expect(wantedAsset({ chain: 'ETH', symbol: 'USDT' }, balances)).toEqual({ ...usdt, ...token })

  const chains = ['ETH', 'POLYGON']
  const first = openingAsset(balances, chains)
  // Takes a holding with another symbol than the first, so that the two results can be told apart.
  const last = balances.find((row) => row.symbol !== first?.symbol && row.amount > 0)
  expect(openingAsset(balances, chains, last)).toMatchObject({ symbol: last?.symbol })
  // Only the list says that the asset is spent; `last` still carries its old amount. The current
  // balances must decide.
  const spent = balances.map((row) => (row === last ? { ...row, amount: 0 } : row))
  expect(openingAsset(spent, chains, last)).toEqual(first)
  expect(openingAsset([], chains)).toBeNull()
})

test('Bitcoin can pay from both address types', () => {
  const [segwit, taproot] = [
    { family: 'BTC', address: 'bc1q', subtype: 'p2wpkh' },
    { family: 'BTC_TR', address: 'bc1p', subtype: 'p2tr' },
  ]
  const wallet = { addresses: { BTC: 'bc1q', EVM }, addressList: [segwit, taproot] }
  expect(walletChains(wallet).slice(0, 3)).toEqual(['BTC', 'ETH', 'BSC'])
  expect(sourceAddresses(wallet, 'BTC')).toHaveLength(2)
  // Without a chosen address, the first one in the list pays.
  expect(payingAddress(wallet, 'BTC')).toBe(segwit)
  expect(payingAddress(wallet, 'BTC', 'bc1p')).toBe(taproot)
  // The chain depends on the address type: a Taproot address pays as `BTC_TR`.
  expect(payingChain('BTC', taproot)).toBe('BTC_TR')
  // The wallet has no entry for BASE, so its shared EVM address is used, labelled with the chain.
  expect(payingAddress(wallet, 'BASE')).toEqual({ family: 'BASE', address: EVM })
})

test('shows sponsorship only on chains where the service offers it', () => {
  // ETH is covered by the EVM entry. BASE belongs to the same family, but its own detail switches
  // it off, and BTC has no entry.
  const status = {
    enabled: true,
    freeLeft: 2,
    chains: { EVM: true, TRX: true },
    chainsDetail: { BASE: { available: false } },
  }
  const paidFor = ['ETH', 'BASE', 'TRX', 'BTC'].filter((chain) => isSponsoredChain(status, chain))
  expect(paidFor).toEqual(['ETH', 'TRX'])
  expect(sponsorshipHint(status, { ok: true, mode: 'charge', chargeUsd: 0.5 }, false, t)).toBe(
    '从费包扣 $0.50 抵扣手续费',
  )
  expect(sponsorshipHint(status, { ok: false, code: 'DAILY_BUDGET' }, false, t)).toContain('已用完')
  expect(sponsorshipHint(status, null, false, t)).toBe('今日还剩 2 笔免费代付')
  const usedUp = { ...status, freeLeft: 0, dailyFreeCount: 3 }
  // With no free payments left, a missing quote and one refused for the daily cap must give the
  // same text.
  for (const quote of [null, { ok: false, code: 'OVER_DAILY_CAP' }]) {
    expect(sponsorshipHint(usedUp, quote, false, t)).toBe('今天的免费付款已用完,明天又有 3 笔。')
  }
})
