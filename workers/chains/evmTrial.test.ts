/*
 * Checks what foreseeEvm tells about a call before it is sent, first with contracts deployed on a
 * test chain, then with made-up logs in place of the node's simulation results. The setup sends
 * the wallet's transactions one by one, and their nonces fix the contract addresses used
 * throughout, so its order matters. Later tests also build on the allowance of 900 units that it
 * leaves. Where simulations are replaced, other requests still reach the chain.
 */
import { encodeFunctionData, getContractAddress, type Hex, maxUint256, parseAbi, toHex } from 'viem'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { evmChains } from '../../service/chains/catalogue'
import { postcardsCode } from '../../service/wallet/collectibles/contracts'
import { startRun } from '../host'
import { friend, own, testWallet, wallet } from '../signing/testWallet'
import { namedIn } from './evmRights'
import { foreseeEvm } from './evmTrial'
import { ACTS_FOR_YOU, failedTrial, GIVES_TOKENS, TAKES_KEPT, UNFORESEEN } from './foreseen'
import { NOBODY, signatureHash } from './readCall'
import { termsOf } from './terms'

const me = own.EVM.toLowerCase()
const thief = friend.EVM.toLowerCase() as Hex
const usdc = evmChains.ETH?.tokens[1]?.address.toLowerCase() as Hex
/**
 * A new contract's address follows from sender and nonce alone, so this holds only while the
 * deployment is the wallet's first transaction.
 */
const cards = getContractAddress({ from: own.EVM as Hex, nonce: 0n }).toLowerCase() as Hex
/**
 * The mint in between takes nonce 1.
 */
const silent = getContractAddress({ from: own.EVM as Hex, nonce: 2n }).toLowerCase() as Hex
/** Gives whom a call names the right to 7, which its "allowance" tells, and reports nothing. */
const silentCode =
  '0x60208060095f395ff35f3560e01c63dd62ed3e14601557600760043555005b602435545f5260205ff3'

/** Has 7 wei, and gives them to its caller where nobody pays for the gas. */
const feignedCode = '0x60108060095f395ff33a600e575f5f5f5f6007335af1005b00'
/**
 * Nonce 3 goes to the approval in the setup. This contract is deployed within its own test, so no
 * earlier test may send anything from the wallet.
 */
const feigned = getContractAddress({ from: own.EVM as Hex, nonce: 4n })

/**
 * With a single function in the ABI, viem needs no function name.
 */
const encode = (signature: string, ...args: unknown[]): Hex =>
  encodeFunctionData({ abi: parseAbi([`function ${signature}`] as string[]), args })

let on: Awaited<ReturnType<typeof testWallet>>
// Funding comes first because the calls pay gas. Adding, dropping or moving one of the four calls
// shifts the nonces that the addresses above are computed from.
beforeAll(async () => {
  on = await testWallet()
  await on.chains.fund({ chain: 'ETH', address: own.EVM, amount: '1' })
  await on.chains.fund({ chain: 'ETH', address: own.EVM, token: 'USDC', amount: '5' })
  await call({ data: postcardsCode })
  await call({ to: cards, data: encode('mint(address)', own.EVM) })
  await call({ data: silentCode })
  // The baseline for the made-up approvals below: 901 exceeds it and is a new right, 899 is only
  // what is left of it.
  await call({ to: usdc, data: encode('approve(address,uint256)', thief, 900n) })
})
afterAll(() => on.chains.end())
// Without this, a replaced fetch would go on answering in the next test.
afterEach(() => void vi.restoreAllMocks())

/**
 * Sends a call with the terms taken from its own forecast. It waits for confirmation, so the next
 * call builds on the new state and takes the next nonce.
 */
async function call(what: { to?: string; data: Hex }) {
  const terms = termsOf(await foresee(what))
  const args = { ...wallet, chain: 'ETH', fee: 1, terms, ...what }
  const { txHash } = await on.commands.evmCall(args, startRun('evmCall'))
  expect((await on.chains.settled('ETH', txHash)).status).toBe('confirmed')
}

