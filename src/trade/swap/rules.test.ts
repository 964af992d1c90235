/*
 * Checks the rules behind the swap form: typed amounts, base units, the order of routes, fees and
 * reserves, price warnings and the choice of the two tokens. The tests call the functions directly
 * with small made-up tokens, routes and balances, which are defined between the tests and shared
 * by the later ones. The fee tests use the default client configuration, so their expected figures
 * change with its defaults. One test replaces the alert dialog and has to restore it, since the
 * spy would otherwise stay for the tests that follow.
 */
import { expect, test, vi } from 'vitest'
import type { SwapToken } from '../../api/wallet'
import { Alert } from '../../platform/alert'
import type { BalanceRow } from '../../wallet/balances/fetchBalances'
import { DEFAULT_CLIENT_CONFIG } from '../../wallet/config/clientConfig'
import { erc20ApproveData } from './allowance'
import { applyKey, type Key, shareOf, toPay } from './amountEntry'
import { parseUnits, sortRoutes } from './engine'
import { reserveOf, shortageOf, shownFee } from './fees'
import { bestHolding, defaultPay, defaultReceive, otherReceive } from './pair'
import { confirmImpact, impactPercent } from './priceImpact'
import { amountFigure, priceFigure } from './rateText'
import { payable, toSwapToken } from './tokens'

// A leading zero is replaced and a second point is ignored. The limit of eight digits applies
// after the point only, so a twelfth whole digit is still accepted.
test.each<[string, Key, string]>([
  ['', '.', '0.'],
  ['0', '5', '5'],
  ['0', '0', '0'],
  ['1.5', '.', '1.5'],
  ['7', 'back', ''],
  ['1.12345678', '9', '1.12345678'],
  ['12345678901', '2', '123456789012'],
])('%j and the key %s give %j', (text, key, result) => {
  expect(applyKey(text, key)).toBe(result)
})

test('computed amounts are decimal text and never exceed the balance', () => {
  // To receive 100 at a quote of 1 for 400, one pays 100 * 1 / 400 = 0.25.
  expect(toPay('100', { pay: '1', receive: '400' })).toBe('0.25')
  expect(toPay('1', { pay: '1', receive: '3' })).toBe('0.33333333')
  // As a JavaScript number, this result would print as 3e-7, which isn't decimal text.
  expect(shareOf('0.0000012', 25)).toBe('0.0000003')
  // Cut after eight decimals. Rounding would give 0.12345679, more than the balance.
  expect(shareOf('0.123456789', 100)).toBe('0.12345678')
  // The logarithm gives 4 decimals up to the first digit, and 4 more are added: 8 in all, with the
  // rest cut off.
  expect(priceFigure(0.000123456789)).toBe('0.00012345')
  expect([0, 0.00000012, 1234.5678901].map(amountFigure)).toEqual([
    '0',
    '0.00000012',
    '1,234.56789',
  ])
})

// Digits beyond the token's decimals are cut, not rounded: 0.129 with 2 decimals is 12 units, not
// 13.
test.each([
  ['2.5', 2, '250'],
  ['0.129', 2, '12'],
  ['', 6, '0'],
  ['.5', 3, '500'],
  ['7.', 3, '7000'],
  ['7.9', 0, '7'],
])('%j with %i decimals is %s base units', (typed, decimals, units) => {
  expect(parseUnits(typed, decimals)).toBe(units)
})

test('invalid amounts are refused, and an approval contains exactly its amount', () => {
  // Number() would accept all three of these texts, as 100000, -1 and 16.
  for (const text of ['1e5', '-1', '0x10']) expect(() => parseUnits(text, 2)).toThrow()
  const spender = '0x00000000000000000000000000000000000000aB'
  const word = (digits: string) => digits.padStart(64, '0')
  // The data is the selector of approve and two words of 64 hex digits: the spender in lower case,
  // and 255 as ff.
  expect(erc20ApproveData(spender, '255')).toBe(`0x095ea7b3${word('ab')}${word('ff')}`)
})

/**
 * The amount must not be 0, because sortRoutes drops a route that brings nothing.
 */
const route = (route_id: string, kind: string) => ({
  route_id,
  kind,
  provider: '',
  amountOutReadable: 2,
})
const web = route('web', 'btc_psbt')
const evm = route('evm', 'evm_tx')
const sol = route('sol', 'sol_versioned')

