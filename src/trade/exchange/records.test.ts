/*
 * Checks that responses with differing field names become uniform records, and that lists survive
 * invalid entries. The conversions in the table run while it is built, before any test starts, so
 * a converter that throws there stops the whole file instead of failing one row.
 */
import { expect, test } from 'vitest'
import {
  readList,
  toAccount,
  toConfig,
  toDepth,
  toFill,
  toOrder,
  toPosition,
  toStreamFill,
  toTicker,
  toTrigger,
  toTwap,
} from './records'

const BTC = { symbol: 'BTC' }

// Missing totals are derived: equity is 100 - 20 = 80, and withdrawable is 100 - 30 = 70, as trial
// funds stay. A total of `'0'` is a real figure and isn't replaced. A given side outweighs the
// sign of the quantity, so `buy` with -2 is a long position of 2. The TWAP order lasts 6 slices of
// 30 seconds, which is 3 minutes.
test.each<[string, object, object]>([
  ['no figures', toAccount(null), { equity: 0, available: 0, withdrawable: 0 }],
  [
    'an account without totals',
    toAccount({ balance: '100', unrealizedPnl: -20, bonusBalance: 30 }),
    { equity: 80, available: 100, openableMargin: 100, withdrawable: 70, bonusBalance: 30 },
  ],
  [
    'an account with totals',
    toAccount({ balance: 100, equity: '0', openableMargin: 5, withdrawable: 4 }),
    { equity: 0, available: 5, withdrawable: 4 },
  ],
  [
    'a short position with a negative quantity',
    toPosition({ ...BTC, size: '-2' }),
    { side: 'short', qty: 2 },
  ],
  [
    'a short position with a side',
    toPosition({ ...BTC, side: 'SHORT', qty: 2 }),
    { side: 'short', qty: 2 },
  ],
  [
    'a long position with a side',
    toPosition({ ...BTC, side: 'buy', qty: -2 }),
    { side: 'long', qty: 2 },
  ],
  [
    'a position with other field names',
    toPosition({ ...BTC, qty: 1, markPx: 'n/a', mark: 5, pnl: '3', liqPx: 2 }),
    { markPx: 5, unrealizedPnl: 3, liqPrice: 2, leverage: null, markStale: false },
  ],
  [
    'an order of an unknown type',
    toOrder({ orderId: 7, side: 'SELL', type: 'stop', size: 1, reduce_only: 1 }),
    { id: '7', side: 'sell', type: 'limit', qty: 1, reduceOnly: true, rejectReason: null },
  ],
  [
    'a trigger',
    toTrigger({ kind: 'SL', closeSide: '', side: 'sell' }),
    { kind: 'sl', side: 'sell', reduceOnly: true },
  ],
  [
    'a trigger order without a side',
    toTrigger({ reduceOnly: false }),
    { kind: 'tp', side: undefined, reduceOnly: false },
  ],
  ['a TWAP order', toTwap({ totalQty: 6, intervalSec: 30, slices: 6 }), { qty: 6, durationMin: 3 }],
  ['a TWAP order with a duration', toTwap({ slices: 6, durationMin: 8 }), { durationMin: 8 }],
  [
    'a fill without an id',
    toFill({ ...BTC, ts: 5 }, 3),
    { id: '5-BTC-3', side: 'buy', liq: false },
  ],
  [
    'a fill of the stream',
    toStreamFill({ id: 1, side: 'SELL', px: 3, pnl: 2 }),
    { id: '1', side: 'buy', price: 3, realizedPnl: 2 },
  ],
  [
    'a ticker',
    toTicker({ px: '5', change24h: -1, oiUsd: 9 }, 'BTC'),
    { symbol: 'BTC', markPx: 5, change24hPct: -1, openInterest: 9 },
  ],
  [
    'a book',
    toDepth({ bids: [['5', 2], { px: 4 }] }, 'BTC'),
    {
      symbol: 'BTC',
      bids: [
        { px: 5, sz: 2 },
        { px: 4, sz: 0 },
      ],
      asks: [],
    },
  ],
  [
    'an old configuration',
    toConfig({
      chain: { id: 1 },
      vault: '',
      vaultAddress: '0x1',
      depositAsset: { address: '0x2', decimals: 18 },
    }),
    { chainId: 1, vault: '0x1', usdc: '0x2', usdcDecimals: 18, withdrawFee: 0 },
  ],
])('%s', (_, record, expected) => {
  // Compares only the listed fields, because many converters also keep the raw ones.
  expect(record).toMatchObject(expected)
})

test("an invalid entry doesn't hide the other positions", () => {
  // Only the third entry has a symbol that is non-empty text. The others are null, lack a symbol,
  // are plain text or have a number as symbol.
  const raw = [null, { qty: 1 }, { ...BTC, qty: 2 }, 'BTC', { symbol: 5 }]
  expect(readList(raw, toPosition)).toMatchObject([{ symbol: 'BTC', qty: 2 }])
  // An answer of the wrong shape must fail, or the user would seem to have no positions.
  expect(() => readList({ positions: [] }, toPosition)).toThrow() // not an empty list
})
