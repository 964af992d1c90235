/*
 * Covers the way of a transaction from the service's row to the lists on screen: conversion by
 * toTxRecord, paging, the search for an equal pending payment, and the merge with payments stored
 * on the device. The request is replaced by a spy where pages are loaded, while the merge is
 * called directly with both lists, so its cases need no store.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { PaymentRecord } from '../../../workers/paymentRecord'
import { Tx, type TxRow } from '../../api/wallet'
import { mergeLocalRecords } from './localRecords'
import { findPending } from './pendingPayments'
import { fetchTxHistory, fetchTxPage } from './txPages'
import { toTxRecord } from './txRecords'

afterEach(() => vi.restoreAllMocks())

const row = { chain: 'BSC', tx_hash: '0x1' }
const FRIEND = '0xAbCdEf0000000000000000000000000000000001'

// A row without a direction counts as outgoing. The symbol 'approve' outranks the category
// 'contract', but an incoming row stays 'in' even with that symbol.
test.each([
  [{}, 'out', 'out'],
  [{ direction: 'in' }, 'in', 'in'],
  [{ token_symbol: 'approve' }, 'out', 'approval'],
  [{ token_symbol: 'approve', category: 'contract' }, 'out', 'approval'],
  [{ token_symbol: 'approve', direction: 'in' }, 'in', 'in'],
  [{ token_symbol: 'CALL', category: 'contract' }, 'out', 'contract'],
  [{ token_symbol: 'CALL', category: 'swap' }, 'out', 'swap'],
  [{ category: 'token', direction: 'in' }, 'in', 'in'],
  [{ category: 'token' }, 'out', 'out'],
])('%j has the direction %s and the category %s', (fields, direction, category) => {
  expect(toTxRecord({ ...row, ...fields })).toMatchObject({ direction, category })
})

const USDT = '0x55d398326f99059fF775485246999027B3197955'
// The symbol alone proves nothing: USDT at another address is not genuine. For an approval the
// row's own symbol is APPROVE, so approve_token names the token to compare.
test.each([
  ['a dollar', 'USDT', USDT, undefined, true],
  ['its approval', 'APPROVE', USDT, 'USDT', true],
  ['a call', 'CALL', USDT, undefined, true],
  ['a fake token', 'USDT', FRIEND, undefined, false],
  ['the approval of a fake token', 'APPROVE', FRIEND, 'USDT', false],
])('whether a token is genuine: %s', (_, symbol, token, approved, verified) => {
  const named = { token_symbol: symbol, token_address: token, approve_token: approved }
  expect(toTxRecord({ ...row, ...named }).verified).toBe(verified)
})

test('converts a row with all fields, and one without', () => {
  // block_time wins over created_at. Of the three legs only the first survives, because 'many' is
  // no number and the third has no symbol. The numeric approval 0 must become the text '0', since
  // allowanceText takes a falsy value as unknown.
  const full = toTxRecord({
    ...row,
    token_symbol: 'usdt',
    amount_raw: '1.5',
    to_amount_raw: 0,
    block_time: '2026-01-02T03:04:05Z',
    created_at: '2020-01-01T00:00:00Z',
    legs: [
      { direction: 'in', symbol: 'abc', amount: '2' },
      { symbol: 'ABC', amount: 'many' },
      { symbol: '', amount: 1 },
    ],
    approve_amount: 0 as unknown as string,
  })
  expect(full).toMatchObject({
    symbol: 'USDT',
    amount: 1.5,
    toAmount: 0,
    ts: Date.UTC(2026, 0, 2, 3, 4, 5),
    legs: [{ direction: 'in', symbol: 'ABC', amount: 2, contract: null }],
    approveAmount: '0',
  })
  // An unreadable time gives 0, and the chain stands in for the missing symbol. The only leg has
  // the amount 0, so legs is undefined and not an empty list.
  const bare = toTxRecord({ ...row, block_time: 'soon', legs: [{ symbol: 'A', amount: 0 }] })
  expect(bare).toMatchObject({ symbol: 'BSC', amount: 0, ts: 0, from: '', to: '' })
  expect([bare.legs, bare.toAmount, bare.approveAmount]).toEqual([undefined, undefined, undefined])
})

test('the total ends the pages, and a failed history is empty', async () => {
  const list = vi.spyOn(Tx, 'list')
  list.mockResolvedValueOnce({ list: [row], total: 61 })
  expect(await fetchTxPage(7, 2)).toMatchObject({ hasMore: true, total: 61 })
  // This answer has no list at all, which has to read as an empty page.
  list.mockResolvedValueOnce({ total: 60 })
  expect(await fetchTxPage(7, 2, 'swap')).toEqual({ items: [], hasMore: false, total: 60 })
  expect(list.mock.calls.map(([, , , category]) => category)).toEqual([null, 'swap'])
  list.mockRejectedValueOnce(new Error('offline'))
  expect(await fetchTxHistory(7)).toEqual([])
})

// Each case changes at most one field of a payment that otherwise matches, even though its address
// and symbol differ in letter case and its amount is written 1.50 instead of 1.5.
test.each([
  ['the same address in lower case', {}, true],
  ['a confirmed payment', { status: 'confirmed' }, false],
  ['an incoming payment', { direction: 'in' }, false],
  ['a payment on another chain', { chain: 'BSC' }, false],
  ['a payment to another address', { to_address: '0x2' }, false],
  ['another amount', { amount_raw: '0.001' }, false],
  ['another coin', { token_symbol: 'USDC' }, false],
])('finds an equal pending payment: %s', async (_, row, isOnItsWay) => {
  const sent = { chain: 'ETH', tx_hash: '0x1', to_address: FRIEND.toLowerCase() }
  const paid = { token_symbol: 'usdt', amount_raw: '1.50' }
  // The fields of the case come last so that they override the defaults. This row is the test's
  // parameter and hides the constant of the same name.
  const list = [{ ...sent, ...paid, direction: 'out', status: 'pending', ...row }] as TxRow[]
  vi.spyOn(Tx, 'list').mockResolvedValue({ list })
  const payment = { walletId: 7, chain: 'ETH', symbol: 'USDT', to: FRIEND, amount: '1.5' }
  expect((await findPending(payment)).length > 0).toBe(isOnItsWay)
})

/**
 * The order defaults to the hash, so two records belong to the same order only if a case says so.
 * The times are a few milliseconds after 1970, so a record that is still 'signed' is far older
 * than twice the resend window and is listed as refused.
 */