test.each([
  ['the recommended one', [evm, sol], 'sol', 'sol'],
  ["the first supported one if the recommended one isn't supported", [web, evm, sol], 'web', 'evm'],
  ['the first supported one if the recommended one is missing', [web, sol], 'gone', 'sol'],
  ['the first one if none is supported', [web], 'web', 'web'],
  ['undefined without routes', [], '', undefined],
  ['undefined without an amount', [{ ...sol, amountOutReadable: 0 }], '', undefined],
])('the first route is %s', (_, routes, recommended_route_id, chosen) => {
  expect(sortRoutes({ ok: true, routes, recommended_route_id })[0]?.route_id).toBe(chosen)
})

const token = (symbol: string, isNative = false): SwapToken => ({
  symbol,
  address: isNative ? '0xEeee' : `0x${symbol}`,
  decimals: 18,
  isNative,
})
const [bnb, usdt, usdc] = [token('BNB', true), token('USDT'), token('USDC')]
/**
 * USDC comes last, so a test that gets it shows a preference and not just the first entry.
 */
const list = [bnb, usdt, usdc]
const config = DEFAULT_CLIENT_CONFIG.swap

// From 0.01 BNB, 0.0004 is kept back on one chain and 0.002 for a bridge, which leaves 0.0096 and
// 0.008. An amount between that and the balance lacks the fee, and one above the balance lacks the
// token. USDT can be spent completely, since its fee is paid in BNB.
test.each([
  // The reserve is half of the minimum fee on one chain. Bridges have their own reserve.
  [bnb, false, '0.0096', 'none', '0.0096'],
  [bnb, false, '0.00961', 'fee', '0.0096'],
  [bnb, false, '0.0101', 'token', '0.0096'],
  [bnb, true, '0.008', 'none', '0.008'],
  [bnb, true, '0.0081', 'fee', '0.008'],
  [usdt, false, '0.01', 'none', '0.01'],
])(
  '%o, across chains %s, amount %s: the shortage is %s',
  (paid, isCross, amount, lacks, spendable) => {
    const payment = {
      chain: 'BSC',
      isCross,
      token: paid,
      amount,
      balance: '0.01',
      coinBalance: '0.01',
    }
    expect(shortageOf(payment, config, false)).toBe(lacks)
    expect(reserveOf(payment, config).spendable).toBe(spendable)
  },
)

test('paying a token needs coins for the fee, unless the service sponsors it', () => {
  const payment = { chain: 'BSC', isCross: false, token: usdt, amount: '1', balance: '5' }
  // Just below the minimum fee of 0.0008, which is twice the reserve of 0.0004 in the table above.
  const poor = { ...payment, coinBalance: '0.0007' }
  expect(shortageOf(poor, config, false)).toBe('fee')
  expect(shortageOf(poor, config, true)).toBe('none')
  // A sponsor covers the fee but not the payment: 6 is more than the balance of 5.
  expect(shortageOf({ ...poor, amount: '6' }, config, true)).toBe('token')
})

const row = (symbol: string, usd: number, more: Partial<BalanceRow> = {}): BalanceRow => ({
  chain: 'BSC',
  symbol,
  usd,
  amount: 1,
  amountText: '1',
  tokenAddress: symbol === 'BNB' ? '' : `0x${symbol}`,
  decimals: 18,
  verified: true,
  category: 'token',
  ...more,
})

test('a fee is unknown if the coin price makes it unusually high', () => {
  const fee = (usd: number) =>
    shownFee({ ...route('a', 'evm_tx'), gasUsd: 0.5 }, 'BSC', [row('BNB', usd)])
  // A fee of 0.5 dollars is 0.001 BNB at a price of 500. At a price of 1 it would be half a BNB,
  // so no figure is shown.
  expect([fee(500), fee(1)]).toEqual([0.001, undefined])
})