const foresee = (what: { to?: string; data?: Hex; value?: bigint }) =>
  foreseeEvm(on.nodes.evm('ETH'), { from: own.EVM, ...what })
/**
 * Spread beneath each expected result. toMatchObject compares the length of lists, so a list that
 * a row leaves out must be empty, while objects within a list are compared only by the fields
 * given.
 */
const nothing = { changes: [], rights: [], recipients: [], risks: [] }

// These rows use the node's own simulation. Units are the smallest ones: the last row sends 10^9,
// while the wallet has 5 USDC, or 5,000,000 units. That trial fails, so the change shown is what
// the call says, together with the risk of a failed trial.
test.each<[string, Parameters<typeof foresee>[0], object]>([
  ['coins', { to: thief, value: 7n }, { changes: [{ units: '-7' }], recipients: [thief] }],
  ['coins for a new contract', { data: '0x00', value: 7n }, { changes: [{ units: '-7' }] }],
  [
    'tokens',
    { to: usdc, data: encode('transfer(address,uint256)', thief, 5n) },
    { changes: [{ token: usdc, units: '-5' }], recipients: [thief] },
  ],
  [
    'a piece of a collection',
    { to: cards, data: encode('transferFrom(address,address,uint256)', own.EVM, thief, 1n) },
    { changes: [{ token: cards, piece: '1', units: '-1' }], recipients: [thief] },
  ],
  [
    'the right to a piece',
    { to: cards, data: encode('approve(address,uint256)', thief, 1n) },
    { rights: [{ token: cards, piece: '1', units: '1', spender: thief }] },
  ],
  [
    'the right to a whole collection',
    { to: cards, data: encode('setApprovalForAll(address,bool)', thief, true) },
    { rights: [{ token: cards, piece: 'all', units: '1', spender: thief }] },
  ],
  [
    'the right to all tokens',
    { to: usdc, data: encode('approve(address,uint256)', thief, maxUint256) },
    { rights: [{ token: usdc, units: String(maxUint256), spender: thief }] },
  ],
  [
    'a right that is given without a report',
    { to: silent, data: encode('grant(address)', thief) },
    { rights: [{ token: silent, units: '7', spender: thief }], risks: [GIVES_TOKENS] },
  ],
  [
    'more than there is',
    { to: usdc, data: encode('transfer(address,uint256)', thief, 10n ** 9n) },
    {
      changes: [{ token: usdc, units: '-1000000000' }],
      recipients: [thief],
      risks: failedTrial.risks,
    },
  ],
])('a trial shows %s', async (_, what, shown) => {
  expect(await foresee(what)).toMatchObject({ ...nothing, ...shown })
})

// The deployment carries the 7 wei itself, so it bypasses the helper above, which has no value to
// pass on, and states its terms by hand.
test('what a contract pays out only where it is tried out does not show', async () => {
  const terms = { pays: [{ units: '7' }] }
  const args = { ...wallet, chain: 'ETH', fee: 1, terms, data: feignedCode, value: '7' }
  const { txHash } = await on.commands.evmCall(args, startRun('evmCall'))
  expect((await on.chains.settled('ETH', txHash)).status).toBe('confirmed')
  // tryOut prefers the logs of simulateInBlock to those of simulate, so a payout seen only in the
  // latter must not appear as a gain.
  expect(await foresee({ to: feigned, data: '0x12345678' })).toMatchObject(nothing)
})

// The approval is only simulated ahead of the transfer. It sets the allowance to 5, and a direct
// transfer by the owner uses none of it, so all 5 remain for the spender.
test('what others are allowed before a call that does not need it is a right that stays', async () => {
  const approve = { to: usdc, data: encode('approve(address,uint256)', thief, 5n) }
  const call = { from: own.EVM, to: usdc, data: encode('transfer(address,uint256)', thief, 5n) }
  const { rights } = await foreseeEvm(on.nodes.evm('ETH'), call, [approve])
  expect(rights).toEqual([{ token: usdc, units: '5', spender: thief }])
})

/**
 * An indexed address fills a 32-byte word: its 40 hex digits are padded on the left to 64.
 */
