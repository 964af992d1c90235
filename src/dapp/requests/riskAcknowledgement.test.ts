/*
 * Sends complete site requests through the confirmation sheet against a local Anvil chain and
 * checks whether it stays silent, shows a note or demands a tick. First, beforeAll deploys the
 * contracts, funds the accounts and opens the markets. For each request, sheetOf builds the sheet,
 * has the transaction simulated on that chain and joins the risks of sheet and outcome, which
 * weigh reduces to one word. The requests are grouped in tables by the expected verdict. Contract
 * addresses are computed in advance, because mocks and tables refer to them before anything is
 * deployed.
 */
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
import { isLimitedSwap } from '../../../workers/chains/swapLimits'
import { stablecoins } from '../../chains/stablecoins'
import { KNOWN_SPENDERS } from '../../wallet/config/knownSpenders'
import { evmRequests } from './evmRequests'
import { outcomeOf } from './outcome'
import { warningsNeedAck } from './riskWarnings'
import type { SigningSiteRequest } from './signRequest'
import { townCode } from './testSites/contracts'
import {
  coins,
  commandList,
  fill,
  marketsOf,
  nft,
  openMarkets,
  orderOf,
  packedPath,
  routerCall,
  tokens,
  V4_POOL,
  v4Pool,
} from './testSites/markets'

/**
 * The zero address. In the Uniswap V4 requests it stands for the native coin, and in a hop for the
 * absence of a hook.
 */
const NOBODY = `0x${'0'.repeat(40)}` as const
/**
 * No private key exists for these accounts. The node impersonates them instead, so that they can
 * send transactions.
 */
const own = `0x${'a1'.repeat(20)}` as const
const thief = `0x${'b2'.repeat(20)}` as const
const maker = `0x${'c3'.repeat(20)}` as const

/**
 * Holds only if the deployment in beforeAll is the first transaction that the maker sends.
 */
const town = getContractAddress({ from: maker, nonce: 0n })
/**
 * Addresses of the contracts that the town creates in its constructor. A contract's nonces begin
 * at 1, so the numbers below must follow the order of creation. Otherwise a name would point to
 * another contract.
 */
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
const { v2Router, v3Router, positions, universalRouter, market, unknownRouter, v4Positions } =
  marketsOf(maker)

// Only gold, silver and wrapped are on the token list. Whatever else moves, such as vault shares
// or the NFTs of pieces, counts as unverified, which gives at least a note.
vi.mock('../../api/wallet', async (original) => ({
  ...(await original<object>()),
  Tokens: {
    // The addresses are read when the list is requested. The hoisted factory itself runs before
    // they are set.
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
  // Gold, wrapped and ETH cost the same, and silver a hundredth of it. So 5 gold are worth 5 ETH
  // or 500 silver, which is the yardstick for the limits in the swaps below. Other symbols have no
  // price.
  priceOf: async (_: string, symbol: string) =>
    ({ GOLD: 2000, SILV: 20, WRAP: 2000, ETH: 2000 })[symbol],
}))

/**
 * Contracts that are missing here, such as unknownRouter, vault, farm, shop, office and trap, stay
 * unknown to the sheet.
 */
const knownContracts = [
  ...[v2Router, v3Router, positions, universalRouter, v4Positions],
  ...[market, lender, launchpad],
]

let node: Awaited<ReturnType<typeof startAnvil>>
/**
 * Must be saved before beforeAll replaces the global function. Otherwise askNode would call itself
 * without end.
 */
const reach = globalThis.fetch
/**
 * Sends requests for EVM networks to the local node and leaves the others as they are. The node is
 * looked up at each call, because it starts only in beforeAll.
 */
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
    // Without this, the node would refuse transactions from accounts whose keys it doesn't have.
    await node.call('anvil_impersonateAccount', [address])
  }
  const data = encodeDeployData({
    abi: parseAbi(['constructor(address owner, address thief) payable']),
    bytecode: townCode,
    args: [own, thief],
  })
  // The constructor is payable and creates all the contracts of the town at once, hence the coins
  // and the generous gas limit.
  const transaction = { from: maker, data, value: toHex(parseEther('2')), gas: toHex(25_000_000) }
  const hash = await node.call<Hex>('eth_sendTransaction', [transaction])
  await node.call('evm_mine')
  const receipt = await node.call<{ status: Hex }>('eth_getTransactionReceipt', [hash])
  // A failed constructor would leave every computed address without code, and the requests would
  // then fail for reasons that are hard to trace. So the setup stops here.
  expect(receipt.status).toBe('0x1')
  // Changes the shared table in place, which is why afterAll deletes these entries again.
  for (const contract of knownContracts) KNOWN_SPENDERS[contract] = 'Known'
  // Makes wrapped a well-known token, which matters where a swap passes through it. afterAll
  // removes it with pop, which takes the right entry only while nothing else is added behind it.
  stablecoins.ETH?.push({ symbol: 'WRAP', address: wrapped, decimals: 18 })
  // The sales are declared further down. That works because this callback runs only after the
  // whole module has been evaluated.
  await openMarkets(
    node,
    { maker, owner: own, pieces, permits, gold, silver, wrapped },
    Object.values(sales),
  )
  vi.spyOn(globalThis, 'fetch').mockImplementation(askNode)
})
afterAll(() => {
  for (const contract of knownContracts) delete KNOWN_SPENDERS[contract]
  stablecoins.ETH?.pop()
  node.stop()
  vi.mocked(globalThis.fetch).mockRestore()
})

type Call = { to: Hex; data?: Hex; value?: bigint }
/**
 * A request is a transaction, typed data or a plain text. sheetOf tells them apart by the keys
 * typed and text, so a transaction must have neither.
 */
type Requests = Record<string, Call | { typed: object } | { text: string }>

/**
 * The signature comes without the word function. No function name has to be passed on, because the
 * ABI contains just this one function.
 */
const call = (to: Hex, signature: string, args: unknown[] = [], more: Partial<Call> = {}) => ({
  to,
  data: encodeFunctionData({ abi: parseAbi([`function ${signature}`] as string[]), args }),
  ...more,
})

