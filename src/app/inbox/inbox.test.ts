/*
 * Checks where inbox entries lead and how they are grouped by day. The item helper fills in
 * neutral defaults, so each case states only the fields that decide its result.
 */
import { expect, test } from 'vitest'
import type { InboxItem } from '../../api/account'
import { groupByDay } from './days'
import { inboxTarget } from './inboxTarget'

/**
 * Gives '0x' plus 64 hex digits, long enough for the pattern that finds a hash in link_url.
 */
const hash = `0x${'a1'.repeat(32)}`
const item = (fields: Partial<InboxItem>): InboxItem => ({
  id: 1,
  box: 'notice',
  kind: '',
  title: '',
  created_at: '',
  ...fields,
})

// Each row holds the fields, the expected route and the expected params. The JSON.parse row covers
// null in data and link_url.
test.each<[Partial<InboxItem>, string, object | undefined]>([
  [
    { box: 'security', kind: 'security.send', data: { txHash: hash, chain: 'ETH' } },
    'TxDetail',
    { tx: { hash, direction: 'out' } },
  ],
  [{ box: 'security', kind: 'security.login' }, 'Settings', { sub: 'devices' }],
  [JSON.parse('{"box":"security","data":null,"link_url":null}'), 'Settings', { sub: 'devices' }],
  [{ box: 'social', kind: 'social_like', link_url: 'post:42' }, 'PostDetail', { id: 42 }],
  [{ box: 'social', link_url: 'profile:a.b-c' }, 'Profile', { handle: 'a.b-c' }],
  [{ box: 'notice', kind: 'social_alert' }, 'Alerts', undefined],
  [
    { box: 'tx', kind: 'social_alert', data: { tokenKey: 'perp:BTC', symbol: 'BTC' } },
    'TokenDetail',
    { tokenKey: 'perp:BTC' },
  ],
  [
    { box: 'tx', kind: 'tx.outflow', data: { chain: 'BSC' }, link_url: hash },
    'TxDetail',
    { tx: { chain: 'BSC', hash, direction: 'out', status: 'confirmed' } },
  ],
  [
    {
      box: 'tx',
      kind: 'tx.inflow',
      data: { txHash: hash, walletId: 3, tx: { chain: 'BSC', tx_hash: hash, from_address: '0x1' } },
    },
    'TxDetail',
    { tx: { hash, from: '0x1', walletId: 3 } },
  ],
  [{ kind: 'hongbao.grabbed' }, 'History', undefined],
  [{ kind: 'airdrop' }, 'Airdrop', undefined],
  [{ kind: 'airdrop.sent' }, 'History', undefined],
  [{ link_url: 'https://a.test' }, 'DAppBrowser', { url: 'https://a.test' }],
])('%j opens %s', (fields, route, params) => {
  const target = inboxTarget(item(fields))
  // toMatchObject ignores extra properties, so a row may leave out params such as ts or status.
  // With no params expected, only the route is compared.
  expect(target).toMatchObject(params ? { route, params } : { route })
})

test('social entries without a target and unknown links open nothing', () => {
  expect(inboxTarget(item({ box: 'social' }))).toBeNull()
  expect(inboxTarget(item({ link_url: 'javascript:alert(1)' }))).toBeNull()
})

test('groups entries by local day', () => {
  const now = new Date(2027, 0, 2, 12)
  // Takes local date parts with months from 0 and stores them as UTC text, so the grouping has to
  // convert back to local time.
  const at = (...time: [number, number, number, number, number]) => ({
    created_at: new Date(...time).toISOString(),
  })
  // The first two are two minutes apart yet fall on different days.
  const items = [at(2027, 0, 2, 0, 1), at(2027, 0, 1, 23, 59), at(2026, 11, 31, 23, 59)]
  expect(groupByDay(items, now).map(({ title }) => title)).toEqual(['今天', '昨天', 'Dec 31, 2026'])
})
