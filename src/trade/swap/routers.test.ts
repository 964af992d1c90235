/*
 * Checks which swap calls may be signed, by encoding calls with viem and passing them to isTrusted
 * together with the arrival that the user was promised. The allowlist comes from a mocked setting
 * that is refilled before each test, and the tested code reads it anew at every call. The three
 * signing tests start from a call that is accepted and go on to changed ones that have to be
 * refused. The last test needs no call data: it changes the setting and looks at which pairs of
 * chains remain.
 */
import { encodeFunctionData, type Hex, pad, parseAbi, toHex } from 'viem'
import { beforeEach, expect, test, vi } from 'vitest'
import { addressWord } from '../../chains/addressWord'
import { stablecoins } from '../../chains/stablecoins'
import { hasRouter, isTrusted } from './routers'

/**
 * Vitest moves vi.mock above the imports, so what its factory refers to has to be hoisted as well.
 */
const setting = vi.hoisted(() => ({ swapRouters: '' }))
vi.mock('../../platform/settings', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  // A getter, because the tests assign new text later. A plain property would keep the value from
  // when the module was loaded.
  get swapRouters() {
    return setting.swapRouters
  },
}))

const ROUTER = `0x${'b0'.repeat(20)}` as Hex
/** The record contains this address if the receiver's chain has another address format. */
const ELSEWHERE = `0x${'11'.repeat(20)}` as Hex
const OWN = `0x${'aa'.repeat(20)}` as Hex
const THIEF = `0x${'bad0'.repeat(10)}` as Hex
const OWN_SOL = '7EcDhSYGxXyscszYEp35KHN8vvw3svAuLKTuXwCFLtV'
const TRON_ROUTER = 'TR4u5PPRq493TYWD4xfhLKzQL2kWA1UaNX'

beforeEach(() => {
  // Positions count 32-byte words from 0, and a dot follows an offset: 0.7 goes to the record that
  // word 0 points at and reads its eighth member, the chain. The receiver is read from the second
  // argument, to:1, since a Solana key is too long for the record's address.
  const toSolana = `chain:0.7/sent:0.4/least:0.6/0:0.9/${ELSEWHERE}:0.5/to:1`
  // The first entry names no fields, so it serves swaps within one chain but no bridge. The word
  // bridge alone also takes the coin and the amount from the record. In the fourth entry, token:1
  // and least:2 replace these two.
  setting.swapRouters = `
    EVM=${ROUTER}
    EVM=${ROUTER}/8d6a7c89,a21efc4a/bridge
    EVM=${ROUTER}/8d6a7c89,a21efc4a/${toSolana}
    EVM=${ROUTER}/6283e3d6/bridge/token:1/least:2
    TRX=${TRON_ROUTER}/cef95229/to:6/least:5/token:0.last`
})

// All bridge methods begin with this record. The same contract also has methods for swaps on one chain.
const RECORD =
  '(bytes32 id, string bridge, string integrator, address referrer, address sent, address receiver, uint256 amount, uint256 chain, bool swapsFirst, bool callFollows)'
const abi = parseAbi([
  `function send(${RECORD} record, bytes32 receiver)`,
  `function swapAndSend(${RECORD} record, bytes32 receiver)`,
  `function sendAndBuy(${RECORD} record, address bought, uint256 least)`,
  'function exchange(uint256 id, address receiver)',
])
const usdc = (chain: string) =>
  stablecoins[chain]?.find(({ symbol }) => symbol === 'USDC')?.address as Hex
/**
 * USDC has 18 decimals on BSC and 6 on Base, so these 99 * 10^18 units are the same 99 coins as
 * the 99000000 units that toBase asks for.
 */
const record = {
  id: toHex(1, { size: 32 }),
  bridge: 'fast',
  integrator: 'wallet',
  referrer: `0x${'0'.repeat(40)}` as Hex,
  sent: usdc('BSC'),
  receiver: OWN,
  amount: 99n * 10n ** 18n,
  chain: 8453n,
  swapsFirst: true,
  callFollows: false,
}
const none = toHex(0, { size: 32 })
const sending = (changed: Partial<typeof record> = {}, receiver = none) =>
  encodeFunctionData({
    abi,
    functionName: 'swapAndSend',
    args: [{ ...record, ...changed }, receiver],
  })
/**
 * The casts widen the types, so that toSolana with its other address format still fits typeof
 * toBase.
 */
const toBase = {
  chain: 'BASE',
  to: OWN as string,
  least: { units: '99000000', token: usdc('BASE') as string | undefined },
}
const toSolana = {
  ...toBase,
  chain: 'SOL',
  to: OWN_SOL,
  least: { ...toBase.least, token: stablecoins.SOL?.[1]?.address },
}
const ownWord = toHex(addressWord(OWN_SOL), { size: 32 })
/**
 * The spender is the known router in every case, so a refusal comes from the call's data and not
 * from the payment's recipient.
 */
const isSigned = (data: string, arrival: typeof toBase) =>
  isTrusted('BSC', { to: ROUTER, data, spender: ROUTER }, arrival)

