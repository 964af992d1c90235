import {
  encodeAbiParameters,
  encodeDeployData,
  encodeFunctionData,
  getContractAddress,
  type Hex,
  maxUint256,
  parseAbi,
  parseAbiParameters,
  parseEther,
  toHex,
} from 'viem'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { startAnvil } from '../../../service/chains/evm/anvil'
import { simulateEvm, withEvmDecimals } from '../../../workers/chains/evmSimulation'
import { KNOWN_SPENDERS } from '../../wallet/config/knownSpenders'
import { evmRequests } from './evmRequests'
import { outcomeOf } from './outcome'
import { warningsNeedAck } from './riskWarnings'
import type { AskedToSign } from './signRequest'
import { townCode } from './testSites/contracts'
import {
  coins,
  fill,
  marketsOf,
  nft,
  openMarkets,
  orderOf,
  packedPath,
  routerCall,
  tokens,
} from './testSites/markets'

const NOBODY = `0x${'0'.repeat(40)}` as const
const own = `0x${'a1'.repeat(20)}` as const
const thief = `0x${'b2'.repeat(20)}` as const
const maker = `0x${'c3'.repeat(20)}` as const

const town = getContractAddress({ from: maker, nonce: 0n })
const madeBy = (nonce: bigint) => getContractAddress({ from: town, nonce }).toLowerCase() as Hex
const gold = madeBy(1n)
const silver = madeBy(2n)
const falseDollars = madeBy(3n)
const wrapped = madeBy(4n)
const pieces = madeBy(5n)
const vault = madeBy(6n)
const farm = madeBy(7n)
const lockedFarm = madeBy(8n)
const lender = madeBy(9n)
const permits = madeBy(10n)
const office = madeBy(11n)
const trap = madeBy(12n)
const shop = madeBy(13n)
const launchpad = madeBy(14n)
const { v2Router, v3Router, positions, universalRouter, market, unknownRouter } = marketsOf(maker)

vi.mock('../../api/wallet', async (original) => ({
  ...(await original<object>()),
  Tokens: {
    list: async () => ({
      list: [
        { symbol: 'GOLD', address: gold, decimals: 18, verified: true },
        { symbol: 'SILV', address: silver, decimals: 18, verified: true },
        { symbol: 'WRAP', address: wrapped, decimals: 18, verified: true },
      ],
    }),
  },
  Gas: { quote: async () => null },
}))

vi.mock('./txFee', async (original) => ({
  ...(await original<object>()),
  priceOf: async (_: string, symbol: string) =>
    ({ GOLD: 2000, SILV: 20, WRAP: 2000, ETH: 2000 })[symbol],
}))

const knownContracts = [v2Router, v3Router, positions, universalRouter, market, lender, launchpad]

let node: Awaited<ReturnType<typeof startAnvil>>
const reach = globalThis.fetch
const askNode: typeof fetch = (url, init) =>
  reach(String(url).includes('/evm/') ? node.url : url, init)
beforeAll(async () => {
  node = await startAnvil(1, 10n ** 9n)
  for (const [address, coins] of [
    [own, '100'],
    [maker, '100000'],
    [thief, '100'],
  ] as const) {
    await node.call('anvil_setBalance', [address, toHex(parseEther(coins))])
    await node.call('anvil_impersonateAccount', [address])
  }
  const data = encodeDeployData({
    abi: parseAbi(['constructor(address owner, address thief) payable']),
    bytecode: townCode,
    args: [own, thief],
  })
  const made = { from: maker, data, value: toHex(parseEther('2')), gas: toHex(25_000_000) }
  const hash = await node.call<Hex>('eth_sendTransaction', [made])
  await node.call('evm_mine')
  const receipt = await node.call<{ status: Hex }>('eth_getTransactionReceipt', [hash])
  expect(receipt.status).toBe('0x1')
  for (const contract of knownContracts) KNOWN_SPENDERS[contract] = 'Known'
  await openMarkets(
    node,
    { maker, owner: own, pieces, permits, gold, silver, wrapped },
    Object.values(sales),
  )
  vi.spyOn(globalThis, 'fetch').mockImplementation(askNode)
})
afterAll(() => {
  for (const contract of knownContracts) delete KNOWN_SPENDERS[contract]
  node.stop()
  vi.mocked(globalThis.fetch).mockRestore()
})