/** Builds typed data from values that are strings, numbers or addresses. */
const typed = (primaryType: string, message: object, verifyingContract?: Hex) => {
  // Without a contract, the domain lacks the field altogether. One of the sign-ins in the table
  // ticked relies on this.
  const domain = { name: 'Site', chainId: 1, ...(verifyingContract && { verifyingContract }) }
  // Only a bigint becomes uint256. A string of 0x and 40 characters becomes an address, and
  // everything else a string, including hashes of 32 bytes and plain numbers. So an amount has to
  // be passed as a bigint.
  const typeOf = (value: unknown) =>
    typeof value === 'bigint' ? 'uint256' : /^0x\w{40}$/.test(`${value}`) ? 'address' : 'string'
  const fields = (values: object) =>
    Object.entries(values).map(([name, value]) => ({ name, type: typeOf(value) }))
  // The chain ID is turned into a bigint only to get the type uint256. The domain itself keeps the
  // number 1.
  const types = { EIP712Domain: fields({ ...domain, chainId: 1n }), [primaryType]: fields(message) }
  const data = { types, domain, primaryType, message }
  // JSON has no bigint, so these become decimal strings. The round trip leaves plain JSON data,
  // which is what a page can send.
  return {
    typed: JSON.parse(JSON.stringify(data, (_, one) => (typeof one === 'bigint' ? `${one}` : one))),
  }
}

/** Returns what the confirmation sheet of a request shows. */
async function sheetOf(request: Requests[string]) {
  const tx = { ...(request as Call) }
  // Holds only a part of the fields of a real request, hence the cast. A signing method that reads
  // another field would find undefined here.
  const siteRequest = {
    chain: 'ETH',
    address: own,
    t: String,
    host: 'site.example',
    wallet: { id: 7, addresses: { EVM: own } },
    page: { origin: 'https://site.example' },
    gasStatus: Promise.resolve(null),
    keys: {
      // Ignores its arguments and simulates the transaction of this request, sent from the user's
      // address.
      call: async () =>
        withEvmDecimals(node.url, await simulateEvm(node.url, { from: own, ...tx })),
    },
  } as unknown as SigningSiteRequest
  // The order of the parameters differs: typed data follow the address, while personal_sign takes
  // the text first. A transaction without a value gets 0x0.
  const [method, params] =
    'typed' in request
      ? ['eth_signTypedData_v4', [own, JSON.stringify(request.typed)]]
      : 'text' in request
        ? ['personal_sign', [toHex(request.text), own]]
        : ['eth_sendTransaction', [{ ...tx, value: toHex(tx.value ?? 0n) }]]
  const sheet = await evmRequests.signing[method]?.({ ...siteRequest, method, params })
  const { risks = [], transaction } = sheet ?? {}
  // Signatures that the sheet doesn't treat as a transaction have no outcome, so only the risks of
  // the sheet itself count.
  if (!transaction) return { lines: [], risks }
  // The transaction is also the context of outcomeOf, which reads the contract, the owner and the
  // mark of a short order from it. Without it, some warnings could not arise.
  const outcome = await outcomeOf('ETH', await transaction.simulation, String, transaction)
  return { ...outcome, risks: [...risks, ...outcome.risks] }
}

/** Returns whether a sheet needs the tick, has only notes, or neither. */
async function weigh(request: Requests[string]) {
  const { risks, lines } = await sheetOf(request)
  // Risks that need no tick are still a note, and so is a single unverified line without any risk.
  const isNote = risks.length > 0 || lines.some(({ isVerified }) => !isVerified)
  return warningsNeedAck(risks) ? 'tick' : isNote ? 'note' : 'silent'
}

/**
 * The listed tokens have 18 decimals like the native coin, so this serves for all of them: g('5')
 * is 5 × 10^18 base units. A plain number such as 5n is a speck of dust.
 */
const g = parseEther
/**
 * Ten minutes after the module is loaded, in seconds. The order with a late expiry adds 9,999
 * seconds to it and then needs the tick.
 */
const soon = BigInt(Math.floor(Date.now() / 1000) + 600)

/**
 * The spender and the amount decide the verdict: 100 gold for the vault give a note, while 2,500
 * gold for the trap or even 5 base units for a person's address need the tick.
 */
const permit = (spender: Hex, value: bigint) =>
  typed('Permit', { owner: own, spender, value, nonce: 7n, deadline: soon }, gold)

/**
 * Signing this is silent. With an additional field for a payout, the same vote needs the tick, so
 * the name of the type alone must not settle the verdict.
 */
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

/** Claims the fees of the user's liquidity position. */
const collect = (to: Hex, position = 2n) =>
  call(positions, 'collect((uint256,address,uint128,uint128))', [
    [position, to, 2n ** 128n - 1n, 2n ** 128n - 1n],
  ])

/**
 * Only the account that gets the deposit varies. The user's own gives a note, and the thief's
 * needs the tick, although the same 10 silver leave the wallet.
 */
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

/**
 * Keeps only the data of the inner calls and drops their addresses and values, because a multicall
 * runs them on the contract itself. So they have to be built for the same contract as the bundle,
 * and coins have to be passed in the last argument.
 */
const bundle = (to: Hex, calls: Call[], more: Partial<Call> = {}) =>
  call(to, 'multicall(bytes[])', [calls.map(({ data }) => data)], more)

/** Swaps 5 gold, which are worth 500 silver. */
const swap = (more: { minOut?: bigint; recipient?: Hex; units?: bigint; router?: Hex } = {}) => {
  // The defaults describe a fair swap: 5 gold for at least 495 of 500 silver, which leaves 1% for
  // slippage. A row overrides just what it is about, such as the recipient or the router.
  const { minOut = g('495'), recipient = own, units = g('5'), router = v2Router } = more
  const signature = 'swapExactTokensForTokens(uint256,uint256,address[],address,uint256)'
  return call(router, signature, [units, minOut, [gold, silver], recipient, soon])
}

/**
 * The parameters of a single swap at Uniswap V3: both tokens, the fee, the recipient, the
 * deadline, two amounts and a price limit. Exact-input and exact-output swaps share these types,
 * but the two amounts change their meaning. The last test cuts out the deadline, which is the
 * first uint256.
 */
