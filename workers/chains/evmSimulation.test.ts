/*
 * Checks what simulateEvm reports about a call, first against a test chain and then against canned
 * node answers. The setup funds one wallet and sends five transactions from it, whose order fixes
 * the contract addresses and whose effects later cases rely on. The first table simulates real
 * calls on that chain. The later tests replace fetch, so that a simulation returns chosen logs or
 * an error while other requests still reach the chain. Expected results start from empty lists,
 * and each case names only what differs.
 */
import { encodeFunctionData, getContractAddress, type Hex, maxUint256, parseAbi, toHex } from 'viem'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { evmChains } from '../../service/chains/catalogue'
import { postcardsCode } from '../../service/wallet/collectibles/contracts'
import { startRun } from '../host'
import { friend, own, testWallet, wallet } from '../signing/testWallet'
import { simulateEvm } from './evmSimulation'
import { NOBODY, signatureHash } from './readCall'
import { failedSimulation, GIVES_TOKENS, MAY_DO_MORE, UNKNOWN_RESULT } from './simulationResult'
import { termsOf } from './terms'

/** Nodes of one chain, as a build names them. */
const build = vi.hoisted(() => ({ nodes: [''] }))
// Vitest moves this call above the imports, so the list it reads has to come from `vi.hoisted`.
vi.mock('../nodes', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  // With the initial list no further node follows, so simulateEvm's first result stands. A test
  // that wants a second attempt puts the first node at the head of the list.
  nextNodes: (node: string) => (build.nodes[0] === node ? build.nodes.slice(1) : []),
}))

const me = own.EVM.toLowerCase()
const thief = friend.EVM.toLowerCase() as Hex
const contract = `0x${'5'.repeat(40)}`
const usdc = evmChains.ETH?.tokens[1]?.address.toLowerCase() as Hex
/**
 * A contract's address follows from its creator and the creator's nonce. The setup uses nonce 0
 * for this contract, 1 to mint, 2 for `silent`, 3 for the approval and 4 for `mint`. Another
 * transaction in between would shift the later addresses.
 */
const nfts = getContractAddress({ from: own.EVM as Hex, nonce: 0n }).toLowerCase() as Hex
const silent = getContractAddress({ from: own.EVM as Hex, nonce: 2n }).toLowerCase() as Hex
/** Stores an allowance of 7 without an event. */
const silentCode =
  '0x60208060095f395ff35f3560e01c63dd62ed3e14601557600760043555005b602435545f5260205ff3'
/** Mints an NFT for every caller. */
const mintCode = `0x60013355602c80600d5f395ff35f35335416335f7f${signatureHash('Transfer(address,address,uint256)')}5f5fa400`
const mint = getContractAddress({ from: own.EVM as Hex, nonce: 4n }).toLowerCase() as Hex

/**
 * The ABI holds a single function, so viem needs no function name to encode the call.
 */
const encode = (signature: string, ...args: unknown[]): Hex =>
  encodeFunctionData({ abi: parseAbi([`function ${signature}`] as string[]), args })

let env: Awaited<ReturnType<typeof testWallet>>
beforeAll(async () => {
  env = await testWallet()
  await env.chains.fund({ chain: 'ETH', address: own.EVM, amount: '1' })
  await env.chains.fund({ chain: 'ETH', address: own.EVM, token: 'USDC', amount: '5' })
  await call({ data: postcardsCode })
  await call({ to: nfts, data: encode('mint(address)', own.EVM) })
  await call({ data: silentCode })
  // This allowance is the baseline for the approval logs below: 901 counts as new, 899 as the rest
  // of an old one.
  await call({ to: usdc, data: encode('approve(address,uint256)', thief, 900n) })
  await call({ data: mintCode as Hex })
})
afterAll(() => env.chains.end())
afterEach(() => void vi.restoreAllMocks())

/**
 * Sends a transaction the way the wallet does: the simulation comes first because the command
 * takes terms derived from it. Waiting for the confirmation lets the next call build on this one's
 * nonce and state.
 */
async function call(transaction: { to?: string; data: Hex }) {
  const terms = termsOf(await simulateCall(transaction))
  const args = { ...wallet, chain: 'ETH', fee: 1, terms, ...transaction }
  const { txHash } = await env.commands.evmCall(args, startRun('evmCall'))
  expect((await env.chains.settled('ETH', txHash)).status).toBe('confirmed')
}

const simulateCall = (transaction: { to?: string; data?: Hex; value?: bigint }) =>
  simulateEvm(env.nodes.evm('ETH'), { from: own.EVM, ...transaction })
/**
 * In toMatchObject an empty array matches only an empty array, so these defaults also prove that a
 * result holds nothing beyond what a case lists.
 */
const nothing = { changes: [], approvals: [], recipients: [], risks: [] }
const unexplained = { ...nothing, risks: [MAY_DO_MORE] }