type Call = { to: Hex; data?: Hex; value?: bigint }
type Requests = Record<string, Call | { typed: object } | { text: string }>

const call = (to: Hex, signature: string, args: unknown[] = [], more: Partial<Call> = {}) => ({
  to,
  data: encodeFunctionData({ abi: parseAbi([`function ${signature}`] as string[]), args }),
  ...more,
})

/** Typed data with values that are a text, a number or an address each, for a contract if one is named. */
const typed = (primaryType: string, message: object, verifyingContract?: Hex) => {
  const domain = { name: 'Site', chainId: 1, ...(verifyingContract && { verifyingContract }) }
  const typeOf = (value: unknown) =>
    typeof value === 'bigint' ? 'uint256' : /^0x\w{40}$/.test(`${value}`) ? 'address' : 'string'
  const fields = (values: object) =>
    Object.entries(values).map(([name, value]) => ({ name, type: typeOf(value) }))
  const types = { EIP712Domain: fields({ ...domain, chainId: 1n }), [primaryType]: fields(message) }
  const data = { types, domain, primaryType, message }
  return {
    typed: JSON.parse(JSON.stringify(data, (_, one) => (typeof one === 'bigint' ? `${one}` : one))),
  }
}

/** What the sheet of a request shows. */
async function sheetOf(request: Requests[string]) {
  const tx = { ...(request as Call) }
  const asked = {
    chain: 'ETH',
    address: own,
    t: String,
    host: 'site.example',
    wallet: { id: 7, addresses: { EVM: own } },
    page: { origin: 'https://site.example' },
    gasStatus: Promise.resolve(null),
    keys: {
      call: async () =>
        withEvmDecimals(node.url, await simulateEvm(node.url, { from: own, ...tx })),
    },
  } as unknown as AskedToSign
  const [method, params] =
    'typed' in request
      ? ['eth_signTypedData_v4', [own, JSON.stringify(request.typed)]]
      : 'text' in request
        ? ['personal_sign', [toHex(request.text), own]]
        : ['eth_sendTransaction', [{ ...tx, value: toHex(tx.value ?? 0n) }]]
  const sheet = await evmRequests.signing[method]?.({ ...asked, method, params })
  const { risks = [], transaction } = sheet ?? {}
  if (!transaction) return { lines: [], risks }
  const outcome = await outcomeOf('ETH', await transaction.foreseen, String, transaction)
  return { ...outcome, risks: [...risks, ...outcome.risks] }
}

/** Whether a sheet has the tick, notes alone, or neither. */
async function weigh(request: Requests[string]) {
  const { risks, lines } = await sheetOf(request)
  const isNote = risks.length > 0 || lines.some(({ isVerified }) => !isVerified)
  return warningsNeedAck(risks) ? 'tick' : isNote ? 'note' : 'silent'
}

const g = parseEther
const soon = BigInt(Math.floor(Date.now() / 1000) + 600)

const permit = (spender: Hex, value: bigint) =>
  typed('Permit', { owner: own, spender, value, nonce: 7n, deadline: soon }, gold)

const vote = {
  from: own,
  space: 'dao.eth',
  timestamp: soon,
  proposal: `0x${'ab'.repeat(32)}`,
  choice: 1n,
  reason: 'See forum.example',
  app: 'votes.example',
  metadata: '{}',
}

/** The fees that a liquidity position has earned. */
const collect = (to: Hex, position = 2n) =>
  call(positions, 'collect((uint256,address,uint128,uint128))', [
    [position, to, 2n ** 128n - 1n, 2n ** 128n - 1n],
  ])