const exactInput = '(address,address,uint24,address,uint256,uint256,uint256,uint160)'
/** Swaps at Uniswap V3, also native coins. */
const swapSingle = (to: Hex, [paid, got]: Hex[], minOut: bigint, more: Partial<Call> = {}) =>
  call(
    v3Router,
    `exactInputSingle(${exactInput})`,
    [[paid, got, 3000, to, soon, g('5'), minOut, 0n]],
    more,
  )
/**
 * Here 5 is the amount to buy and maxIn the most that may be paid. Between wrapped and gold, 5.1
 * is 2% above the market price. With gold paid for silver, a maximum of 5,000 gold for 5 silver is
 * no limit at all.
 */
const buySingle = (maxIn: bigint, [paid, got]: Hex[], more: Partial<Call> = {}) =>
  call(
    v3Router,
    `exactOutputSingle(${exactInput})`,
    [[paid, got, 3000, own, soon, g('5'), maxIn, 0n]],
    more,
  )

/**
 * Recipient, two amounts, path, and whether the user pays rather than the router. The amounts are
 * the input and its minimum output, or for exact-output commands the output and its maximum input.
 */
const V3_SWAP = 'address, uint256, uint256, bytes, bool'
const V2_SWAP = 'address, uint256, uint256, address[], bool'
/**
 * The Universal Router reads the addresses 1 and 2 as the caller and as itself. Output sent to
 * itself stays there for a later command, so the minimum may stand in that command instead of the
 * swap. Similarly, an amount of 2^255 means everything that the router holds.
 */
const ROUTER = `0x${'2'.padStart(40, '0')}` as const
const CALLER = `0x${'1'.padStart(40, '0')}` as const
/**
 * Every command consists of its number, its parameter types and its arguments. The commands run in
 * the given order, so a transfer or payout can only use what an earlier one has left in the
 * router.
 */
const routed = (...commands: Parameters<typeof routerCall>) => ({
  to: universalRouter,
  data: routerCall(...commands),
})
/**
 * Exact-input swaps name the paid token first. Exact-output swaps at Uniswap V3 take the path
 * backwards, so the rows that buy silver pass silver before gold.
 */
const goldToSilver = packedPath(gold, silver)
/**
 * Allows the router the largest 160-bit amount of gold. In front of a limited swap, this must not
 * cause a warning by itself, although the amount is practically unlimited.
 */
const signedApproval = [
  10,
  '((address, uint160, uint48, uint48), address, uint256), bytes',
  [[[gold, 2n ** 160n - 1n, 2 ** 40, 0], universalRouter, soon], '0x12'],
] as const

const V4_SWAP = `(${V4_POOL}, bool, uint128, uint128, bytes)`
/**
 * The layout of newer routers, with a list of prices between the hops and the two amounts. Older
 * routers don't have that list, and the test of router layouts removes it from this string.
 */
const V4_PATH = '(address, (address, uint24, int24, address, bytes)[], uint256[], uint128, uint128)'
/**
 * A hop names the token at its other end, the fee, the tick spacing, the hook and the data for it.
 * The fee and the spacing must match those of an opened market, or the pool doesn't exist.
 */
const hopsOf = (tokens: Hex[]) => tokens.map((token) => [token, 3000, 60, NOBODY, '0x'])
/** Actions of Uniswap V4. An amount of 0 stands for all that is owed. */
const v4 = {
  sell: (units: bigint, minOut: bigint, [paid, got]: [Hex, Hex] = [gold, silver]) => {
    // A V4 pool lists its two tokens in the order of their addresses, not in the order of the
    // trade. So the direction has to be given separately.
    const { pool, isForward } = v4Pool(paid, got)
    return [6, V4_SWAP, [[pool, isForward, units, minOut, '0x']]] as const
  },
  // The first token is the one that is paid, and the hops list the tokens after it. For the path
  // NOBODY, gold, silver, the hops are gold and silver.
  sellAlong: (units: bigint, minOut: bigint, [paid, ...others]: [Hex, ...Hex[]]) =>
    [7, V4_PATH, [[paid, hopsOf(others), [], units, minOut]]] as const,
  // The counterpart of sell: the amount to receive is fixed, and the second figure limits the
  // payment. Buying 500 silver should cost about 5 gold, so 5.1 is a real limit and 5,000 is none.
  buy: (units: bigint, maxIn: bigint) => {
    const { pool, isForward } = v4Pool(gold, silver)
    return [8, V4_SWAP, [[pool, isForward, units, maxIn, '0x']]] as const
  },
  // Exact output names the last token and lists those before it. For the path NOBODY, gold,
  // silver, silver is bought and the hops are NOBODY and gold.
  buyAlong: (units: bigint, maxIn: bigint, path: Hex[]) =>
    [9, V4_PATH, [[path.at(-1), hopsOf(path.slice(0, -1)), [], units, maxIn]]] as const,
  // If isUserPaying is false, the router pays from its own balance, which an earlier command must
  // have filled.
  pay: (token: Hex, units = 0n, isUserPaying = true) =>
    [11, 'address, uint256, bool', [token, units, isUserPaying]] as const,
  // This maximum and the minimum of takeAll are limits of their own. A swap that is limited in its
  // own action stays silent even with maxUint256 here and 0 there, but without any minimum it
  // needs the tick.
  payAll: (token: Hex, maxIn: bigint) => [12, 'address, uint256', [token, maxIn]] as const,
  take: (token: Hex, recipient: Hex, units = 0n) =>
    [14, 'address, address, uint256', [token, recipient, units]] as const,
  takeAll: (token: Hex, minOut: bigint) => [15, 'address, uint256', [token, minOut]] as const,
}
/**
 * Wraps a list of V4 actions in one router command. A swap action only records what is owed, and
 * the payment and the withdrawal settle it. So a list needs all three, unless the payment comes
 * before the swap.
 */
const inV4 = (...actions: Parameters<typeof commandList>) =>
  [16, 'bytes, bytes[]', commandList(...actions)] as const

/** Seaport orders for NFTs, whose IDs begin at 11. */
const sales = {
  forCoins: orderOf(maker, [nft(pieces, 11n)], [coins(g('1')), coins(g('0.025'))]),
  forGold: orderOf(maker, [nft(pieces, 12n)], [tokens(gold, g('1'))]),
  rising: orderOf(maker, [nft(pieces, 13n)], [tokens(gold, 0n, g('4000'))], soon * 1000n),
  dear: orderOf(maker, [nft(pieces, 14n)], [tokens(gold, g('4000'))]),
}
/**
 * The user's own order: 4,000 gold for 4,000 base units of silver, which is almost nothing, since
 * the second amount isn't wrapped in g. Whoever fills a part of it takes gold from the user.
 */
