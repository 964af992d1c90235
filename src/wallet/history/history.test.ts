/*
 * Checks the texts and the grouping of the history without rendering anything. Raw fields go
 * through `toTxRecord` first, so the tests also depend on how it reads them. The translator
 * returns its input, which is why the expected texts are the Chinese source strings.
 */
import { expect, test } from 'vitest'
import { toTxRecord } from '../records/txRecords'
import { findRecords, toLines } from './listing'
import { amountLines, rowPlace, rowTitle } from './rowTexts'

const same = (text: string) => text
const ME = '0x1111111111111111111111111111111111111111'
const YOU = '0x2222222222222222222222222222222222222222'
/**
 * `fields` comes last and overrides the defaults. The sender stays `ME` even in incoming cases, so
 * those read "来自 0x1111…1111".
 */
const record = (fields: object) =>
  toTxRecord({ chain: 'ETH', tx_hash: '0xa', from_address: ME, to_address: YOU, ...fields })

const short = '0x2222…2222'
const approve = { token_symbol: 'APPROVE', category: 'contract', approve_token: 'USDT' }
const leg = (direction: string, symbol: string) => ({ direction, symbol, amount: 1.5 })

// Each case lists the raw fields, the title, the place and the amounts. Figures are cut, not
// rounded: 0.1234567 becomes 0.123456. An amount too small to show reads "<0.000001" and not 0.
test.each([
  [
    { direction: 'in', token_symbol: 'USDT', amount_raw: '1234.567' },
    '收款 USDT',
    '来自 0x1111…1111',
    ['+1,234.56 USDT'],
  ],
  [
    { direction: 'out', token_symbol: 'MATIC', amount_raw: '0.1234567' },
    '发送 POL',
    `至 ${short}`,
    ['−0.123456 POL'],
  ],
  [
    { direction: 'in', token_symbol: 'ETH', amount_raw: '0.000000000000000001' },
    '收款 ETH',
    '来自 0x1111…1111',
    ['+<0.000001 ETH'],
  ],
  [
    {
      ...{ category: 'swap', token_symbol: 'ETH', amount_raw: 1 },
      ...{ to_token_symbol: 'USDC', to_amount_raw: 0 },
    },
    '兑换 ETH → USDC',
    'Ethereum',
    ['−1 ETH', '+0 USDC'],
  ],
  [
    {
      category: 'swap',
      token_symbol: 'CALL',
      legs: ['in', 'out', 'in', 'in', 'out'].map((way) => leg(way, 'A')),
    },
    '兑换',
    'Ethereum',
    ['+1.5 A', '−1.5 A', '+1.5 A', '+2'],
  ],
  [{ ...approve, approve_amount: 'unlimited' }, `授权 USDT → ${short}`, 'Ethereum', ['无限额度']],
  [{ ...approve, approve_amount: 0 }, `撤销授权 USDT → ${short}`, 'Ethereum', []],
  [
    { ...approve, approve_amount: '2500.129' },
    `授权 USDT → ${short}`,
    'Ethereum',
    ['2,500.12 USDT'],
  ],
  [{ token_symbol: 'CALL', category: 'contract' }, `合约交易 → ${short}`, 'Ethereum', []],
])('%j reads "%s"', (fields, title, place, amounts) => {
  const tx = record(fields)
  expect(rowTitle(tx, same)).toBe(title)
  expect(rowPlace(tx, same)).toBe(place)
  expect(amountLines(tx, same).map(({ text }) => text)).toEqual(amounts)
})

test('search and filters match all names in a record', () => {
  const records = [
    record({ token_symbol: 'USDT', direction: 'in' }),
    record({ ...approve, approve_spender: '0xABCDEF' }),
    record({ token_symbol: 'CALL', category: 'contract' }),
  ]
  // Returns positions in `records`, so [0, 1] means that the first two match.
  const found = (...[filter, query]: [Parameters<typeof findRecords>[1], string]) =>
    findRecords(records, filter, query).map((tx) => records.indexOf(tx))
  expect(found('contract', '')).toEqual([1, 2])
  expect(found('all', 'abcd')).toEqual([1])
  // The second record matches through its approved token, although its own symbol is a
  // placeholder.
  expect(found('all', 'usdt')).toEqual([0, 1])
  // The filter and the search must both fit. "CALL" exists, but not among incoming payments.
  expect(found('in', 'call')).toEqual([])
})

test('the rows of each day form a card', () => {
  // Months count from 0, as in `Date`: `at(2, 1, 0)` is midnight on 1 March, and `at(1, 28, 23)`
  // is 23:00 on 28 February.
  const at = (...[month, day, hour]: [number, number, number]) =>
    record({ created_at: new Date(2026, month, day, hour).toISOString() })
  // At 00:30, a row from 90 minutes ago already belongs to yesterday, because calendar days count
  // and not hours. The fifth record returns to a day seen earlier and gets a new heading and card,
  // since a row is compared only with the one before it.
  const lines = toLines(
    [at(2, 1, 0), at(1, 28, 23), at(1, 28, 1), at(0, 5, 12), at(2, 1, 0), record({})],
    same,
    new Date(2026, 2, 1, 0, 30),
  )
  // Prints "┌" for the first row of a card and "└" for the last, so a single row reads "┌└".
  expect(
    lines.map((line) =>
      'day' in line ? line.day : `${line.isFirst ? '┌' : ''}${line.isLast ? '└' : ''}`,
    ),
  ).toEqual(['今天', '┌└', '昨天', '┌', '└', '01/05', '┌└', '今天', '┌└', '更早', '┌└'])
})
