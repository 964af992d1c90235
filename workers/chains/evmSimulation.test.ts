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
vi.mock('../nodes', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  nextNodes: (node: string) => (build.nodes[0] === node ? build.nodes.slice(1) : []),
}))

const me = own.EVM.toLowerCase()
const thief = friend.EVM.toLowerCase() as Hex
const shop = `0x${'5'.repeat(40)}`
const usdc = evmChains.ETH?.tokens[1]?.address.toLowerCase() as Hex
const cards = getContractAddress({ from: own.EVM as Hex, nonce: 0n }).toLowerCase() as Hex
const silent = getContractAddress({ from: own.EVM as Hex, nonce: 2n }).toLowerCase() as Hex
/** Stores an allowance of 7 without an event. */
const silentCode =
  '0x60208060095f395ff35f3560e01c63dd62ed3e14601557600760043555005b602435545f5260205ff3'
/** Mints an NFT for every caller. */
const mintCode = `0x60013355602c80600d5f395ff35f35335416335f7f${signatureHash('Transfer(address,address,uint256)')}5f5fa400`
const mint = getContractAddress({ from: own.EVM as Hex, nonce: 4n }).toLowerCase() as Hex

const encode = (signature: string, ...args: unknown[]): Hex =>
  encodeFunctionData({ abi: parseAbi([`function ${signature}`] as string[]), args })

let on: Awaited<ReturnType<typeof testWallet>>
beforeAll(async () => {
  on = await testWallet()
  await on.chains.fund({ chain: 'ETH', address: own.EVM, amount: '1' })
  await on.chains.fund({ chain: 'ETH', address: own.EVM, token: 'USDC', amount: '5' })
  await call({ data: postcardsCode })
  await call({ to: cards, data: encode('mint(address)', own.EVM) })
  await call({ data: silentCode })
  await call({ to: usdc, data: encode('approve(address,uint256)', thief, 900n) })
  await call({ data: mintCode as Hex })
})
afterAll(() => on.chains.end())
afterEach(() => void vi.restoreAllMocks())

async function call(what: { to?: string; data: Hex }) {
  const terms = termsOf(await foresee(what))
  const args = { ...wallet, chain: 'ETH', fee: 1, terms, ...what }
  const { txHash } = await on.commands.evmCall(args, startRun('evmCall'))
  expect((await on.chains.settled('ETH', txHash)).status).toBe('confirmed')
}

const foresee = (what: { to?: string; data?: Hex; value?: bigint }) =>
  simulateEvm(on.nodes.evm('ETH'), { from: own.EVM, ...what })
const nothing = { changes: [], approvals: [], recipients: [], risks: [] }
const unexplained = { ...nothing, risks: [MAY_DO_MORE] }

test.each<[string, Parameters<typeof foresee>[0], object]>([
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
    'a piece of a collection',
    { to: cards, data: encode('transferFrom(address,address,uint256)', own.EVM, thief, 1n) },
    { changes: [{ token: cards, tokenId: '1', units: '-1' }], recipients: [thief] },
  ],
  [
    'the right to a piece',
    { to: cards, data: encode('approve(address,uint256)', thief, 1n) },
    { approvals: [{ token: cards, tokenId: '1', units: '1', spender: thief }] },
  ],
  [
    'the right to a whole collection',
    { to: cards, data: encode('setApprovalForAll(address,bool)', thief, true) },
    { approvals: [{ token: cards, tokenId: 'all', units: '1', spender: thief }] },
  ],
  [
    'the right to all tokens',
    { to: usdc, data: encode('approve(address,uint256)', thief, maxUint256) },
    { approvals: [{ token: usdc, units: String(maxUint256), spender: thief }] },
  ],
  [
    'a right that is given without a report',
    { to: silent, data: encode('grant(address)', thief) },
    { risks: [MAY_DO_MORE] },
  ],
  [
    'a new piece, for which a contract could use what it keeps for the wallet',
    { to: mint, data: '0x12345678', value: 7n },
    {
      changes: [{ units: '-7' }, { token: mint, tokenId: '0', units: '1' }],
      recipients: [mint],
      risks: [MAY_DO_MORE],
    },
  ],
  [
    'more than there is',
    { to: usdc, data: encode('transfer(address,uint256)', thief, 10n ** 9n) },
    {
      changes: [{ token: usdc, units: '-1000000000' }],
      recipients: [thief],
      risks: failedSimulation.risks,
    },
  ],
])('a simulation shows %s', async (_, what, shown) => {
  expect(await foresee(what)).toMatchObject({ ...nothing, ...shown })
})

const topic = (address: string) => `0x${address.slice(2).padStart(64, '0')}`
const log = (address: string, event: string, topics: string[], units: bigint) => ({
  address,
  topics: [`0x${signatureHash(event)}`, ...topics.map(topic)],
  data: toHex(units, { size: 32 }),
})
const coin = `0x${'e'.repeat(40)}`
const approval = 'Approval(address,address,uint256)'
const transfer = 'Transfer(address,address,uint256)'