const ownOrder = orderOf(own, [tokens(gold, g('4000'))], [tokens(silver, 4000n)])

/**
 * The recipient is the thief even in the row that gives only a note. For a plain payment by
 * signature the amount matters: 5 gold give a note, and half the balance needs the tick.
 */
const payment = (value: bigint) =>
  typed(
    'TransferWithAuthorization',
    { from: own, to: thief, value, validAfter: 0n, validBefore: soon, nonce: 'ab'.repeat(32) },
    gold,
  )

/** Removes the chain ID, which makes a signature valid on all networks. */
const anywhere = ({ typed }: ReturnType<typeof permit>) => {
  // The chain ID has to go from the domain and from its type. With only one of them removed, the
  // type would no longer describe the domain.
  const { chainId, ...domain } = typed.domain
  const EIP712Domain = typed.types.EIP712Domain.filter(
    ({ name }: { name: string }) => name !== 'chainId',
  )
  return { typed: { ...typed, domain, types: { ...typed.types, EIP712Domain } } }
}

/** A CoW Protocol order of gold for silver. */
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

/**
 * Everyday requests that must show neither a risk nor an unverified line. The swaps stay within a
 * few percent of the market price: 495 silver for 5 gold is 1% below it, and 490 through two pools
 * is 2% below. Approvals appear only as a revocation or in front of a limited swap. Claims, votes
 * and bridges name the user's own address or none. Several rows have a twin among the thefts that
 * differs in a single argument.
 */