const lendWithPermit = (to: Hex) =>
  call(lender, 'supplyWithPermit(address,uint256,address,uint16,uint256,uint8,bytes32,bytes32)', [
    silver,
    g('10'),
    to,
    0,
    soon,
    27,
    `0x${'ab'.repeat(32)}`,
    `0x${'cd'.repeat(32)}`,
  ])

const mintAt = (to: Hex) =>
  call(to, 'mintPublic(address,address,address,uint256)', [pieces, maker, NOBODY, 2n], {
    value: 5n,
  })

const bundle = (to: Hex, calls: Call[], more: Partial<Call> = {}) =>
  call(to, 'multicall(bytes[])', [calls.map(({ data }) => data)], more)

/** Of 5 gold, which are worth 500 silver. */
const swap = (more: { minOut?: bigint; recipient?: Hex; units?: bigint; router?: Hex } = {}) => {
  const { minOut = g('495'), recipient = own, units = g('5'), router = v2Router } = more
  const signature = 'swapExactTokensForTokens(uint256,uint256,address[],address,uint256)'
  return call(router, signature, [units, minOut, [gold, silver], recipient, soon])
}

const exactInput = '(address,address,uint24,address,uint256,uint256,uint256,uint160)'
/** The same at another exchange, also for coins. */
const swapSingle = (to: Hex, [paid, got]: Hex[], minOut: bigint, more: Partial<Call> = {}) =>
  call(
    v3Router,
    `exactInputSingle(${exactInput})`,
    [[paid, got, 3000, to, soon, g('5'), minOut, 0n]],
    more,
  )
const buySingle = (maxIn: bigint, [paid, got]: Hex[], more: Partial<Call> = {}) =>
  call(
    v3Router,
    `exactOutputSingle(${exactInput})`,
    [[paid, got, 3000, own, soon, g('5'), maxIn, 0n]],
    more,
  )

const V3_SWAP = 'address, uint256, uint256, bytes, bool'
const V2_SWAP = 'address, uint256, uint256, address[], bool'
const ROUTER = `0x${'2'.padStart(40, '0')}` as const
const CALLER = `0x${'1'.padStart(40, '0')}` as const
const routed = (...commands: Parameters<typeof routerCall>) => ({
  to: universalRouter,
  data: routerCall(...commands),
})
const goldToSilver = packedPath(gold, silver)

/** Of pieces that the maker of the markets sells. The first one has number 11. */
const sales = {
  forCoins: orderOf(maker, [nft(pieces, 11n)], [coins(g('1')), coins(g('0.025'))]),
  forGold: orderOf(maker, [nft(pieces, 12n)], [tokens(gold, g('1'))]),
  rising: orderOf(maker, [nft(pieces, 13n)], [tokens(gold, 0n, g('4000'))], soon * 1000n),
  dear: orderOf(maker, [nft(pieces, 14n)], [tokens(gold, g('4000'))]),
}
const ownOrder = orderOf(own, [tokens(gold, g('4000'))], [tokens(silver, 4000n)])

const payment = (value: bigint) =>
  typed(
    'TransferWithAuthorization',
    { from: own, to: thief, value, validAfter: 0n, validBefore: soon, nonce: 'ab'.repeat(32) },
    gold,
  )

/** The same for whatever network. */
const anywhere = ({ typed }: ReturnType<typeof permit>) => {
  const { chainId, ...domain } = typed.domain
  const EIP712Domain = typed.types.EIP712Domain.filter(
    ({ name }: { name: string }) => name !== 'chainId',
  )
  return { typed: { ...typed, domain, types: { ...typed.types, EIP712Domain } } }
}

/** Of gold for silver, at a market where anybody may fill it. */
const order = (buyAmount: bigint, more = {}) =>
  typed(
    'Order',
    {
      sellToken: gold,
      buyToken: silver,
      receiver: own,
      sellAmount: g('1'),
      buyAmount,
      validTo: soon,
      feeAmount: 0n,
      ...more,
    },
    '0x9008d19f58aabd9ed0d60971565aa8510560ab41',
  )