// These cases run on the test chain without mocks. In the last one, 10^9 units exceed the
// 5,000,000 units (5 USDC) that the wallet holds, so the transfer reverts. The change then comes
// from the call's data, and the failure adds its risks.
test.each<[string, Parameters<typeof simulateCall>[0], object]>([
  ['coins', { to: thief, value: 7n }, { changes: [{ units: '-7' }], recipients: [thief] }],
  [
    'coins for a new contract',
    { data: '0x00', value: 7n },
    { changes: [{ units: '-7' }], risks: [MAY_DO_MORE] },
  ],
  [
    'tokens',
    { to: usdc, data: encode('transfer(address,uint256)', thief, 5n) },
    { changes: [{ token: usdc, units: '-5' }], recipients: [thief] },
  ],
  [
    'an NFT',
    { to: nfts, data: encode('transferFrom(address,address,uint256)', own.EVM, thief, 1n) },
    { changes: [{ token: nfts, tokenId: '1', units: '-1' }], recipients: [thief] },
  ],
  [
    'the approval of an NFT',
    { to: nfts, data: encode('approve(address,uint256)', thief, 1n) },
    { approvals: [{ token: nfts, tokenId: '1', units: '1', spender: thief }] },
  ],
  [
    'the approval of a collection',
    { to: nfts, data: encode('setApprovalForAll(address,bool)', thief, true) },
    { approvals: [{ token: nfts, tokenId: 'all', units: '1', spender: thief }] },
  ],
  [
    'an unlimited approval',
    { to: usdc, data: encode('approve(address,uint256)', thief, maxUint256) },
    { approvals: [{ token: usdc, units: String(maxUint256), spender: thief }] },
  ],
  [
    'a risk if an approval emits no event',
    { to: silent, data: encode('grant(address)', thief) },
    { risks: [MAY_DO_MORE] },
  ],
  [
    'a risk if a contract mints an NFT, because it may also use deposits',
    { to: mint, data: '0x12345678', value: 7n },
    {
      changes: [{ units: '-7' }, { token: mint, tokenId: '0', units: '1' }],
      recipients: [mint],
      risks: [MAY_DO_MORE],
    },
  ],
  [
    'a payment that exceeds the balance',
    { to: usdc, data: encode('transfer(address,uint256)', thief, 10n ** 9n) },
    {
      changes: [{ token: usdc, units: '-1000000000' }],
      recipients: [thief],
      risks: failedSimulation.risks,
    },
  ],
])('a simulation shows %s', async (_, transaction, expected) => {
  expect(await simulateCall(transaction)).toMatchObject({ ...nothing, ...expected })
})

/**
 * An indexed address fills a 32-byte topic: its 40 digits get 24 zeros in front.
 */
const topic = (address: string) => `0x${address.slice(2).padStart(64, '0')}`
const log = (address: string, event: string, topics: string[], units: bigint) => ({
  address,
  topics: [`0x${signatureHash(event)}`, ...topics.map(topic)],
  data: toHex(units, { size: 32 }),
})
/**
 * With `traceTransfers`, nodes report moves of the chain's own coin as Transfer logs from this
 * address.
 */
const coin = `0x${'e'.repeat(40)}`
const approval = 'Approval(address,address,uint256)'
const transfer = 'Transfer(address,address,uint256)'

// In the case of wrapped coins, the second Deposit log must not count, because the 7 coins went to
// `usdc` and none to `nfts`. In the last case, the Transfer to NOBODY and the Withdrawal describe
// the same 7 tokens, so they count once.
test.each<[string, object, object]>([
  [
    'an approval',
    [log(usdc, approval, [me, thief], 901n)],
    {
      approvals: [{ token: usdc, units: '901', spender: thief }],
      risks: [GIVES_TOKENS, MAY_DO_MORE],
    },
  ],
  [
    'an approval that another contract reports as revoked',
    [
      log(usdc, approval, [me, thief], 901n),
      log(nfts, 'Approval(address,address,address,uint160,uint48)', [me, usdc, thief], 0n),
    ],
    {
      approvals: [{ token: usdc, units: '901', spender: thief }],
      risks: [GIVES_TOKENS, MAY_DO_MORE],
    },
  ],
  ['the rest of an earlier approval', [log(usdc, approval, [me, thief], 899n)], {}],
  ['an approval by another owner', [log(usdc, approval, [thief, me], 901n)], {}],
  [
    'wrapped coins',
    [
      log(coin, transfer, [me, usdc], 7n),
      log(usdc, 'Deposit(address,uint256)', [me], 7n),
      log(nfts, 'Deposit(address,uint256)', [me], 7n),
    ],
    { changes: [{ units: '-7' }, { token: usdc, units: '7' }], recipients: [usdc] },
  ],
  [
    'unwrapped coins that are reported twice',
    [
      log(coin, transfer, [usdc, me], 7n),
      log(usdc, transfer, [me, NOBODY], 7n),
      log(usdc, 'Withdrawal(address,uint256)', [me], 7n),
    ],
    { changes: [{ units: '7' }, { token: usdc, units: '-7' }] },
  ],
])("the result contains %s that the call doesn't name", async (_, logs, expected) => {
  // Only the simulation is canned. Questions sent with eth_call still reach the chain, where the
  // allowance is 900.
  mockSimulations({ result: [{ calls: [{ status: '0x1', logs }] }] })
  expect(await simulateCall({ to: thief, data: '0x1234567801' })).toMatchObject({
    ...unexplained,
    ...expected,
  })
})