const topic = (address: string) => `0x${address.slice(2).padStart(64, '0')}`
/**
 * Builds a log as a node reports it: the event's hash and the indexed addresses are topics, the
 * amount is the data.
 */
const log = (address: string, event: string, topics: string[], units: bigint) => ({
  address,
  topics: [`0x${signatureHash(event)}`, ...topics.map(topic)],
  data: toHex(units, { size: 32 }),
})
/**
 * Simulated moves of the native coin are reported under this address. The expected changes
 * therefore have no token.
 */
const coin = `0x${'e'.repeat(40)}`
const approval = 'Approval(address,address,uint256)'
const transfer = 'Transfer(address,address,uint256)'

// The known addresses change roles here: thief also serves as a token, cards and silent as pools.
// Proportion and reporter decide. If 7 go to somebody else and 1 to the wallet, that is a risk,
// but 1 beside a gain of 7 passes as a fee. A Deposit counts only from the contract that got the
// coins, so the one from cards adds nothing, and a Withdrawal that repeats a Transfer to NOBODY is
// counted once.
test.each<[string, object, object]>([
  [
    'a right that the call does not name',
    [log(usdc, approval, [me, thief], 901n)],
    { rights: [{ token: usdc, units: '901', spender: thief }], risks: [GIVES_TOKENS] },
  ],
  [
    'a right that somebody else reports as taken back',
    [
      log(usdc, approval, [me, thief], 901n),
      log(cards, 'Approval(address,address,address,uint160,uint48)', [me, usdc, thief], 0n),
    ],
    { rights: [{ token: usdc, units: '901', spender: thief }], risks: [GIVES_TOKENS] },
  ],
  ['what is left of an earlier right', [log(usdc, approval, [me, thief], 899n)], {}],
  [
    "somebody's gain from what may be the wallet's",
    [
      log(coin, transfer, [me, cards], 1n),
      log(usdc, transfer, [cards, thief], 7n),
      log(usdc, transfer, [cards, me], 1n),
    ],
    {
      changes: [{ units: '-1' }, { token: usdc, units: '1' }],
      recipients: [cards, thief],
      risks: [TAKES_KEPT],
    },
  ],
  [
    'the same behind a false token that the wallet gets',
    [log(usdc, transfer, [cards, thief], 7n), log(thief, transfer, [thief, me], 1n)],
    { changes: [{ token: thief, units: '1' }], recipients: [thief], risks: [TAKES_KEPT] },
  ],
  [
    'a swap that leads through pools',
    [
      log(usdc, transfer, [me, cards], 7n),
      log(thief, transfer, [cards, silent], 5n),
      log(coin, transfer, [silent, me], 3n),
    ],
    {
      changes: [{ token: usdc, units: '-7' }, { units: '3' }],
      recipients: [cards],
      passes: [{ token: thief, units: '5' }],
    },
  ],
  [
    'coins that are wrapped on their way',
    [
      log(coin, transfer, [me, thief], 7n),
      log(coin, transfer, [thief, usdc], 7n),
      log(usdc, transfer, [NOBODY, thief], 7n),
      log(usdc, transfer, [thief, cards], 7n),
    ],
    { changes: [{ units: '-7' }], recipients: [thief] },
  ],
  [
    'coins of a token that is given back, for somebody else',
    [log(usdc, transfer, [me, NOBODY], 7n), log(coin, transfer, [usdc, thief], 7n)],
    { changes: [{ token: usdc, units: '-7' }], recipients: [thief] },
  ],
  [
    "a fee on the wallet's gain",
    [log(usdc, transfer, [cards, thief], 1n), log(usdc, transfer, [cards, me], 7n)],
    { changes: [{ token: usdc, units: '7' }] },
  ],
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
])('of a contract that does more than its call says it shows %s', async (_, logs, shown) => {
  // The call below has a method but no arguments, so it names nobody, and what is shown has to
  // come from these logs.
  answerTrials({ result: [{ calls: [{ status: '0x1', logs }] }] })
  expect(await foresee({ to: thief, data: '0x12345678' })).toMatchObject({ ...nothing, ...shown })
})