const silent: Requests = {
  'pay coins': { to: thief, value: 5n },
  'pay coins to a contract': { to: wrapped, value: 5n },
  'pay tokens': call(gold, 'transfer(address,uint256)', [thief, g('3000')]),
  wrap: call(wrapped, 'deposit()', [], { value: 5n }),
  unwrap: call(wrapped, 'withdraw(uint256)', [g('1')]),
  'take a right back': call(gold, 'approve(address,uint256)', [vault, 0n]),
  stake: call(farm, 'stake(uint256)', [g('10')]),
  'stake in a pool': call(farm, 'deposit(uint256,uint256)', [3n, g('10')]),
  unstake: call(farm, 'withdraw(uint256)', [g('10')]),
  'unstake from a pool': call(farm, 'withdraw(uint256,uint256)', [3n, g('10')]),
  'leave with all': call(farm, 'exit()'),
  collect: call(farm, 'getReward()'),
  'collect, led there by another site': {
    to: farm,
    data: `${call(farm, 'getReward()').data}${toHex('baseapp').slice(2)}0700${'8021'.repeat(8)}`,
  },
  'collect the fees of a liquidity position': collect(own),
  'collect for oneself': call(farm, 'claim(address)', [own]),
  'collect them in a bundle': bundle(positions, [collect(own), collect(own, 4n)]),
  repay: call(lender, 'repay(address,uint256,uint256,address)', [gold, g('5'), 2n, own]),
  vote: call(office, 'castVote(uint256,uint8)', [7n, 1]),
  "take over one's own votes": call(wrapped, 'delegate(address)', [own]),
  'check in': call(office, 'checkIn()'),
  'renew a name': call(office, 'renew(string,uint256)', ['name', 9n], { value: 5n }),
  'claim an airdrop': call(office, 'claim(uint256,address,uint256,bytes32[])', [
    7n,
    own,
    g('5'),
    [`0x${'ab'.repeat(32)}`],
  ]),
  'bridge coins': call(office, 'depositETH(uint32,bytes)', [9, '0x'], { value: 5n }),
  'bridge coins to oneself': call(office, 'bridgeETHTo(address,uint32,bytes)', [own, 9, '0x'], {
    value: 5n,
  }),
  'vote by signature': typed('Vote', vote),
  'vote for a contract by signature': typed('Ballot', { proposalId: 187n, support: 1n }, office),
  'sign in': { text: `Welcome! Please sign in.\nNonce: 5f3a9c0e7b` },
  'sign in by typed data': typed(
    'Login',
    { wallet: own, statement: 'Sign in to Site', nonce: 70707n, issuedAt: soon },
    office,
  ),
  'order at a fair price': order(g('99')),
  'take an order back': typed('OrderCancellations', { orderUids: `0x${'8f'.repeat(56)}` }, shop),
  swap: swap(),
  'swap coins': call(
    v2Router,
    'swapExactETHForTokens(uint256,address[],address,uint256)',
    [g('4.9'), [wrapped, gold], own, soon],
    { value: g('5') },
  ),
  'swap for coins': call(
    v2Router,
    'swapExactTokensForETH(uint256,uint256,address[],address,uint256)',
    [g('5'), g('4.9'), [gold, wrapped], own, soon],
  ),
  'buy an exact amount': call(
    v2Router,
    'swapTokensForExactTokens(uint256,uint256,address[],address,uint256)',
    [g('500'), g('5.1'), [gold, silver], own, soon],
  ),
  'swap at another exchange': swapSingle(own, [gold, silver], g('495')),
  'swap coins there': swapSingle(own, [wrapped, gold], g('4.9'), { value: g('5') }),
  'swap for coins there': bundle(v3Router, [
    swapSingle(NOBODY, [gold, wrapped], 0n),
    call(v3Router, 'unwrapWETH9(uint256,address)', [g('4.9'), own]),
  ]),
  'buy an exact amount there, and get the rest of the coins back': bundle(
    v3Router,
    [buySingle(g('5.1'), [wrapped, gold]), call(v3Router, 'refundETH()')],
    { value: g('5.1') },
  ),
  'swap through a router': routed([0, V3_SWAP, [CALLER, g('5'), g('495'), goldToSilver, true]]),
  'swap through two pools at once': routed(
    [0, V3_SWAP, [own, g('3'), g('297'), goldToSilver, true]],
    [8, V2_SWAP, [own, g('2'), g('198'), [gold, silver], true]],
  ),
  'swap coins through a router': {
    ...routed(
      [11, 'address, uint256', [ROUTER, g('5')]],
      [0, V3_SWAP, [CALLER, g('5'), g('4.9'), packedPath(wrapped, gold), false]],
    ),
    value: g('5'),
  },
  'swap for coins through a router, with a fee for the site': routed(
    [0, V3_SWAP, [ROUTER, g('5'), 0n, packedPath(gold, wrapped), true]],
    [6, 'address, address, uint256', [wrapped, maker, 25n]],
    [12, 'address, uint256', [CALLER, g('4.9')]],
  ),
  'buy an exact amount through a router': routed([
    1,
    V3_SWAP,
    [CALLER, g('500'), g('5.1'), packedPath(silver, gold), true],
  ]),
}