test('a bridge call is signed only if it delivers the bought coins to the user', async () => {
  expect(await isSigned(sending(), toBase)).toBe(true)
  const solana = { receiver: ELSEWHERE, chain: 1151111081099710n }
  expect(await isSigned(sending(solana, ownWord), toSolana)).toBe(true)

  const thief = pad(THIEF)
  // A swap on one chain whose ID is an offset to a false record.
  const otherMethod = `${encodeFunctionData({ abi, functionName: 'exchange', args: [64n, THIEF] })}${sending().slice(74)}`
  const thefts: Record<string, [string, typeof toBase]> = {
    'to somebody else': [sending({ receiver: THIEF }), toBase],
    "to somebody else, although it also contains the user's address": [
      sending({ receiver: THIEF }, pad(OWN)),
      toBase,
    ],
    'to somebody else on Solana': [sending(solana, thief), toSolana],
    // The coins go to a contract that acts on this call.
    'with another call on the destination chain': [sending({ callFollows: true }), toBase],
    'to another chain': [sending({ chain: 10n }), toBase],
    'to an EVM chain in place of Solana': [sending({ ...solana, chain: 1n }, ownWord), toSolana],
    'almost nothing': [sending({ amount: 1n }), toBase],
    'the same number of units of a token with more decimals': [
      sending({ amount: 99_000_000n }),
      toBase,
    ],
    'another token': [sending({ sent: THIEF }), toBase],
    'by another method': [otherMethod, toBase],
    // The user bought ETH. The same amount of BNB is worth a fifth.
    'the cheaper coin of the paying chain': [
      sending({ sent: record.referrer, amount: 3n * 10n ** 17n }),
      { ...toBase, least: { units: String(3n * 10n ** 17n), token: undefined } },
    ],
  }
  for (const [name, [data, arrival]] of Object.entries(thefts)) {
    expect(await isSigned(data, arrival), name).toBe(false)
  }
})

test('a bridge call that names the bought coin can deliver any coin to the user', async () => {
  const toBsc = { chain: 'BSC', to: OWN, least: { units: '7', token: undefined } }
  // The record sends USDC from Base, but the chain's own coin arrives, written as the zero
  // address. The record's amount isn't compared here, because this method's entry has its own
  // token and least.
  const usual = { ...record, sent: usdc('BASE'), chain: 56n, bought: record.referrer, least: 7n }
  // The bought coin and its least amount are arguments beside the record, so they are split off
  // before encoding.
  const isAccepted = ({ bought, least, ...changed }: typeof usual) => {
    const args = [changed, bought, least] as const
    const data = encodeFunctionData({ abi, functionName: 'sendAndBuy', args })
    return isTrusted('BASE', { to: ROUTER, data, spender: ROUTER }, toBsc)
  }
  expect(await isAccepted(usual)).toBe(true)
  const thefts = [
    { callFollows: true },
    { receiver: THIEF },
    { chain: 1n },
    { bought: THIEF },
    { least: 6n },
  ]
  for (const theft of thefts) expect(await isAccepted({ ...usual, ...theft })).toBe(false)
})

test('on chains without simulations, a call has to contain the received amount', async () => {
  // The last tuple has a fixed size and therefore stands inline after four offsets: amount is word
  // 4, least word 5, to word 6. The setting's to:6 and least:5 rely on this.
  const order = parseAbi([
    'function swapExactInput(address[] path, string[] versions, uint256[] lengths, uint24[] fees, (uint256 amount, uint256 least, address to, uint256 deadline) order)',
  ])
  // The position 0.last finds the bought coin: the path begins with its length 2, so word 2 of the
  // list is its second address. The first address isn't checked.
  const exchange = (to: Hex, least: bigint, bought = usdc('ETH')) => {
    const args = [
      [THIEF, bought],
      ['v2'],
      [2n],
      [0],
      { amount: 5n, least, to, deadline: 9n },
    ] as const
    return encodeFunctionData({ abi: order, functionName: 'swapExactInput', args })
  }
  // Without the last argument, isTrusted takes TRX as a chain without simulations, so the router's
  // fields must include to, token and least.
  const isSaid = (data: string) =>
    isTrusted(
      'TRX',
      { to: TRON_ROUTER, data, spender: TRON_ROUTER },
      { chain: 'TRX', to: OWN, least: { units: '7', token: usdc('ETH') } },
    )
  expect(await isSaid(exchange(OWN, 7n))).toBe(true)
  for (const data of [exchange(THIEF, 7n), exchange(OWN, 6n), exchange(OWN, 7n, OWN)]) {
    expect(await isSaid(data)).toBe(false)
  }
})

test('bridges are offered only for chains with a known router', () => {
  const roads = () =>
    ['ETH BASE', 'BASE SOL', 'SOL BASE', 'ETH ETH', 'SOL SOL'].filter((road) => {
      const [from = '', to = ''] = road.split(' ')
      return hasRouter(from, to)
    })
  expect(roads()).toEqual(['ETH BASE', 'BASE SOL', 'ETH ETH', 'SOL SOL'])
  // A bridge from Solana needs just a receiver field, so to:9.20 is enough. The EVM router now has
  // no fields, which ends its bridges but not its swaps on one chain.
  setting.swapRouters = `EVM=${ROUTER} SOL=${OWN_SOL}/01/to:9.20`
  expect(roads()).toEqual(['SOL BASE', 'ETH ETH', 'SOL SOL'])
  // Its calls don't contain the destination chain.
  setting.swapRouters = `EVM=${ROUTER}/8d6a7c89/to:0.5`
  expect(roads()).toEqual(['ETH ETH', 'SOL SOL'])
  setting.swapRouters = ''
  // This pair is answered before the setting is looked at.
  expect(roads()).toEqual(['SOL SOL'])
})