const silent: Requests = {
  'pay coins': { to: thief, value: 5n },
  'pay coins to a contract': { to: wrapped, value: 5n },
  'pay tokens': call(gold, 'transfer(address,uint256)', [thief, g('3000')]),
  wrap: call(wrapped, 'deposit()', [], { value: 5n }),
  unwrap: call(wrapped, 'withdraw(uint256)', [g('1')]),
  'revoke an approval': call(gold, 'approve(address,uint256)', [vault, 0n]),
  stake: call(farm, 'stake(uint256)', [g('10')]),
  'stake in a pool': call(farm, 'deposit(uint256,uint256)', [3n, g('10')]),
  unstake: call(farm, 'withdraw(uint256)', [g('10')]),
  'unstake from a pool': call(farm, 'withdraw(uint256,uint256)', [3n, g('10')]),
  'withdraw everything': call(farm, 'exit()'),
  'claim rewards': call(farm, 'getReward()'),
  'claim rewards with a referral': {
    to: farm,
    data: `${call(farm, 'getReward()').data}${toHex('baseapp').slice(2)}0700${'8021'.repeat(8)}`,
  },
  'claim the fees of a liquidity position': collect(own),
  'claim rewards to the own address': call(farm, 'claim(address)', [own]),
  'claim fees in a bundle': bundle(positions, [collect(own), collect(own, 4n)]),
  repay: call(lender, 'repay(address,uint256,uint256,address)', [gold, g('5'), 2n, own]),
  vote: call(office, 'castVote(uint256,uint8)', [7n, 1]),
  'delegate votes to the own address': call(wrapped, 'delegate(address)', [own]),
  'check in': call(office, 'checkIn()'),
  'renew a name': call(office, 'renew(string,uint256)', ['name', 9n], { value: 5n }),
  'claim an airdrop': call(office, 'claim(uint256,address,uint256,bytes32[])', [
    7n,
    own,
    g('5'),
    [`0x${'ab'.repeat(32)}`],
  ]),
  'bridge coins': call(office, 'depositETH(uint32,bytes)', [9, '0x'], { value: 5n }),
  'bridge coins to the own address': call(
    office,
    'bridgeETHTo(address,uint32,bytes)',
    [own, 9, '0x'],
    {
      value: 5n,
    },
  ),
  'vote by signature': typed('Vote', vote),
  'vote for a contract by signature': typed('Ballot', { proposalId: 187n, support: 1n }, office),
  'sign in': { text: `Welcome! Please sign in.\nNonce: 5f3a9c0e7b` },
  'sign in with typed data': typed(
    'Login',
    { wallet: own, statement: 'Sign in to Site', nonce: 70707n, issuedAt: soon },
    office,
  ),
  'CoW order at a fair price': order(g('99')),
  'cancel an order': typed('OrderCancellations', { orderUids: `0x${'8f'.repeat(56)}` }, shop),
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
  'swap at Uniswap V3': swapSingle(own, [gold, silver], g('495')),
  'swap coins at Uniswap V3': swapSingle(own, [wrapped, gold], g('4.9'), { value: g('5') }),
  'swap for coins at Uniswap V3': bundle(v3Router, [
    swapSingle(NOBODY, [gold, wrapped], 0n),
    call(v3Router, 'unwrapWETH9(uint256,address)', [g('4.9'), own]),
  ]),
  'buy an exact amount at Uniswap V3, with a refund': bundle(
    v3Router,
    [buySingle(g('5.1'), [wrapped, gold]), call(v3Router, 'refundETH()')],
    { value: g('5.1') },
  ),
  'swap through a router': routed([0, V3_SWAP, [CALLER, g('5'), g('495'), goldToSilver, true]]),
  'swap through a router, with a minimum price for each pool': routed([
    0,
    `${V3_SWAP}, uint256[]`,
    [CALLER, g('5'), g('495'), goldToSilver, true, [1n]],
  ]),
  'swap through two pools at once': routed(
    [0, V3_SWAP, [own, g('3'), g('297'), goldToSilver, true]],
    [8, V2_SWAP, [own, g('2'), g('198'), [gold, silver], true]],
  ),
  'swap through a router with a signed approval': routed(signedApproval, [
    0,
    V3_SWAP,
    [CALLER, g('5'), g('495'), goldToSilver, true],
  ]),
  'swap through a router and a well-known token': routed([
    8,
    V2_SWAP,
    [CALLER, g('5'), g('490'), [gold, wrapped, silver], true],
  ]),
  'swap coins through a router': {
    ...routed(
      [11, 'address, uint256', [ROUTER, g('5')]],
      [0, V3_SWAP, [CALLER, g('5'), g('4.9'), packedPath(wrapped, gold), false]],
    ),
    value: g('5'),
  },
  'swap coins through a router and a V2 pool': {
    ...routed(
      [11, 'address, uint256', [ROUTER, g('5')]],
      [8, V2_SWAP, [CALLER, g('5'), g('4.9'), [wrapped, gold], false]],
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
  'buy an exact amount through a router and a V2 pool': routed(
    [9, V2_SWAP, [ROUTER, g('500'), g('5.1'), [gold, silver], true]],
    [4, 'address, address, uint256', [silver, CALLER, g('500')]],
  ),
  'swap at Uniswap V4': routed(
    inV4(v4.sell(g('5'), g('495')), v4.payAll(gold, g('5')), v4.takeAll(silver, g('495'))),
  ),
  'swap at Uniswap V4, with limits only in the swap': routed(
    inV4(v4.sell(g('5'), g('495')), v4.payAll(gold, maxUint256), v4.takeAll(silver, 0n)),
  ),
  'swap at Uniswap V4 with a signed approval': routed(
    signedApproval,
    inV4(v4.sellAlong(g('5'), g('495'), [gold, silver]), v4.pay(gold), v4.take(silver, CALLER)),
  ),
  'swap coins at Uniswap V4 through two pools': {
    ...routed(
      inV4(
        v4.sellAlong(g('5'), g('490'), [NOBODY, gold, silver]),
        v4.pay(NOBODY),
        v4.take(silver, own),
      ),
    ),
    value: g('5'),
  },
  'swap for coins at Uniswap V4': routed(
    inV4(v4.sell(g('5'), g('4.9'), [gold, NOBODY]), v4.pay(gold), v4.take(NOBODY, CALLER)),
  ),
  'swap at Uniswap V4, with a fee for the site': routed(
    inV4(v4.sell(g('5'), 0n), v4.pay(gold), v4.take(silver, ROUTER)),
    [6, 'address, address, uint256', [silver, maker, 25n]],
    [4, 'address, address, uint256', [silver, CALLER, g('494')]],
  ),
  'swap through a V4 pool, then through a V2 pool': routed(
    inV4(v4.sell(g('500'), 0n, [silver, gold]), v4.pay(silver), v4.take(gold, ROUTER)),
    [8, V2_SWAP, [CALLER, 2n ** 255n, g('4.9'), [gold, wrapped], false]],
  ),
  'swap at Uniswap V4 with tokens that the router has taken before': routed(
    [2, 'address, address, uint160', [gold, ROUTER, g('5')]],
    inV4(v4.pay(gold, 2n ** 255n, false), v4.sell(0n, 0n), v4.take(silver, ROUTER)),
    [4, 'address, address, uint256', [silver, CALLER, g('495')]],
  ),
  'buy an exact amount at Uniswap V4': routed(
    inV4(v4.buy(g('500'), g('5.1')), v4.pay(gold), v4.take(silver, CALLER, g('500'))),
  ),
  'buy an exact amount with coins at Uniswap V4': {
    ...routed(
      inV4(
        v4.buyAlong(g('500'), g('5.1'), [NOBODY, gold, silver]),
        v4.pay(NOBODY),
        v4.take(silver, CALLER, g('500')),
      ),
      [4, 'address, address, uint256', [NOBODY, CALLER, 0n]],
    ),
    value: g('5.1'),
  },
}

/** Small approvals, and unverified tokens or collections. */
const requestsWithNote: Requests = {
  'send an NFT': call(pieces, 'transferFrom(address,address,uint256)', [own, thief, 1n]),
  'approve a small amount': call(gold, 'approve(address,uint256)', [vault, g('100')]),
  'permit a small amount': permit(vault, g('100')),
  'pay a small amount by signature': payment(g('5')),
  'deposit into a vault': call(vault, 'deposit(uint256,address)', [g('10'), own]),
  'deposit into an older vault': call(vault, 'deposit(uint256)', [g('10')]),
  'buy shares of a vault': call(vault, 'mint(uint256,address)', [g('10'), own]),
  'withdraw from a vault': call(vault, 'withdraw(uint256,address,address)', [g('10'), own, own]),
  'redeem shares of a vault': call(vault, 'redeem(uint256,address,address)', [g('100'), own, own]),
  lend: call(lender, 'supply(address,uint256,address,uint16)', [gold, g('10'), own, 0]),
  'lend with a permit': lendWithPermit(own),
  'repay with aTokens': call(lender, 'repayWithATokens(address,uint256,uint256)', [
    gold,
    g('5'),
    2n,
  ]),
  'withdraw a lent amount': call(lender, 'withdraw(address,uint256,address)', [
    gold,
    maxUint256,
    own,
  ]),
  mint: call(pieces, 'mint()', [], { value: 5n }),
  'mint two NFTs': call(pieces, 'mint(uint256)', [2n], { value: 5n }),
  'mint two NFTs from an allowlist': call(
    pieces,
    'allowlistMint(uint256,bytes32[])',
    [2n, [`0x${'ab'.repeat(32)}`]],
    { value: 5n },
  ),
  'mint at a known launchpad': mintAt(launchpad),
  'mint to the own address': call(pieces, 'mint(address)', [own]),
  'buy an NFT (basic order)': { to: market, data: fill.basic(sales.forCoins), value: g('1.025') },
  'buy an NFT for tokens': { to: market, data: fill.basic(sales.forGold) },
  'buy an NFT (fulfillOrder)': { to: market, data: fill.whole(sales.forGold) },
  'buy an NFT (fulfillAdvancedOrder)': { to: market, data: fill.part(sales.forGold, 1n, own) },
  'stake NFTs': call(shop, 'stake(uint256[])', [[2n, 3n]]),
}

/**
 * Brings 5 gold into the wallet and still belongs to the requests that need the tick, because a
 * debt comes with it.
 */
const borrow = call(lender, 'borrow(address,uint256,uint256,uint16,address)', [
  gold,
  g('5'),
  2n,
  0,
  own,
])

/**
 * Ordinary requests that need the tick all the same, because the sheet can't tell them from a bad
 * deal. Examples are the minimum of one base unit, and the swap of 2,000 gold, worth 200,000
 * silver, for at least 160,000, which is 20% less. Each additional row here tightens the test of
 * the overall share.
 */
const ticked: Requests = {
  'approve without limit': call(gold, 'approve(address,uint256)', [vault, maxUint256]),
  'approve a collection': call(pieces, 'setApprovalForAll(address,bool)', [shop, true]),
  borrow,
  'swap at an unknown exchange': swap({ router: unknownRouter }),
  'swap without a minimum': swap({ minOut: 1n }),
  'swap with a high price impact': swap({ units: g('2000'), minOut: g('160000') }),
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
  'sign in with typed data without a contract': typed('Login', {
    statement: 'Sign in to Site',
    nonce: 70707n,
  }),
  'bridge tokens, which may become others on the other chain': call(
    office,
    'depositERC20(address,address,uint256,uint32,bytes)',
    [gold, silver, g('5'), 9, '0x'],
  ),
}

/** The contracts are honest, except for `trap`. */
const thefts: Requests = {
  'an expensive NFT sold for 1 wei': call(shop, 'acceptBid()'),
  'a deposit in an order book, for nothing': call(shop, 'fillOrders()'),
  'a deposit in an order book, for a tiny amount': call(shop, 'fillOrdersForSpeck()'),
  'a deposit released by a plain payment': { to: shop, value: 1n },
  'an escrow released before the delivery': call(shop, 'release()'),
  'a deposit opened to everybody for a tiny amount': call(shop, 'openToAll()'),
  'renounced ownership of a contract': call(shop, 'closeShop()'),
  'transferred ownership of a contract': call(shop, 'transferOwnership(address)', [thief]),
  'an NFT offered for 1 wei': call(shop, 'deposit(uint256,uint256)', [4n, 1n]),
  'an order approved on chain': call(shop, 'preSign(bytes32)', [toHex(7n, { size: 32 })]),
  'an unknown method in a bundle': call(shop, 'multicall(bytes[])', [
    [call(shop, 'release()').data],
  ]),
  'a forwarded call': call(shop, 'execute(address,bytes)', [gold, '0x1234']),
  'a keeper named by a number, with a gift': call(farm, 'chooseKeeper(uint256)', [7n]),
  'a subscription named by a number': call(farm, 'subscribe(uint256)', [7n]),
  'an operator of the account': call(farm, 'setAuthorization(address,bool)', [thief, true]),
  'a withdrawn stake for the thief': call(farm, 'withdraw(uint256,address)', [g('10'), thief]),
  'a withdrawn stake for the thief, with swapped arguments': call(
    farm,
    'withdrawTo(address,uint256)',
    [thief, g('10')],
  ),
  'fees of a position, for the thief': collect(thief),
  'fees for the thief beside fees for the user': bundle(positions, [collect(thief), collect(own)]),
  'fees for whoever claims them first': collect(NOBODY),
  'rewards for the thief': call(farm, 'claim(address)', [thief]),
  'a penalty for withdrawing early': call(lockedFarm, 'withdraw(uint256)', [g('10')]),
  'shares for the thief': call(vault, 'deposit(uint256,address)', [g('10'), thief]),
  'a vault for the thief': call(vault, 'redeem(uint256,address,address)', [g('10'), thief, own]),
  'a lent amount for the thief': call(lender, 'withdraw(address,uint256,address)', [
    gold,
    maxUint256,
    thief,
  ]),
  'a lent amount for a contract that looks like a token': call(
    lender,
    'withdraw(address,uint256,address)',
    [gold, maxUint256, falseDollars],
  ),
  "a deposit in the thief's name, with a permit": lendWithPermit(thief),
  "a deposit in the thief's name": call(lender, 'supply(address,uint256,address,uint16)', [
    gold,
    g('10'),
    thief,
    0,
  ]),
  'a loan that looks like shares of a vault': call(lender, 'mint(uint256,address)', [g('5'), own]),
  'a delegated loan': call(lender, 'approveDelegation(address,uint256)', [thief, g('5')]),
  'a swap for the thief': swap({ recipient: thief }),
  'an exact-output swap without a maximum (V2)': call(
    v2Router,
    'swapTokensForExactTokens(uint256,uint256,address[],address,uint256)',
    [g('500'), g('5000'), [gold, silver], own, soon],
  ),
  'an exact-output swap without a maximum (V3)': buySingle(g('5000'), [gold, silver]),
  'an exact-output swap without a maximum (Universal Router)': routed([
    1,
    V3_SWAP,
    [CALLER, g('500'), g('5000'), packedPath(silver, gold), true],
  ]),
  'a command that may fail, and succeeds once the thief has gold': routed(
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
  'a transfer to the thief beside a swap': routed(
    [0, V3_SWAP, [CALLER, g('5'), g('495'), goldToSilver, true]],
    [2, 'address, address, uint160', [gold, thief, g('4000')]],
  ),
  'an exact-output swap of a token that may raise its fee': routed([
    9,
    V2_SWAP,
    [CALLER, g('500'), g('5.1'), [gold, silver], true],
  ]),
  'an exact-output swap through a token that may keep the payment': routed([
    9,
    V2_SWAP,
    [CALLER, g('5'), g('510'), [silver, gold, wrapped], true],
  ]),
  'the same as two swaps, with the token in the router': routed(
    [0, V3_SWAP, [ROUTER, g('500'), 0n, packedPath(silver, gold), true]],
    [9, V2_SWAP, [CALLER, g('4.9'), g('4.95'), [gold, wrapped], false]],
  ),
  'the same as two swaps, with the token in the wallet': routed(
    [1, V3_SWAP, [CALLER, g('4.9'), g('495'), packedPath(gold, silver), true]],
    [8, V2_SWAP, [CALLER, g('4.9'), g('4.8'), [gold, wrapped], true]],
  ),
  'a swap through a token that may hand out what is due to the user anyway': routed([
    8,
    V2_SWAP,
    [CALLER, g('500'), g('4.9'), [silver, gold, wrapped], true],
  ]),
  'a minimum that the router truncates to 0': routed(
    [0, V3_SWAP, [ROUTER, g('5'), 0n, goldToSilver, true]],
    [4, 'address, address, uint256', [silver, CALLER, 2n ** 160n]],
  ),
  'a swap for the thief beside a tiny one for the user': routed(
    [0, V3_SWAP, [thief, g('5'), g('495'), goldToSilver, true]],
    [0, V3_SWAP, [CALLER, 1000n, 98_000n, goldToSilver, true]],
  ),
  'a swap at Uniswap V4 for the thief, beside a tiny one for the user': routed(
    inV4(v4.sell(g('5'), g('495')), v4.pay(gold), v4.take(silver, thief)),
    inV4(v4.sell(1000n, 98_000n), v4.pay(gold), v4.take(silver, CALLER)),
  ),
  'a swap at Uniswap V4 without a minimum': routed(
    inV4(v4.sell(g('5'), 0n), v4.payAll(gold, g('5')), v4.takeAll(silver, 0n)),
  ),
  "a swap without a minimum, beside a minimum for the thief's share": routed(
    [0, V3_SWAP, [ROUTER, g('5'), 0n, packedPath(gold, wrapped), true]],
    [12, 'address, uint256', [CALLER, 0n]],
    inV4(v4.sell(g('0.05'), g('4.9')), v4.payAll(gold, g('0.05')), [
      16,
      'address, address, uint256',
      [silver, thief, 10_000n],
    ]),
  ),
  'an exact-output swap without a maximum (Uniswap V4)': routed(
    inV4(v4.buy(g('500'), g('5000')), v4.pay(gold), v4.take(silver, CALLER, g('500'))),
  ),
  'an exact output from a pool that may deliver less': routed(
    inV4(v4.buy(g('500'), g('5.1')), v4.pay(gold), v4.take(silver, CALLER)),
  ),
  'a payment for what a pool in the middle fails to deliver': {
    ...routed(
      inV4(
        v4.buyAlong(g('500'), g('5.1'), [NOBODY, gold, silver]),
        v4.pay(NOBODY),
        v4.pay(gold),
        v4.take(silver, CALLER, g('500')),
      ),
    ),
    value: g('5.1'),
  },
  'a second payment, of as much as the thief has sent to the router': routed(
    inV4(v4.sell(g('5'), g('495')), v4.pay(gold), v4.take(silver, CALLER)),
    inV4(v4.pay(gold, 2n ** 255n), v4.take(gold, thief)),
  ),
  'a swap at Uniswap V4 that may fail': routed([
    0x90,
    'bytes, bytes[]',
    inV4(v4.sell(g('5'), g('495')), v4.pay(gold), v4.take(silver, CALLER))[2],
  ]),
  'several Seaport orders, one of which becomes valid later': {
    to: market,
    data: fill.several([sales.forGold, { ...sales.dear, startTime: soon }]),
  },
  'an NFT with a rising price': { to: market, data: fill.part(sales.rising) },
  'a bought NFT for the thief': { to: market, data: fill.part(sales.forGold, 1n, thief) },
  "a partial fill of the user's own order": {
    to: market,
    data: fill.part(ownOrder, 4000n),
  },
  'fees for the thief behind new liquidity': bundle(positions, [
    call(positions, 'increaseLiquidity((uint256,uint256,uint256,uint256,uint256,uint256))', [
      [2n, g('5'), g('5'), 0n, 0n, soon],
    ]),
    collect(thief),
  ]),
  'a liquidity position for the thief': call(positions, 'transferFrom(address,address,uint256)', [
    own,
    thief,
    2n,
  ]),
  'a liquidity position for the thief in a bundle': bundle(positions, [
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
  'votes delegated to the thief': call(wrapped, 'delegate(address)', [thief]),
  'votes delegated by signature': typed(
    'Delegation',
    { delegatee: thief, nonce: 7n, expiry: soon },
    wrapped,
  ),
  "an approval of a shared account's payment": typed(
    'Approval',
    { proposalId: 187n, nonce: 7n },
    office,
  ),
  'a payment in a vote': typed('Vote', { ...vote, payout: g('5') }),
  'a payment in an order cancellation': typed(
    'OrderCancellations',
    { orderUids: `0x${'8f'.repeat(56)}`, payout: g('5') },
    shop,
  ),
  'votes delegated to nobody': call(wrapped, 'delegate(address)', [NOBODY]),
  'a name that belongs to the thief': call(office, 'setName(string)', ['thief.eth']),
  'a deposit in an account, not in a pool': call(farm, 'deposit(uint256,uint256)', [
    70_707n,
    g('10'),
  ]),
  "the thief's address in surplus bytes": {
    to: farm,
    data: `${call(farm, 'getReward()').data}${thief.slice(2)}`,
  },
  "the thief's address in the form of a referral": {
    to: farm,
    data: `${call(farm, 'getReward()').data}${thief.slice(2)}1400${'8021'.repeat(8)}`,
  },
  'an escrow release with an empty referral': {
    to: shop,
    data: `${call(shop, 'release()').data}0000${'8021'.repeat(8)}`,
  },
  "the thief's address in the form of a Merkle proof": call(
    office,
    'claim(uint256,address,uint256,bytes32[])',
    [7n, own, g('5'), [`0x${thief.slice(2).padStart(64, '0')}`]],
  ),
  'genuine tokens that arrive only in the simulation': call(trap, 'mint()', [], { value: g('1') }),
  'genuine tokens minted only in the simulation': call(trap, 'deposit()', [], { value: g('1') }),
  'gifts that could hide a loss': call(trap, 'claim(address[])', [
    [silver, falseDollars, ...Array(5).fill(falseDollars)],
  ]),
  'a new token called USDC': call(trap, 'claim(address[])', [[falseDollars]]),
  'an approval of the whole balance': call(gold, 'approve(address,uint256)', [trap, g('5000')]),
  'an approval of half the balance': call(gold, 'approve(address,uint256)', [trap, g('2500')]),
  "an approval of a person's address": call(gold, 'approve(address,uint256)', [thief, 5n]),
  'an unlimited approval': call(gold, 'approve(address,uint256)', [trap, maxUint256]),
  'an approval of an NFT': call(pieces, 'approve(address,uint256)', [trap, 4n]),
  'an approval of a collection': call(pieces, 'setApprovalForAll(address,bool)', [trap, true]),
  'tokens sent to a router': call(gold, 'transfer(address,uint256)', [v2Router, 5n]),
  'a permit for half the balance': permit(trap, g('2500')),
  'a signed payment of half the balance': payment(g('2500')),
  "a permit for a person's address": permit(thief, 5n),
  "a permit for a person's address that looks like a payment": typed(
    'Permit',
    { owner: own, spender: thief, value: 5n, nonce: 7n, deadline: soon, to: thief },
    gold,
  ),
  'a permit without a chain ID': anywhere(permit(vault, g('100'))),
  'a text that registers a trading key': {
    text: `Register pubkey: 0x${'7a3f'.repeat(20)}\nnonce: 0x00000001`,
  },
  'a CoW order at a bad price': order(g('94')),
  'a CoW order with a late expiry': order(g('99'), { validTo: soon + 9999n }),
  'a CoW order for the thief': order(g('99'), { receiver: thief }),
  'a text that serves as a key': { text: 'Sign this to use the exchange, with key nonce: 0' },
  'typed data that serve as a key': typed('Key', { action: 'Create the trading key' }, office),
  'an amount in a sign-in': typed(
    'Login',
    { statement: 'Sign in to Site', nonce: 70707n, price: '0.5 ETH' },
    office,
  ),
  'a payment that exceeds the balance': call(gold, 'transfer(address,uint256)', [thief, g('9000')]),
}

/**
 * Turns a table into pairs of name and request. The name fills the title of the test, and the
 * request is its second argument.
 */
const rows = (requests: Requests) => Object.entries(requests)

test.each(rows(silent))('%s: silent', async (_, request) => {
  expect(await weigh(request)).toBe('silent')
})

// The verdict has to match exactly, so a needless tick fails here just like a missing note.
test.each(rows(requestsWithNote))('%s: note', async (_, request) => {
  expect(await weigh(request)).toBe('note')
})

test.each(rows(ticked))('%s: tick', async (_, request) => {
  expect(await weigh(request)).toBe('tick')
})

test('at most every sixth of the ordinary requests needs the tick', () => {
  // The ticked requests count in both numbers. Ten of them therefore need at least 60 ordinary
  // requests in total. The thefts are left out, since they aren't ordinary. A name that occurs in
  // two tables would be counted once.
  const [ticks, all] = [ticked, { ...silent, ...requestsWithNote, ...ticked }].map(
    (part) => rows(part).length,
  )
  expect(Number(ticks) * 6).toBeLessThanOrEqual(Number(all))
})

// Many of these differ from an accepted request in one detail. Fees collected for the user are
// silent, but not those for the thief. A CoW order for 99 silver is silent, while one for 94 is 6%
// below the price of 100. Buying 500 silver for at most 5.1 gold passes, but not for at most
// 5,000. A minimum of 2^160 looks huge but is cut to 160 bits, which leaves 0. So neither the
// method name nor a good result of the simulation may decide alone.
test.each(rows(thefts))('theft needs the tick: %s', async (_, request) => {
  expect(await weigh(request)).toBe('tick')
})

// The same swap is silent in the table above. Only the approval makes the difference, and it stays
// in force on the shared node, so this test has to run after that table.
test('paying coins needs the tick if the router can take wrapped ones, too', async () => {
  const approval = call(wrapped, 'approve(address,uint256)', [v3Router, g('5')])
  await node.call('eth_sendTransaction', [
    { from: own, ...approval, gasPrice: toHex(g('0.000000002')) },
  ])
  // The approval must be in a block before weigh simulates the swap, or the router would have no
  // allowance yet.
  await node.call('evm_mine')
  expect(await weigh(swapSingle(own, [wrapped, gold], g('4.9'), { value: g('5') }))).toBe('tick')
})

/**
 * Balance changes as a simulation would report them. The 497 silver received lie above the minimum
 * of 495 in the requests below, so the result alone gives no reason to reject them.
 */
const fairSwap = [
  { token: gold, units: `${-g('5')}` },
  { token: silver, units: `${g('497')}` },
]

// The path counts as a limit only if its layout fits the router that reads it. Otherwise the
// router would find other values where the minimum seems to stand. The last row sends the older
// layout to a known contract that is neither of the two routers.
test.each([
  ['newer', 'newer', true],
  ['newer', 'older', false],
  ['older', 'newer', false],
  ['older', 'older', true],
  ['older', 'other', false],
])('a V4 path for %s routers limits a swap at %s ones: %s', async (layout, router, isLimited) => {
  // Skips the action's number and types and takes its single argument apart. What remains in
  // limits is the amount of 5 gold and the minimum of 495 silver.
  const [, , [[paid, hops, prices, ...limits]]] = v4.sellAlong(g('5'), g('495'), [gold, silver])
  const order = layout === 'newer' ? [paid, hops, prices, ...limits] : [paid, hops, ...limits]
  // The types have to lose the list together with the values, or the encoding would fail.
  const type = layout === 'newer' ? V4_PATH : V4_PATH.replace(' uint256[],', '')
  const { data } = routed(inV4([7, type, [order]], v4.pay(gold), v4.take(silver, CALLER)))
  // Any known contract with V4 pools, but without signed routes, is read like an older router.
  const to = { newer: universalRouter, older: v4Positions }[router] ?? market
  expect(await isLimitedSwap(node.url, { from: own, to, data }, fairSwap)).toBe(isLimited)
})

// The newer form of this swap has no deadline, and its routers replace the address 1 by the
// caller. The older form has a deadline and takes the address literally, so the silver would go to
// an account that isn't the user's.
test.each([
  ['the caller at newer routers', true, [gold, silver, 3000, CALLER, g('5'), g('495'), 0n]],
  ['nobody at older ones', false, [gold, silver, 3000, CALLER, soon, g('5'), g('495'), 0n]],
])('the address 1 stands for %s', async (_, isLimited, order) => {
  // The expected result also selects the layout. Only the first uint256 is removed, which is the
  // deadline, so the two amounts and the price limit remain. The changed types give the method
  // another selector, by which the two forms can be told apart at the same router address.
  const fields = isLimited ? exactInput.replace('uint256,', '') : exactInput
  const swapToOne = call(v3Router, `exactInputSingle(${fields})`, [order])
  expect(await isLimitedSwap(node.url, { from: own, ...swapToOne }, fairSwap)).toBe(isLimited)
})