const recordOf = (hash: string, at: number, more: Partial<PaymentRecord> = {}): PaymentRecord => ({
  ...{ family: 'EVM', hash, transaction: '', chain: 'ETH', from: '0x1', at, state: 'sent' },
  ...{ order: hash, about: { symbol: 'ETH', amount: '1', to: FRIEND }, slot: 0, takes: [] },
  ...more,
})
const listed = (rows: [string, number, string][]) =>
  rows.map(([tx_hash, at, status]) =>
    toTxRecord({ chain: 'ETH', tx_hash, status, created_at: new Date(at).toISOString() }),
  )
/**
 * Two records with this order and nonce are a payment and its replacement. With the same takes but
 * different orders, they are separate payments of which only one can go through.
 */
const once = { order: 'rent', takes: [7] }

// Local payments are inserted by time, newest first: c at 25 lands between b at 30 and a at 10,
// and c at 40 goes to the top. A refused replacement doesn't push out the original, so both stay
// listed.
test.each<[string, PaymentRecord[], string[]]>([
  [
    'payments unknown to the service',
    [recordOf('c', 25)],
    ['b confirmed', 'c pending', 'a pending'],
  ],
  [
    'a refusal',
    [recordOf('c', 40, { state: 'refused' })],
    ['c refused', 'b confirmed', 'a pending'],
  ],
  [
    'a payment that no node accepted as refused',
    [recordOf('c', 40, { state: 'signed' })],
    ['c refused', 'b confirmed', 'a pending'],
  ],
  ['no payment older than the page', [recordOf('c', 5)], ['b confirmed', 'a pending']],
  [
    'no transaction requested by a site',
    [recordOf('c', 40, { about: undefined })],
    ['b confirmed', 'a pending'],
  ],
  [
    'only the replacement of a stuck payment',
    [recordOf('a', 10, once), recordOf('c', 40, once)],
    ['c pending', 'b confirmed'],
  ],
  [
    'only the original payment if it is confirmed',
    [recordOf('b', 30, once), recordOf('c', 40, once)],
    ['b confirmed', 'a pending'],
  ],
  [
    'the original payment if its replacement was refused',
    [recordOf('a', 10, once), recordOf('c', 40, { ...once, state: 'refused' })],
    ['c refused', 'b confirmed', 'a pending'],
  ],
  [
    'a payment as refused if another one used its nonce',
    [recordOf('a', 10, { takes: [7] }), recordOf('b', 30, { takes: [7] })],
    ['b confirmed', 'a refused'],
  ],
])('the newest records show %s', (_, payments, expected) => {
  // The last argument says that older rows exist beyond this page. The merge therefore leaves out
  // anything older than the last row, at 10, which is why c at 5 is missing. For a whole list the
  // limit would be 0 and c would appear.
  const rows = mergeLocalRecords(
    listed([
      ['b', 30, 'confirmed'],
      ['a', 10, 'pending'],
    ]),
    payments,
    false,
  )
  expect(rows.map(({ hash, status }) => `${hash} ${status}`)).toEqual(expected)
})