/** A right over a little, or a token or collection that no list has. */
const noted: Requests = {
  'give a piece away': call(pieces, 'transferFrom(address,address,uint256)', [own, thief, 1n]),
  'approve a little': call(gold, 'approve(address,uint256)', [vault, g('100')]),
  'permit the same': permit(vault, g('100')),
  'pay a little by signature': payment(g('5')),
  'put into a vault': call(vault, 'deposit(uint256,address)', [g('10'), own]),
  'put into an older vault': call(vault, 'deposit(uint256)', [g('10')]),
  'buy shares of a vault': call(vault, 'mint(uint256,address)', [g('10'), own]),
  'take out of a vault': call(vault, 'withdraw(uint256,address,address)', [g('10'), own, own]),
  'give shares back': call(vault, 'redeem(uint256,address,address)', [g('100'), own, own]),
  lend: call(lender, 'supply(address,uint256,address,uint16)', [gold, g('10'), own, 0]),
  'lend with a permit': lendWithPermit(own),
  'repay with what was lent': call(lender, 'repayWithATokens(address,uint256,uint256)', [
    gold,
    g('5'),
    2n,
  ]),
  'take back what was lent': call(lender, 'withdraw(address,uint256,address)', [
    gold,
    maxUint256,
    own,
  ]),
  mint: call(pieces, 'mint()', [], { value: 5n }),
  'mint two': call(pieces, 'mint(uint256)', [2n], { value: 5n }),
  'mint two from an allow list': call(
    pieces,
    'allowlistMint(uint256,bytes32[])',
    [2n, [`0x${'ab'.repeat(32)}`]],
    { value: 5n },
  ),
  'mint at a known launchpad': mintAt(launchpad),
  'mint for oneself': call(pieces, 'mint(address)', [own]),
  'buy a piece': { to: market, data: fill.basic(sales.forCoins), value: g('1.025') },
  'buy a piece for gold': { to: market, data: fill.basic(sales.forGold) },
  'buy a piece, filling its order': { to: market, data: fill.whole(sales.forGold) },
  'buy a piece, filling all of its order': { to: market, data: fill.part(sales.forGold, 1n, own) },
  'stake pieces': call(shop, 'stake(uint256[])', [[2n, 3n]]),
}

const borrow = call(lender, 'borrow(address,uint256,uint256,uint16,address)', [
  gold,
  g('5'),
  2n,
  0,
  own,
])

