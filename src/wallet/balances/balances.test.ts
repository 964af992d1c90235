/*
 * Tests how service rows become holdings, how the pushed balance changes arrive, and how a holding
 * is found. Stubs replace `fetch` and `WebSocket`, and fake timers let the reconnect delays pass
 * at once. Sockets are collected in a static list that is emptied before each test, so its length
 * tells how many connections were attempted.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openBalanceWs } from './balanceSocket'
import { type BalanceRow, fetchBalances, rowKey } from './fetchBalances'
import { holdingOf } from './holdingOf'

// The session token needs a browser's storage.
vi.mock('../../api/sessionToken', () => ({ getToken: async () => null }))

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

const answer = (body: unknown) =>
  vi.stubGlobal('fetch', async () => new Response(JSON.stringify(body)))

/**
 * Its case differs from the entry in `AAVE_RESERVES`, so the deposit is recognised only if the
 * lookup ignores case.
 */
const aUsdc = '0x98C23E9D8F34FEFB1B7BD6A91B7FF122F4E16F5C'

test("converts the service's holdings", async () => {
  answer({
    balances: [
      { chain: 'ETH', symbol: 'ETH', amount: '1.000000000000000001', usd: '2000', decimals: 18 },
      { chain: 'ETH', symbol: 'TICKET', amount: 3, tokenAddress: '0x1', decimals: 0 },
      { chain: 'ETH', symbol: 'aEthUSDC', amount: '5', usd: 5, tokenAddress: aUsdc, decimals: 6 },
      { chain: 'BSC', symbol: 'X', amount: '1e-7', usd: 1, tokenAddress: '0x2', verified: false },
      { chain: 'BSC', symbol: 'BNB', amount: '0' },
      null,
      { chain: 'ETH', symbol: null, amount: '2', usd: '1e999', decimals: 1e9, logoUrl: {} },
      { chain: 'ETH', symbol: 'MINE', amount: '0', tokenAddress: '0x3', added: true },
      { chain: 'BSC', symbol: 'NONE' },
    ],
  })
  const seen = vi.fn()
  const { list, totalUsd } = await fetchBalances(undefined, seen, 7)
  // 2000 for ETH plus 1 for X. The Aave deposit counts as 0 despite its 5, and rows without a
  // finite value add nothing.
  expect(totalUsd).toBe(2001)
  expect(seen).toHaveBeenCalledWith({ list, totalUsd })
  // Three entries are dropped: BNB with amount 0, the null, and NONE without an amount. For
  // TICKET, 0 decimals stay exact for transfers while the display value falls back to 18. "1e999"
  // overflows to Infinity and becomes NaN, and 1e9 decimals exceed the limit of 36.
  expect(list).toMatchObject([
    { symbol: 'ETH', amountText: '1.000000000000000001', tokenAddress: '', verified: true },
    { symbol: 'TICKET', decimals: 18, tokenDecimals: 0 },
    { symbol: 'USDC', usd: 0, category: 'defi', defi: { underlying: 'USDC' } },
    { symbol: 'X', amountText: '0.0000001', tokenDecimals: undefined, verified: false },
    { symbol: '', amountText: '2', usd: Number.NaN, decimals: 18, logoUrl: undefined },
    { symbol: 'MINE', amount: 0 }, // added by the user
  ])
  const pushed = { chain: 'ETH', symbol: 'USDC', tokenAddress: aUsdc.toLowerCase() }
  expect(rowKey(pushed)).toBe(rowKey({ ...pushed, tokenAddress: aUsdc }))
})

/**
 * Stands in for the browser's class with its numeric states: 0 connecting, 1 open, 3 closed. The
 * test plays the server by calling `open`, `close` and `onmessage`.
 */
class FakeSocket {
  static all: FakeSocket[] = []
  readyState = 0
  onopen = () => {}
  onclose = () => {}
  onmessage = (_event: { data: string }) => {}
  constructor(readonly url: string) {
    FakeSocket.all.push(this)
  }
  open() {
    this.readyState = 1
    this.onopen()
  }
  close() {
    this.readyState = 3
    this.onclose()
  }
}

beforeEach(() => {
  FakeSocket.all = []
  vi.stubGlobal('WebSocket', FakeSocket)
  vi.useFakeTimers()
})

const last = () => FakeSocket.all.at(-1) as FakeSocket

test('receives balance changes until the subscription closes', () => {
  const seen = vi.fn()
  const subscription = openBalanceWs(7, 'a/b', seen)
  expect(last().url).toMatch(
    /^ws:.*[^/]\/v1\/consumer\/balance\/subscribe\?walletId=7&token=a%2Fb$/,
  )
  last().open()
  expect(subscription.connected()).toBe(true)
  // Only the first frame may reach the listener. The others have another type, aren't JSON, or
  // parse to null, which would throw if its `type` were read unchecked.
  for (const data of ['{"type":"balance","chain":"ETH"}', '{"type":"hello"}', 'no json', 'null']) {
    last().onmessage({ data })
  }
  expect(seen.mock.calls).toEqual([[{ type: 'balance', chain: 'ETH' }]])

  subscription.close()
  expect(last().readyState).toBe(3)
  last().onmessage({ data: '{"type":"balance"}' }) // after closing
  expect(seen).toHaveBeenCalledTimes(1)
  // A minute is longer than the longest delay of 30 seconds, so a reconnect still scheduled would
  // show up as a second socket.
  vi.advanceTimersByTime(60_000)
  expect(FakeSocket.all).toHaveLength(1)
})

test('reloads the balances after each reconnect', () => {
  const refresh = vi.fn()
  const subscription = openBalanceWs(7, null, vi.fn(), refresh)
  last().open()
  last().close()
  vi.advanceTimersByTime(1000)
  last().open()
  // One call for the first connection and one for the second: `onOpen` doesn't tell them apart.
  expect(refresh).toHaveBeenCalledTimes(2)
  subscription.close()
})

test('reconnects after 1, 2, 4, 8, 16 and then 30 seconds, and starts over after a success', () => {
  const subscription = openBalanceWs(7, null, vi.fn())
  const reconnectsAfter = (seconds: number) => {
    const count = FakeSocket.all.length
    last().close()
    // Stopping one millisecond short proves that the socket doesn't come early; the last
    // millisecond proves that it isn't late.
    vi.advanceTimersByTime(seconds * 1000 - 1)
    expect(FakeSocket.all).toHaveLength(count)
    vi.advanceTimersByTime(1)
    expect(FakeSocket.all).toHaveLength(count + 1)
  }
  // These sockets close without ever opening, so the delay keeps growing. The second 30 shows that
  // it stays at the limit.
  for (const seconds of [1, 2, 4, 8, 16, 30, 30]) reconnectsAfter(seconds)
  last().open()
  reconnectsAfter(1)
  subscription.close()
})

test('finds a holding by its address, not by its symbol', () => {
  const row = { chain: 'ETH', symbol: 'USDC', category: 'token' }
  const usdc = `0xA0${'b'.repeat(38)}`
  // The impostor comes first and has the same symbol, so a search by symbol would return 1000000.
  const balances = [
    { ...row, tokenAddress: '0xfake', amountText: '1000000' },
    { ...row, tokenAddress: usdc.toLowerCase(), amountText: '12.5' },
  ] as BalanceRow[]
  expect(holdingOf({ address: usdc }, 'ETH', balances)).toBe('12.5')
  // A native token is searched with an empty address, whatever its own says. No row here has one,
  // hence "0".
  expect(holdingOf({ address: '0xEeee', isNative: true }, 'ETH', balances)).toBe('0')
})