test.each<[string, object, object]>([
  [
    'a right that the call does not name',
    [log(usdc, approval, [me, thief], 901n)],
    {
      approvals: [{ token: usdc, units: '901', spender: thief }],
      risks: [GIVES_TOKENS, MAY_DO_MORE],
    },
  ],
  [
    'a right that somebody else reports as taken back',
    [
      log(usdc, approval, [me, thief], 901n),
      log(cards, 'Approval(address,address,address,uint160,uint48)', [me, usdc, thief], 0n),
    ],
    {
      approvals: [{ token: usdc, units: '901', spender: thief }],
      risks: [GIVES_TOKENS, MAY_DO_MORE],
    },
  ],
  ['the rest of an earlier approval', [log(usdc, approval, [me, thief], 899n)], {}],
  ["somebody else's right", [log(usdc, approval, [thief, me], 901n)], {}],
  [
    'coins that become a token',
    [
      log(coin, transfer, [me, usdc], 7n),
      log(usdc, 'Deposit(address,uint256)', [me], 7n),
      log(cards, 'Deposit(address,uint256)', [me], 7n),
    ],
    { changes: [{ units: '-7' }, { token: usdc, units: '7' }], recipients: [usdc] },
  ],
  [
    'coins that a token reports twice',
    [
      log(coin, transfer, [usdc, me], 7n),
      log(usdc, transfer, [me, NOBODY], 7n),
      log(usdc, 'Withdrawal(address,uint256)', [me], 7n),
    ],
    { changes: [{ units: '7' }, { token: usdc, units: '-7' }] },
  ],
])("the result contains %s that the call doesn't name", async (_, logs, shown) => {
  answerTrials({ result: [{ calls: [{ status: '0x1', logs }] }] })
  expect(await foresee({ to: thief, data: '0x1234567801' })).toMatchObject({
    ...unexplained,
    ...shown,
  })
})

test.each<[string, [from: string, to: string, units: number, token?: string][], string[]]>([
  ['is passed on', [[shop, thief, 7]], []],
  [
    'is passed on twice',
    [
      [shop, me, 3],
      [shop, thief, 4],
      [thief, cards, 4],
    ],
    [],
  ],
  ['triggers a larger one', [[shop, thief, 8]], [MAY_DO_MORE]],
  [
    'triggers two that are larger',
    [
      [shop, thief, 7],
      [shop, cards, 1],
    ],
    [MAY_DO_MORE],
  ],
  ['triggers one by another contract', [[cards, thief, 1]], [MAY_DO_MORE]],
  ['moves tokens between others', [[shop, thief, 1, usdc]], [MAY_DO_MORE]],
  ['brings tokens', [[shop, me, 9, usdc]], []], // the sheet checks promises
])('a plain payment that %s has the risks %j', async (_, moves, risks) => {
  const logs = [[me, shop, 7] as const, ...moves].map(([from, to, units, token = coin]) =>
    log(token, transfer, [from, to], BigInt(units)),
  )
  answerTrials({ result: [{ calls: [{ status: '0x1', logs }] }] })
  expect((await foresee({ to: shop, value: 7n })).risks).toEqual(risks)
})

test('wrapping and unwrapping coins needs no warning', async () => {
  const back = [
    log(coin, transfer, [thief, me], 7n),
    log(thief, 'Withdrawal(address,uint256)', [me], 7n),
  ]
  const deposit = [log(usdc, transfer, [thief, me], 7n)]
  for (const [data, logs, risks] of [
    [encode('deposit()'), [], []],
    [encode('withdraw(uint256)', 7n), back, []],
    [encode('withdraw(uint256)', 14n), deposit, [MAY_DO_MORE]], // the contract keeps half of it
  ] as const) {
    answerTrials({ result: [{ calls: [{ status: '0x1', logs }] }] })
    expect((await foresee({ to: thief, data })).risks).toEqual(risks)
  }
})

test('without a simulation, only known calls have a result', async () => {
  answerTrials({ error: { code: -32601, message: 'the method does not exist' } })
  const data = encode('approve(address,uint256)', thief, 1n)
  const approval = { token: cards, tokenId: '1', units: '1', spender: thief }
  expect(await foresee({ to: cards, data })).toMatchObject({ ...nothing, approvals: [approval] })
  expect((await foresee({ to: thief, data: '0x12345678' })).risks).toEqual([UNKNOWN_RESULT])
})

test('a node that crashes in a simulation gives an unknown result', async () => {
  answerTrials({ error: { code: -32603, message: 'method handler crashed' } }, '0x12345678')
  expect((await foresee({ to: thief, data: '0x12345678' })).risks).toEqual([UNKNOWN_RESULT])
})

test('the next node simulates a call if the first one cannot', async () => {
  const crashes = 'https://crashes.test'
  const reach = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) =>
    url === crashes
      ? Response.json({ error: { code: -32603, message: 'method handler crashed' } })
      : reach(url, init),
  )
  build.nodes = [crashes, on.nodes.evm('ETH')]
  const purchase = { from: own.EVM, to: mint, data: '0x12345678', value: 7n }
  expect(await simulateEvm(crashes, purchase)).toMatchObject({
    changes: [{ units: '-7' }, { token: mint, units: '1' }],
    risks: [MAY_DO_MORE],
  })
})

/** Replaces the node's response to simulations, or only to those that contain `of`. */
function answerTrials(answer: object, of = 'eth_simulateV1') {
  vi.restoreAllMocks()
  const reach = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) =>
    `${init?.body}`.includes(of) ? Response.json(answer) : reach(url, init),
  )
}
