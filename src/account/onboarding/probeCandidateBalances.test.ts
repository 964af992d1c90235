/*
 * Runs the balance check against a fake `fetch` and compares what it finds out about one address.
 * Each case fills `nodes` with the answers of the fake nodes, and `probe` starts the check, moves
 * the fake clock past the timeouts and returns the finding without the address. Solana cases cover
 * the switch to the second node and the rule that a failed check counts as used. Bitcoin cases
 * cover confirmed sums and unusable answers, and the last test covers a chain that is not checked.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { probeCandidateBalances } from './probeCandidateBalances'

// These names stand in for node URLs. They contain no slash, so the fake `fetch` can take the node
// from the text before the first one.
vi.mock('../../platform/settings', () => ({
  nodes: { solana: 'sol-1', secondSolana: 'sol-2', bitcoin: 'btc' },
}))

type Answers = Record<string, unknown>

/** Responses of the fake nodes by method or address. A missing one is a connection error. */
let nodes: Record<string, Answers | 'silent'> = {}
/**
 * Nodes in the order they were asked, so that a test can prove that no request was made.
 */
const requested: string[] = []

beforeEach(() => {
  // With real timers, the cases with a silent node would have to wait for the timeouts.
  vi.useFakeTimers()
  requested.length = 0
  vi.stubGlobal('fetch', async (url: string, { body, signal }: RequestInit) => {
    // "btc/address/mine" gives node "btc" and address "mine". A Solana request goes to the bare
    // node name, so `address` is undefined and the RPC method in the body selects the answer.
    const [node = '', , address] = url.split('/')
    requested.push(node)
    const answers = nodes[node]
    // A silent node never answers. The promise settles only when the caller aborts the request,
    // which is what the timeout has to do.
    if (answers === 'silent') {
      return new Promise((_, reject) =>
        signal?.addEventListener('abort', () => reject(new Error('aborted'))),
      )
    }
    const answer = answers?.[address ?? JSON.parse(String(body)).method]
    if (answer === undefined) throw new TypeError('fetch failed')
    return Response.json(answer)
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

async function probe(family: string) {
  const probing = probeCandidateBalances([{ family, address: 'mine' }])
  // Two Solana nodes are tried one after the other for 3 seconds each, so 6 seconds cover the case
  // in which both are silent.
  await vi.advanceTimersByTimeAsync(6_000)
  const [{ address, family: _, ...finding } = { address: '' }] = await probing
  expect(address).toBe('mine')
  return finding
}

const unused = { hasBalance: false, used: false }
const usedBefore = { hasBalance: false, used: true }
const holding = (uiAmount: number) => ({
  account: { data: { parsed: { info: { tokenAmount: { uiAmount } } } } },
})
const account = (lamports: number, tokens: unknown[] = [], signatures: unknown[] = []) => ({
  getBalance: { result: { value: lamports } },
  getTokenAccountsByOwner: { result: { value: tokens } },
  getSignaturesForAddress: { result: signatures },
})
/**
 * Signatures are left out, so that request fails as a connection error while the other two get an
 * RPC error. Both kinds of failure must lead to the second node.
 */
const refusing = {
  getBalance: { error: { code: -32005 } },
  getTokenAccountsByOwner: { error: { code: -32005 } },
}

// 20,000 lamports are 0.00002 SOL, which four decimals show as "0.0000 SOL", yet `hasBalance` is
// true. Of the two token accounts, the empty one is not counted.
test.each([
  [
    'coins',
    { 'sol-1': account(20_000) },
    { ...usedBefore, hasBalance: true, balanceText: '0.0000 SOL' },
  ],
  [
    'tokens without coins',
    { 'sol-1': account(0, [holding(2.5), holding(0)]) },
    { ...usedBefore, hasBalance: true, tokenCount: 1 },
  ],
  ['empty token accounts and a past', { 'sol-1': account(0, [holding(0)], [{}]) }, usedBefore],
  ['no past', { 'sol-1': account(0) }, unused],
  [
    'coins that only the second node tells of',
    { 'sol-1': refusing, 'sol-2': account(1.5e9) },
    { ...usedBefore, hasBalance: true, balanceText: '1.5000 SOL' },
  ],
  [
    'coins, while the first node is silent',
    { 'sol-1': 'silent' as const, 'sol-2': account(1.5e9) },
    { ...usedBefore, hasBalance: true, balanceText: '1.5000 SOL' },
  ],
  [
    'coins, while every node is silent',
    { 'sol-1': 'silent' as const, 'sol-2': 'silent' as const },
    usedBefore,
  ],
  ['coins, while every node is out of reach', {}, usedBefore],
])('a Solana address with %s', async (_, answers, finding) => {
  nodes = answers
  expect(await probe('SOL')).toEqual(finding)
})

test.each([
  ['coins', { funded_txo_sum: 150_000, spent_txo_sum: 50_000, tx_count: 2 }, '0.00100000 BTC'],
  ['spent coins', { funded_txo_sum: 50_000, spent_txo_sum: 50_000, tx_count: 2 }, undefined],
])('a Bitcoin address with %s', async (_, chain_stats, balanceText) => {
  // The large unconfirmed sum must not show up in the result. In the first case 150,000 - 50,000
  // leaves 100,000 satoshis, or "0.00100000 BTC".
  nodes = { btc: { mine: { chain_stats, mempool_stats: { funded_txo_sum: 9e9 } } } }
  const finding = balanceText ? { ...usedBefore, hasBalance: true, balanceText } : usedBefore
  expect(await probe('BTC_TR')).toEqual(finding)
  // Addresses that can't be checked must not be left out of an import.
  for (const response of [undefined, { message: 'busy' }]) {
    // `undefined` makes the request fail, while the "busy" answer is valid JSON without
    // `chain_stats`. They take different paths to the same finding.
    nodes = { btc: { mine: response } }
    expect(await probe('BTC_TR')).toEqual(usedBefore)
  }
})

test('addresses on other chains are imported without a check', async () => {
  expect(await probe('EVM')).toEqual(usedBefore)
  expect(requested).toEqual([])
})