test('a very high slippage needs a confirmation, even at a fair price', async () => {
  // Presses the first button at once, which declines.
  const ask = vi.spyOn(Alert, 'alert').mockImplementation((_title, _text, buttons) => {
    buttons?.[0]?.onPress?.()
  })
  const fair = { ...route('a', 'evm_tx'), amountInUsd: 10, amountOutUsd: 10 }
  // 300 basis points are 3 percent, below the limit of 10. The mocked dialog would have declined,
  // so true also shows that nothing was asked.
  expect(await confirmImpact(fair, (text) => text, 300)).toBe(true)
  expect(await confirmImpact(fair, (text) => text, 5000)).toBe(false)
  ask.mockRestore()
})

test('a token can only be paid if the list or the wallet knows its decimals', () => {
  const pasted = { symbol: 'NEW', address: '0xNEW' }
  const holding = row('NEW', 5, { tokenDecimals: 6 })
  expect(payable(pasted, 'BSC', [])).toBeNull()
  expect(payable(pasted, 'BSC', [row('NEW', 5)])).toBeNull() // the holding's 18 decimals are only a default
  expect(payable(pasted, 'BSC', [holding])?.decimals).toBe(6)
  // Zero decimals are a known value. They must not count as missing, or the holding's 6 would
  // replace them.
  expect(payable({ ...pasted, decimals: 0 }, 'BSC', [holding])?.decimals).toBe(0)
})

// A missing address is accepted for the chain's own coin only. Missing decimals don't remove a
// token from the list, but payable then needs them from the wallet.
test.each<[unknown, object | null]>([
  [null, null],
  [{ address: '0x1', decimals: 6 }, null],
  [{ symbol: 'USDT', address: null, decimals: 6 }, null],
  [
    { symbol: 'SOL', address: null, decimals: 9, isNative: true },
    { decimals: 9, isNative: true },
  ],
  [{ symbol: 'USDT', address: '0x1', decimals: null }, { decimals: undefined }],
  [{ symbol: 'USDT', address: '0x1', decimals: '6' }, { decimals: 6 }],
])('the entry %j of the token list becomes %j', (entry, token) => {
  const read = toSwapToken(entry, 'SOL')
  if (token) expect(read).toMatchObject({ ...token, address: expect.any(String) })
  else expect(read).toBeNull()
})

test("the price impact is the worse of the provider's figure and the difference in dollars", () => {
  const sold = { ...evm, amountInUsd: 100, amountOutUsd: 64 }
  const routes = [sold, { ...sold, priceImpact: 0.01 }, { ...sold, priceImpact: -40 }, evm]
  // The dollars give (1 - 64 / 100) * 100 = 36. This outweighs a reported 0.01, while -40 counts
  // as a loss of 40 and wins. Without any figures the result is null, not 0.
  expect(routes.map(impactPercent)).toEqual([36, 36, 40, null])
  expect(impactPercent({ ...evm, priceImpact: 2 })).toBe(2)
})

test('the pair starts with the largest holding, and with two different tokens', () => {
  const rows = [row('BNB', 5), row('USDC', 9, { category: 'defi' }), row('USDT', 7), row('X', 7)]
  // The USDC row is worth more but is a lending position. USDT and X are both worth 7, and the
  // earlier row wins a tie.
  expect(bestHolding(rows, ['BSC'])?.symbol).toBe('USDT')
  expect(bestHolding(rows, ['SOL'])).toBeNull()

  const bsc = { chain: 'BSC', token: null }
  expect(defaultPay(list, bsc, [])).toBe(bnb)
  // Here the number of coins decides, not their worth: 3 USDT come before 1 BNB, although the BNB
  // row has more dollars.
  expect(defaultPay(list, bsc, [row('BNB', 5), row('USDT', 1, { amountText: '3' })])).toBe(usdt)
  expect(defaultPay(list, { ...bsc, requested: { symbol: 'usdc' } }, rows)).toBe(usdc)

  expect(defaultReceive(list, bsc, { chain: 'BSC', token: bnb })).toBe(usdc)
  // USDC is already being paid, so the first other token of the list follows, even though USDT is
  // there. otherReceive below looks for USDT first.
  expect(defaultReceive(list, bsc, { chain: 'BSC', token: usdc })).toBe(bnb)
  // The same address on another chain is a different token, so USDC stays.
  expect(defaultReceive(list, bsc, { chain: 'ETH', token: usdc })).toBe(usdc)
  expect(otherReceive(list, 'BSC', { chain: 'BSC', token: usdc })).toBe(usdt)
})