test('somebody whom a call names, and of whom nothing is seen, may be given a right', async () => {
  const named = (address: string) => ({
    to: cards,
    data: `0x12345678${topic(address).slice(2)}` as Hex,
  })
  answerTrials({ result: [{ calls: [{ status: '0x1', logs: [] }] }] })
  expect((await foresee(named(thief))).risks).toEqual([ACTS_FOR_YOU])
  // None of these is a stranger: the wallet, the called contract itself, and 10^26, which is small
  // enough to be an amount.
  for (const harmless of [me, cards, toHex(10n ** 26n)]) {
    expect(await foresee(named(harmless))).toMatchObject(nothing)
  }
  // A contract may let him take what it keeps for the wallet.
  const logs = [log(usdc, approval, [cards, thief], 901n)]
  // The owner in this report is the contract, not the wallet, so the warning has to stay.
  answerTrials({ result: [{ calls: [{ status: '0x1', logs }] }] })
  expect((await foresee(named(thief))).risks).toEqual([ACTS_FOR_YOU])
})

test('a call that leaves no gas for the question what it allows may allow anything', async () => {
  // Taken before the spy is set, or the replacement would call itself without end.
  const reach = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const answer = await (await reach(url, init)).json()
    // Answers to other requests have no such list and pass through unchanged.
    const last = answer.result?.[0]?.calls?.at(-1)
    // Empty return data are "0x", two characters long, so anything longer is the answer to a
    // question.
    if (last?.returnData.length > 2) last.status = '0x0' // a question, not the call itself
    return Response.json(answer)
  })
  const { risks } = await foresee({ to: silent, data: encode('grant(address)', thief) })
  expect(risks).toContain(UNFORESEEN)
})

test('somebody is found however deep in a call he is named', async () => {
  let data = encode('grant(address)', thief)
  // Each wrapping puts another 4-byte method in front, so after three the address lies 12 bytes
  // off the word boundaries of the outermost call. A search by whole words there would miss it.
  for (let depth = 0; depth < 3; depth += 1) data = encode('multicall(bytes[])', [data])
  // The exact match also rules out the wallet, the contract, and the offsets and lengths of the
  // encoding.
  expect(namedIn({ from: own.EVM, to: cards, data })).toEqual([thief])
})

// The named address gets 7 and passes on the same 7, so it keeps nothing. The amount appears as
// handed besides being the wallet's gain.
test('it is seen what somebody whom a call names only hands on', async () => {
  const logs = [log(usdc, transfer, [cards, thief], 7n), log(usdc, transfer, [thief, me], 7n)]
  answerTrials({ result: [{ calls: [{ status: '0x1', logs }] }] })
  const data = `0x12345678${topic(thief).slice(2)}` as Hex
  expect(await foresee({ to: cards, data })).toMatchObject({
    changes: [{ token: usdc, units: '7' }],
    handed: [{ token: usdc, units: '7' }],
  })
})

test('without trials the call is read, and of others nobody can tell', async () => {
  // The error also meets the empty trial with which tryOut tells a failing call from a node that
  // cannot simulate.
  answerTrials({ error: { code: -32601, message: 'the method does not exist' } })
  const data = encode('approve(address,uint256)', thief, 1n)
  const right = { token: cards, piece: '1', units: '1', spender: thief }
  // Whether the contract keeps pieces is still asked of the chain, so the 1 is read as the number
  // of a piece and not as an amount.
  expect(await foresee({ to: cards, data })).toMatchObject({ ...nothing, rights: [right] })
  expect((await foresee({ to: thief, data: '0x12345678' })).risks).toEqual([UNFORESEEN])
})

/** The node's answer to trials is replaced. */
function answerTrials(answer: object) {
  // A test may call this twice. Restoring first makes `reach` the real fetch and not the previous
  // replacement.
  vi.restoreAllMocks()
  const reach = globalThis.fetch
  // Each request gets a new Response, because a body can be read only once.
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) =>
    `${init?.body}`.includes('eth_simulateV1') ? Response.json(answer) : reach(url, init),
  )
}