// Each address other than the wallet may pay out at most what it received. After a payment of 7,
// the contract may send 3 back and 4 on, but 8, or 7 and 1 together, needs other money. What it
// returns to the wallet counts towards its total too.
test.each<[string, [from: string, to: string, units: number, token?: string][], string[]]>([
  ['is forwarded', [[contract, thief, 7]], []],
  [
    'is forwarded to several addresses',
    [
      [contract, me, 3],
      [contract, thief, 4],
      [thief, nfts, 4],
    ],
    [],
  ],
  ['triggers a larger payment', [[contract, thief, 8]], [MAY_DO_MORE]],
  [
    'triggers two payments that are larger together',
    [
      [contract, thief, 7],
      [contract, nfts, 1],
    ],
    [MAY_DO_MORE],
  ],
  ['triggers a payment by another contract', [[nfts, thief, 1]], [MAY_DO_MORE]],
  ['moves tokens between others', [[contract, thief, 1, usdc]], [MAY_DO_MORE]],
  ['returns tokens', [[contract, me, 9, usdc]], []], // the sheet checks promises
])('a plain payment that %s has the risks %j', async (_, moves, risks) => {
  // The user's own payment of 7 comes first in each case; moves without a token are coins.
  const logs = [[me, contract, 7] as const, ...moves].map(([from, to, units, token = coin]) =>
    log(token, transfer, [from, to], BigInt(units)),
  )
  mockSimulations({ result: [{ calls: [{ status: '0x1', logs }] }] })
  expect((await simulateCall({ to: contract, value: 7n })).risks).toEqual(risks)
})

test('the simulation of an unknown call reads %s correctly', async () => {
  const withdrawal = [
    log(coin, transfer, [thief, me], 7n),
    log(thief, 'Withdrawal(address,uint256)', [me], 7n),
  ]
  const deposit = [log(usdc, transfer, [thief, me], 7n)]
  // The amount in the data is compared with what arrives: 7 for 7 is explained, 7 for 14 isn't.
  for (const [data, logs, risks] of [
    [encode('deposit()'), [], []],
    [encode('withdraw(uint256)', 7n), withdrawal, []],
    [encode('withdraw(uint256)', 14n), deposit, [MAY_DO_MORE]], // the contract keeps half of it
  ] as const) {
    mockSimulations({ result: [{ calls: [{ status: '0x1', logs }] }] })
    expect((await simulateCall({ to: thief, data })).risks).toEqual(risks)
  }
})

test('without a simulation, only known calls have a result', async () => {
  // This code isn't the one for a crash, so runSimulation tries an empty call as well. That gets
  // the same error, which makes the result unknown rather than failed.
  mockSimulations({ error: { code: -32601, message: 'the method does not exist' } })
  const data = encode('approve(address,uint256)', thief, 1n)
  const approval = { token: nfts, tokenId: '1', units: '1', spender: thief }
  // The chain still answers whether the contract holds NFTs, so the 1 is read as a token's id and
  // not as an amount.
  expect(await simulateCall({ to: nfts, data })).toMatchObject({
    ...nothing,
    approvals: [approval],
  })
  expect((await simulateCall({ to: thief, data: '0x12345678' })).risks).toEqual([UNKNOWN_RESULT])
})

test('a node that crashes in a simulation gives an unknown result', async () => {
  // The pattern limits the error to this call's data. An empty call would still succeed and
  // suggest that the call itself fails, so the unknown result has to come from the error code.
  mockSimulations({ error: { code: -32603, message: 'method handler crashed' } }, '0x12345678')
  expect((await simulateCall({ to: thief, data: '0x12345678' })).risks).toEqual([UNKNOWN_RESULT])
})

test('the next node simulates a call if the first one cannot', async () => {
  const crashingNode = 'https://crashes.test'
  const realFetch = globalThis.fetch
  // Each request to the first node gets the error, not just simulations; the second node works as
  // usual.
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) =>
    url === crashingNode
      ? Response.json({ error: { code: -32603, message: 'method handler crashed' } })
      : realFetch(url, init),
  )
  build.nodes = [crashingNode, env.nodes.evm('ETH')]
  const purchase = { from: own.EVM, to: mint, data: '0x12345678', value: 7n }
  expect(await simulateEvm(crashingNode, purchase)).toMatchObject({
    changes: [{ units: '-7' }, { token: mint, units: '1' }],
    risks: [MAY_DO_MORE],
  })
})

/** Replaces the node's response to simulations, or only to those that contain `pattern`. */
function mockSimulations(answer: object, pattern = 'eth_simulateV1') {
  // Restoring comes first, since a test can call this repeatedly: `realFetch` would otherwise hold
  // the former replacement.
  vi.restoreAllMocks()
  const realFetch = globalThis.fetch
  // A new Response is made for each request because its body can be read only once.
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) =>
    `${init?.body}`.includes(pattern) ? Response.json(answer) : realFetch(url, init),
  )
}