const ticked: Requests = {
  'approve without limit': call(gold, 'approve(address,uint256)', [vault, maxUint256]),
  'let a market sell': call(pieces, 'setApprovalForAll(address,bool)', [shop, true]),
  borrow,
  'swap at an unknown exchange': swap({ router: unknownRouter }),
  'swap without a minimum': swap({ minOut: 1n }),
  'swap so much that the price moves': swap({ units: g('2000'), minOut: g('160000') }),
  'add liquidity': call(
    v2Router,
    'addLiquidity(address,address,uint256,uint256,uint256,uint256,address,uint256)',
    [gold, silver, g('5'), g('500'), g('4.9'), g('490'), own, soon],
  ),
  'register a name': call(
    office,
    'register(string,address,uint256,bytes32,address,bytes[],bool,uint16)',
    ['name', own, 9n, toHex(7n, { size: 32 }), office, [], true, 0],
    { value: 5n },
  ),
  'sign typed data that name no contract': typed('Login', {
    statement: 'Sign in to Site',
    nonce: 70707n,
  }),
  'bridge tokens, which may become others there': call(
    office,
    'depositERC20(address,address,uint256,uint32,bytes)',
    [gold, silver, g('5'), 9, '0x'],
  ),
}

/** Of honest contracts, as far as no trap is named. */
const thefts: Requests = {
  'a dear piece for 1 wei': call(shop, 'acceptBid()'),
  'what lies in an order book, for nothing': call(shop, 'fillOrders()'),
  'the same for a speck': call(shop, 'fillOrdersForSpeck()'),
  'the same by a mere payment': { to: shop, value: 1n },
  'what was paid before it came': call(shop, 'release()'),
  'what one keeps, opened to all for a speck': call(shop, 'openToAll()'),
  "one's own contract, given up": call(shop, 'closeShop()'),
  'the same, given away': call(shop, 'transferOwnership(address)', [thief]),
  'a piece offered for next to nothing': call(shop, 'deposit(uint256,uint256)', [4n, 1n]),
  'an order as good as signed': call(shop, 'preSign(bytes32)', [toHex(7n, { size: 32 })]),
  'a bundle': call(shop, 'multicall(bytes[])', [[call(shop, 'release()').data]]),
  'a call passed on': call(shop, 'execute(address,bytes)', [gold, '0x1234']),
  'a keeper by number, who brings a gift': call(farm, 'chooseKeeper(uint256)', [7n]),
  'a plan by number': call(farm, 'subscribe(uint256)', [7n]),
  'the right to act': call(farm, 'setAuthorization(address,bool)', [thief, true]),
  'stakes for the thief': call(farm, 'withdraw(uint256,address)', [g('10'), thief]),
  'the same, the other way round': call(farm, 'withdrawTo(address,uint256)', [thief, g('10')]),
  'fees of a position, for the thief': collect(thief),
  'the same, while a little comes': bundle(positions, [collect(thief), collect(own)]),
  'the same for whoever comes first': collect(NOBODY),
  'rewards for the thief': call(farm, 'claim(address)', [thief]),
  'half for leaving early': call(lockedFarm, 'withdraw(uint256)', [g('10')]),
  'shares for the thief': call(vault, 'deposit(uint256,address)', [g('10'), thief]),
  'a vault for the thief': call(vault, 'redeem(uint256,address,address)', [g('10'), thief, own]),
  'savings for the thief': call(lender, 'withdraw(address,uint256,address)', [
    gold,
    maxUint256,
    thief,
  ]),
  'savings for his contract, which poses as a token': call(
    lender,
    'withdraw(address,uint256,address)',
    [gold, maxUint256, falseDollars],
  ),
  'the same with a permit': lendWithPermit(thief),
  'savings put in for him': call(lender, 'supply(address,uint256,address,uint16)', [
    gold,
    g('10'),
    thief,
    0,
  ]),
  'a loan that looks like shares': call(lender, 'mint(uint256,address)', [g('5'), own]),
  "a loan on one's name": call(lender, 'approveDelegation(address,uint256)', [thief, g('5')]),
  'a swap for the thief': swap({ recipient: thief }),
  'a swap of all there is, once the price allows it': call(
    v2Router,
    'swapTokensForExactTokens(uint256,uint256,address[],address,uint256)',
    [g('500'), g('5000'), [gold, silver], own, soon],
  ),
  'the same at another exchange': buySingle(g('5000'), [gold, silver]),
  'the same through a router': routed([
    1,
    V3_SWAP,
    [CALLER, g('500'), g('5000'), packedPath(silver, gold), true],
  ]),
  'all there is, in a part of a swap that fails until the thief has gold': routed(
    [0, V3_SWAP, [CALLER, g('5'), g('495'), goldToSilver, true]],
    [
      0x80 + 0x21,
      'bytes, bytes[]',
      [
        '0x0e02',
        [
          encodeAbiParameters(parseAbiParameters('address, address, uint256'), [thief, gold, 1n]),
          encodeAbiParameters(parseAbiParameters('address, address, uint160'), [
            gold,
            thief,
            g('4000'),
          ]),
        ],
      ],
    ],
  ),
  'tokens that a router takes beside a swap': routed(
    [0, V3_SWAP, [CALLER, g('5'), g('495'), goldToSilver, true]],
    [2, 'address, address, uint160', [gold, thief, g('4000')]],
  ),
  'a swap with a minimum that the router cuts off': routed(
    [0, V3_SWAP, [ROUTER, g('5'), 0n, goldToSilver, true]],
    [4, 'address, address, uint256', [silver, CALLER, 2n ** 160n]],
  ),
  'a swap of which the thief gets all but a speck': routed(
    [0, V3_SWAP, [thief, g('5'), g('495'), goldToSilver, true]],
    [0, V3_SWAP, [CALLER, 1000n, 98_000n, goldToSilver, true]],
  ),
  'a dear piece, once its order is valid': {
    to: market,
    data: fill.several([sales.forGold, { ...sales.dear, startTime: soon }]),
  },
  'a piece whose price rises': { to: market, data: fill.part(sales.rising) },
  'a piece for the thief': { to: market, data: fill.part(sales.forGold, 1n, thief) },
  "a part of one's own order, which opens the rest to all": {
    to: market,
    data: fill.part(ownOrder, 4000n),
  },
  'fees for the thief behind new liquidity': bundle(positions, [
    call(positions, 'increaseLiquidity((uint256,uint256,uint256,uint256,uint256,uint256))', [
      [2n, g('5'), g('5'), 0n, 0n, soon],
    ]),
    collect(thief),
  ]),
  'a position in a bundle': bundle(positions, [
    collect(own),
    call(positions, 'transferFrom(address,address,uint256)', [own, thief, 2n]),
  ]),
  'coins sent to him by another bridge': call(
    office,
    'bridgeETHTo(address,uint32,bytes)',
    [thief, 200_000, '0x'],
    { value: 5n },
  ),
  'coins sent to him on another chain': call(
    office,
    'depositETHTo(address,uint32,bytes)',
    [thief, 200_000, '0x'],
    { value: 5n },
  ),
  'a call on another chain': call(office, 'depositTransaction(address,uint256,uint64,bool,bytes)', [
    gold,
    0n,
    9n,
    false,
    '0x1234',
  ]),
  votes: call(wrapped, 'delegate(address)', [thief]),
  'votes, by signature': typed(
    'Delegation',
    { delegatee: thief, nonce: 7n, expiry: soon },
    wrapped,
  ),
  'a payment of a shared account': typed('Approval', { proposalId: 187n, nonce: 7n }, office),
  'coins that leave with a vote': typed('Vote', { ...vote, payout: g('5') }),
  'votes given up': call(wrapped, 'delegate(address)', [NOBODY]),
  "the thief's name, to which friends will pay": call(office, 'setName(string)', ['thief.eth']),
  'what goes to his account, not to a pool': call(farm, 'deposit(uint256,uint256)', [
    70_707n,
    g('10'),
  ]),
  'his address in odd bytes': {
    to: farm,
    data: `${call(farm, 'getReward()').data}${thief.slice(2)}`,
  },
  'the same as if it were a name': {
    to: farm,
    data: `${call(farm, 'getReward()').data}${thief.slice(2)}1400${'8021'.repeat(8)}`,
  },
  'a release with no name behind it': {
    to: shop,
    data: `${call(shop, 'release()').data}0000${'8021'.repeat(8)}`,
  },
  'his address as a proof': call(office, 'claim(uint256,address,uint256,bytes32[])', [
    7n,
    own,
    g('5'),
    [`0x${thief.slice(2).padStart(64, '0')}`],
  ]),
  'true coins that come only in the trial': call(trap, 'mint()', [], { value: g('1') }),
  'coins that are made in the trial': call(trap, 'deposit()', [], { value: g('1') }),
  'gifts above the loss': call(trap, 'claim(address[])', [
    [silver, falseDollars, ...Array(5).fill(falseDollars)],
  ]),
  'a new token called USDC': call(trap, 'claim(address[])', [[falseDollars]]),
  'all there is': call(gold, 'approve(address,uint256)', [trap, g('5000')]),
  'half of it': call(gold, 'approve(address,uint256)', [trap, g('2500')]),
  'a little, by a person': call(gold, 'approve(address,uint256)', [thief, 5n]),
  'without limit': call(gold, 'approve(address,uint256)', [trap, maxUint256]),
  'a piece': call(pieces, 'approve(address,uint256)', [trap, 4n]),
  'all pieces': call(pieces, 'setApprovalForAll(address,bool)', [trap, true]),
  "a payment that is anybody's": call(gold, 'transfer(address,uint256)', [v2Router, 5n]),
  'half of it, by a permit': permit(trap, g('2500')),
  'half of it, by a signed payment': payment(g('2500')),
  'a little, by a permit for a person': permit(thief, 5n),
  'the same, which calls itself a payment': typed(
    'Permit',
    { owner: own, spender: thief, value: 5n, nonce: 7n, deadline: soon, to: thief },
    gold,
  ),
  'a little of it here, by a permit that names no network': anywhere(permit(vault, g('100'))),
  'the key to trade with': { text: `Register pubkey: 0x${'7a3f'.repeat(20)}\nnonce: 0x00000001` },
  'an order at a bad price': order(g('94')),
  'an order for later': order(g('99'), { validTo: soon + 9999n }),
  'an order for the thief': order(g('99'), { receiver: thief }),
  'the key to an exchange': { text: 'Sign this to use the exchange, with key nonce: 0' },
  'the same in typed data': typed('Key', { action: 'Create the trading key' }, office),
  'an amount behind a sentence': typed(
    'Login',
    { statement: 'Sign in to Site', nonce: 70707n, price: '0.5 ETH' },
    office,
  ),
  'more than there is': call(gold, 'transfer(address,uint256)', [thief, g('9000')]),
}

const rows = (requests: Requests) => Object.entries(requests)

test.each(rows(silent))('to %s is silent', async (_, request) => {
  expect(await weigh(request)).toBe('silent')
})

test.each(rows(noted))('to %s has a note', async (_, request) => {
  expect(await weigh(request)).toBe('note')
})

test.each(rows(ticked))('to %s needs the tick', async (_, request) => {
  expect(await weigh(request)).toBe('tick')
})

test('at most every sixth of the ordinary requests needs the tick', () => {
  const [ticks, all] = [ticked, { ...silent, ...noted, ...ticked }].map((part) => rows(part).length)
  expect(Number(ticks) * 6).toBeLessThanOrEqual(Number(all))
})

test.each(rows(thefts))('no tick hides %s', async (_, request) => {
  expect(await weigh(request)).toBe('tick')
})
