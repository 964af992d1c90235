/*
 * Sets up compiled exchange and market contracts on an Anvil node and builds call data for them.
 * marketsOf computes the addresses from the maker's account alone, so orders and calls can be
 * prepared before anything is deployed. openMarkets then deploys, approves, fills pools and
 * validates orders, one transaction after another, because the order of deployments decides the
 * addresses. The exported builders only return objects or encoded data and send nothing
 * themselves.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname } from 'node:path'
import {
  type Abi,
  concatHex,
  encodeAbiParameters,
  encodeDeployData,
  encodeFunctionData,
  getContractAddress,
  type Hex,
  keccak256,
  maxUint128,
  maxUint160,
  maxUint256,
  parseAbi,
  parseAbiParameters,
  parseEther,
  toHex,
} from 'viem'
import type { Anvil } from '../../../../service/chains/evm/anvil'

/**
 * ES modules have no require, so this one loads the JSON and CommonJS artifacts synchronously,
 * resolved from this module's location.
 */
const load = createRequire(import.meta.url)
type Compiled = { abi: Abi; bytecode: string }

const v2 = (name: string): Compiled => load(`@uniswap/v2-${name}.json`)
const v3 = (folder: string, name: string): Compiled =>
  load(`@uniswap/v3-${folder}/artifacts/contracts/${name}.sol/${name}.json`)
/**
 * Picks the factory class out of the module's exports. Its static abi and bytecode fields are what
 * Compiled needs.
 */
const seaport = (path: string, name: string): Compiled =>
  load(
    `@opensea/seaport-js/lib/typechain-types/factories/seaport/contracts/${path}${name}__factory.js`,
  )[`${name}__factory`]

/** Reads a contract of Uniswap V4 from TypeScript code, the only place that contains its bytecode. */
const v4Code = (name: string) => {
  const router = dirname(load.resolve('@uniswap/universal-router/package.json'))
  const source = readFileSync(`${router}/typechain/factories/${name}__factory.ts`, 'utf8')
  return /_bytecode =\s+"(\w+)"/.exec(source)?.[1] ?? ''
}

const V2_PAIR = v2('core/build/UniswapV2Pair')
const V2_ROUTER = v2('periphery/build/UniswapV2Router02')
const V3_POOL = v3('core', 'UniswapV3Pool')
export const POSITIONS = v3('periphery', 'NonfungiblePositionManager').abi
export const V3_ROUTER = v3('periphery', 'SwapRouter').abi
const V4_POOLS = {
  abi: parseAbi([
    'constructor(address owner)',
    'function initialize((address, address, uint24, int24, address) pool, uint160 price)',
  ]),
  bytecode: v4Code('PoolManager'),
}
const V4_POSITIONS = {
  abi: parseAbi([
    'constructor(address pools, address permits, uint256 gas, address descriptor, address wrapped)',
    'function modifyLiquidities(bytes actions, uint256 deadline) payable',
  ]),
  bytecode: v4Code('PositionManager'),
}
export const SEAPORT = seaport('', 'Seaport').abi

/**
 * Collects methods of several contracts in one ABI. The two forms of approve differ in their
 * arguments, by which viem picks the overload: two for a token, four for Permit2.
 */
const TOKEN = parseAbi([
  'function approve(address spender, uint256 units)',
  'function approve(address token, address spender, uint160 units, uint48 end)',
  'function deposit()',
  'function mint(address to)',
  'function setApprovalForAll(address spender, bool may)',
])
const SOON = 2n ** 40n
const FEE = 3000
/** The widest range of ticks for this fee. */
const RANGE = { tickLower: -887_220, tickUpper: 887_220 }

/** Returns the addresses, which follow from the order in which `maker` deploys. */
export function marketsOf(maker: Hex) {
  // A created contract's address depends only on the sender and its nonce. openMarkets deploys the
  // V2 factory with nonce 1, the V3 factory with 2 and the V2 router with 3, so the maker must
  // have sent exactly one transaction before. Adding, removing or moving a deployment, or sending
  // another maker transaction in between, shifts the later addresses and requires new numbers
  // here.
  const addressOf = (nonce: bigint) =>
    getContractAddress({ from: maker, nonce }).toLowerCase() as Hex
  return {
    v2Router: addressOf(3n),
    v3Router: addressOf(4n),
    positions: addressOf(5n),
    universalRouter: addressOf(7n),
    market: addressOf(9n),
    /** A copy of the V2 router that is not a known contract. */
    unknownRouter: addressOf(10n),
    v4Positions: addressOf(11n),
  }
}

const NOBODY = `0x${'0'.repeat(40)}` as const
const NOTHING = `0x${'0'.repeat(64)}` as const

type Item = { itemType: number; token: Hex; identifierOrCriteria: bigint } & Record<
  'startAmount' | 'endAmount',
  bigint
>

export const coins = (units: bigint) => tokens(NOBODY, units)
export const tokens = (token: Hex, startAmount: bigint, endAmount = startAmount): Item => {
  // Seaport's item types: 0 is the native coin, 1 is an ERC-20 token, and nft uses 2 for ERC-721.
  // If the start and end amounts differ, the price moves between them over the order's lifetime.
  const itemType = token === NOBODY ? 0 : 1
  return { itemType, token, identifierOrCriteria: 0n, startAmount, endAmount }
}
export const nft = (token: Hex, identifierOrCriteria: bigint): Item => {
  return { itemType: 2, token, identifierOrCriteria, startAmount: 1n, endAmount: 1n }
}

/** Builds a Seaport order that can be filled in part. */
export const orderOf = (offerer: Hex, offer: Item[], price: Item[], endTime = SOON) => ({
  offerer,
  zone: NOBODY,
  offer,
  consideration: price.map((item) => ({ ...item, recipient: offerer })),
  orderType: 1,
  startTime: 0n,
  endTime,
  zoneHash: NOTHING,
  salt: 0n,
  conduitKey: NOTHING,
  totalOriginalConsiderationItems: BigInt(price.length),
})
export type SeaportOrder = ReturnType<typeof orderOf>

/** Fills one part of an order. */
export const advanced = (parameters: SeaportOrder, denominator = 1n) => {
  return { parameters, numerator: 1n, denominator, signature: '0x', extraData: '0x' }
}

/**
 * Flattens an order into Seaport's basic form: one offered NFT, the first consideration item as
 * the price, and the others as fees for additional recipients. The order type also encodes the
 * currency: with orderType 1, a price in coins gives 0 + 1 = 1, and a price in tokens gives 8 + 1
 * = 9.
 */
const asBasic = (order: SeaportOrder) => {
  const [item, price, ...fees] = [order.offer[0], ...order.consideration]
  return {
    ...order,
    considerationToken: price?.token,
    considerationIdentifier: 0n,
    considerationAmount: price?.startAmount,
    offerToken: item?.token,
    offerIdentifier: item?.identifierOrCriteria,
    offerAmount: 1n,
    basicOrderType: 4 * 2 * Number(price?.token !== NOBODY) + order.orderType,
    offererConduitKey: NOTHING,
    fulfillerConduitKey: NOTHING,
    totalOriginalAdditionalRecipients: BigInt(fees.length),
    additionalRecipients: fees.map((fee) => ({
      amount: fee.startAmount,
      recipient: fee.recipient,
    })),
    signature: '0x',
  }
}

export const fill = {
  basic: (order: SeaportOrder) => encode('fulfillBasicOrder_efficient_6GL6yc', [asBasic(order)]),
  whole: (order: SeaportOrder) =>
    encode('fulfillOrder', [{ parameters: order, signature: '0x' }, NOTHING]),
  // Fills 1/denominator of the order, so a denominator of 4 takes 2 of 8 units. Amounts must
  // divide evenly, or Seaport reverts. The zero address as recipient means the caller.
  part: (order: SeaportOrder, denominator = 1n, recipient: Hex = NOBODY) =>
    encode('fulfillAdvancedOrder', [advanced(order, denominator), [], NOTHING, recipient]),
  // Puts each item in a group of its own, so nothing is aggregated across orders. Two orders with
  // one offered item each give [[{0, 0}], [{1, 0}]], written as order and item index. The last
  // argument allows as many fills as there are orders.
  several: (orders: SeaportOrder[]) => {
    const items = (kind: 'offer' | 'consideration') =>
      orders.flatMap((order, orderIndex) =>
        order[kind].map((_, itemIndex) => [{ orderIndex, itemIndex }]),
      )
    const all = orders.map((order) => advanced(order))
    const [offers, prices] = [items('offer'), items('consideration')]
    const last = BigInt(orders.length)
    const args = [all, [], offers, prices, NOTHING, NOBODY, last]
    return encode('fulfillAvailableAdvancedOrders', args)
  },
}
/**
 * Can be declared after fill, because the methods there read it only when they are called.
 */
const encode = (functionName: string, args: unknown[]) =>
  encodeFunctionData({ abi: SEAPORT, functionName, args })

type Accounts = Record<
  'maker' | 'owner' | 'pieces' | 'permits' | 'gold' | 'silver' | 'wrapped',
  Hex
>

/**
 * Deploys the compiled contracts of real exchanges and markets. In their pools, 1 gold costs 100
 * silver or 1 coin. `owner` gets liquidity positions that have earned fees, and has approved all
 * tokens for all routers, except wrapped coins for the V3 router.
 */
export async function openMarkets(node: Anvil, accounts: Accounts, orders: SeaportOrder[]) {
  const { maker, owner, pieces, permits, gold, silver, wrapped } = accounts
  const { v2Router, v3Router, positions, universalRouter, market, unknownRouter } = marketsOf(maker)

  // Sends one transaction and mines a block at once, so that the receipt exists when it is
  // requested. The node must be able to sign for the sender. With a fixed gas limit no estimate is
  // needed, and a revert shows up in the receipt's status, where it stops the setup with the
  // selector of the failed call. A missing recipient creates a contract.
  async function send(from: Hex, to: Hex | undefined, data: Hex, value = 0n) {
    const paid = { value: toHex(value), gas: toHex(15_000_000), gasPrice: toHex(2n * 10n ** 9n) }
    const call = { from, to, data, ...paid }
    const hash = await node.call<Hex>('eth_sendTransaction', [call])
    await node.call('evm_mine')
    type Receipt = { status: Hex; contractAddress: Hex }
    const receipt = await node.call<Receipt>('eth_getTransactionReceipt', [hash])
    if (receipt.status !== '0x1') throw new Error(`Could not call ${data.slice(0, 10)} of ${to}`)
    return receipt.contractAddress
  }
  const call = (from: Hex, to: Hex, abi: Abi, functionName: string, args: unknown[], value = 0n) =>
    send(from, to, encodeFunctionData({ abi, functionName, args }), value)
  async function deploy({ abi, bytecode }: Compiled, ...args: unknown[]) {
    // Some artifacts have the 0x prefix and others don't. Removing it first leaves exactly one in
    // both cases.
    const code: Hex = `0x${bytecode.replace('0x', '')}`
    const address = await send(maker, undefined, encodeDeployData({ abi, bytecode: code, args }))
    return address.toLowerCase() as Hex
  }

  const v2Factory = await deploy(v2('core/build/UniswapV2Factory'), maker)
  const v3Factory = await deploy(v3('core', 'UniswapV3Factory'))
  await deploy(V2_ROUTER, v2Factory, wrapped)
  await deploy(v3('periphery', 'SwapRouter'), v3Factory, wrapped)
  await deploy(v3('periphery', 'NonfungiblePositionManager'), v3Factory, wrapped, maker)
  const v4Pools = await deploy(V4_POOLS, maker)
  // The router doesn't look pools up but derives their addresses from the factory and the hash of
  // the pool's creation code. The hashes must therefore come from the same artifacts that the
  // factories deploy, or swaps would go to addresses without a pool.
  const router = {
    permit2: permits,
    weth9: wrapped,
    v2Factory,
    v3Factory,
    pairInitCodeHash: keccak256(`0x${V2_PAIR.bytecode}`),
    poolInitCodeHash: keccak256(V3_POOL.bytecode as Hex),
    v4PoolManager: v4Pools,
    v3NFTPositionManager: positions,
    v4PositionManager: maker,
    spokePool: maker,
  }
  await deploy(
    load('@uniswap/universal-router/artifacts/contracts/UniversalRouter.sol/UniversalRouter.json'),
    router,
  )
  const conduits = await deploy(seaport('conduit/ConduitController.sol/', 'LocalConduitController'))
  await deploy(seaport('', 'Seaport'), conduits)
  await deploy(V2_ROUTER, v2Factory, wrapped)
  const v4Positions = await deploy(V4_POSITIONS, v4Pools, permits, 0n, maker, wrapped)

  // Covers the wrapped coins that the maker puts in below: 10,000 for each of two V2 pools, up to
  // 11,000 for V3 positions and 10 for a swap, about 31,010 in all.
  await call(maker, wrapped, TOKEN, 'deposit', [], parseEther('50000'))
  const spenders = { [maker]: [v2Router, v3Router, positions] }
  spenders[owner] = [v2Router, v3Router, permits, market, positions, unknownRouter]
  for (const token of [gold, silver, wrapped]) {
    for (const [from, places] of Object.entries(spenders)) {
      for (const place of places) {
        await call(from as Hex, token, TOKEN, 'approve', [place, maxUint256])
      }
    }
    // Permit2 needs two approvals: the loop above lets it move the owner's tokens, and this one
    // lets the Universal Router draw on it.
    await call(owner, permits, TOKEN, 'approve', [token, universalRouter, maxUint160, 0])
  }
  // Must follow the loop, which approves this router for all three tokens.
  await call(owner, wrapped, TOKEN, 'approve', [v3Router, 0n])

  const units = parseEther('10000')
  const addLiquidity = (first: Hex, second: Hex, price: bigint) => {
    // The first deposit sets the price of a V2 pool: 10,000 gold with 1,000,000 silver makes 1
    // gold cost 100 silver. The zeros are minimum amounts.
    const pool = [first, second, units, units * price, 0n, 0n, maker, SOON]
    return call(maker, v2Router, V2_ROUTER.abi, 'addLiquidity', pool)
  }
  await addLiquidity(wrapped, silver, 100n)
  for (const [other, price] of [
    [silver, 100n],
    [wrapped, 1n],
  ] as const) {
    await addLiquidity(gold, other, price)

    const isFirst = BigInt(gold) < BigInt(other)
    const [token0, token1] = isFirst ? [gold, other] : [other, gold]
    const root = price === 1n ? 1n : 10n
    // V3 stores the square root of token1 per token0, times 2^96. At 100 silver per gold the root
    // is 10, so the start is 10 * 2^96 if gold is token0, and 2^96 / 10 if silver is. The tokens
    // are sorted by address because the pool requires it.
    const start = isFirst ? 2n ** 96n * root : 2n ** 96n / root
    const created = [token0, token1, FEE, start]
    await call(maker, positions, POSITIONS, 'createAndInitializePoolIfNecessary', created)
    for (const [recipient, size] of [
      [maker, units],
      [owner, units / 10n],
    ]) {
      const [amount, others] = [size as bigint, (size as bigint) * price]
      const [amount0Desired, amount1Desired] = isFirst ? [amount, others] : [others, amount]
      const range = { token0, token1, fee: FEE, ...RANGE, amount0Desired, amount1Desired }
      const position = { ...range, amount0Min: 0n, amount1Min: 0n, recipient, deadline: SOON }
      // The maker pays for both positions. The recipient only decides who owns the NFT, so the
      // owner gets one of 1,000 gold without spending tokens.
      await call(maker, positions, POSITIONS, 'mint', [position])
    }
    // Swaps of equal worth in both directions leave fees in both tokens and bring the price back
    // close to its start. They must come after the mints, since only liquidity already present
    // earns fees.
    for (const [tokenIn, tokenOut, amountIn] of [
      [gold, other, parseEther('10')],
      [other, gold, parseEther('10') * price],
    ]) {
      const swap = { tokenIn, tokenOut, fee: FEE, recipient: maker, deadline: SOON, amountIn }
      const order = { ...swap, amountOutMinimum: 0n, sqrtPriceLimitX96: 0n }
      await call(maker, v3Router, V3_ROUTER, 'exactInputSingle', [order])
    }
  }
  for (const token of [gold, silver]) {
    await call(maker, token, TOKEN, 'approve', [permits, maxUint256])
    await call(maker, permits, TOKEN, 'approve', [token, v4Positions, maxUint160, 0])
  }
  for (const [first, second, price] of [
    [NOBODY, gold, 1n],
    [gold, silver, 100n],
  ] as const) {
    const { pool, isForward } = v4Pool(first, second)
    const root = price === 1n ? 1n : 10n
    const start = isForward ? 2n ** 96n * root : 2n ** 96n / root
    await call(maker, v4Pools, V4_POOLS.abi, 'initialize', [pool, start])
    // Unlike V3, V4 takes the liquidity itself instead of amounts. Over the full range that is
    // about the root of the product of both amounts: 10,000 gold and 1,000,000 silver give
    // 100,000, which is units * 10.
    const range = [RANGE.tickLower, RANGE.tickUpper, units * root]
    const position = [pool, ...range, maxUint128, maxUint128, maker, '0x']
    const [actions, inputs] = commandList(
      [2, `${V4_POOL}, int24, int24, uint256, uint128, uint128, address, bytes`, position],
      [13, 'address, address', pool.slice(0, 2)],
    )
    const mint = encodeAbiParameters(parseAbiParameters('bytes, bytes[]'), [actions, inputs])
    // The zero address stands for the native coin, which is sent along instead of approved. One
    // coin more than the 10,000 leaves room for rounding.
    const value = first === NOBODY ? units + parseEther('1') : 0n
    await call(maker, v4Positions, V4_POSITIONS.abi, 'modifyLiquidities', [mint, SOON], value)
  }
  await call(maker, pieces, TOKEN, 'setApprovalForAll', [market, true])
  for (const order of orders) {
    await call(maker, pieces, TOKEN, 'mint', [maker])
    // Validation on chain lets others fill the order with an empty signature, as the builders
    // above do. It works without a signature here only if the maker, who sends the call, is also
    // the offerer.
    await call(maker, market, SEAPORT, 'validate', [[{ parameters: order, signature: '0x' }]])
  }
}

/**
 * The types describe the values in ABI notation. commandList joins the bytes into one string and
 * encodes each command's values separately, so both results must keep the same order.
 */
type Command = readonly [byte: number, types: string, values: readonly unknown[]]

/** Encodes commands of the Universal Router, or actions of Uniswap V4. */
export const commandList = (...commands: Command[]) =>
  [
    toHex(Uint8Array.from(commands, ([byte]) => byte)),
    commands.map(([, types, values]) => encodeAbiParameters(parseAbiParameters(types), values)),
  ] as const

/** Encodes a call of the Universal Router. */
export const routerCall = (...commands: Command[]) =>
  encodeFunctionData({
    abi: parseAbi(['function execute(bytes commands, bytes[] inputs, uint256 deadline)']),
    args: [...commandList(...commands), SOON],
  })

export const V4_POOL = '(address, address, uint24, int24, address)'

/** Returns a pool of Uniswap V4, and whether it lists the paid token first. */
export function v4Pool(tokenIn: Hex, tokenOut: Hex) {
  // V4 identifies a pool by its currencies in ascending order. The native coin has address zero
  // and so comes first.
  const isForward = BigInt(tokenIn) < BigInt(tokenOut)
  const pair = isForward ? [tokenIn, tokenOut] : [tokenOut, tokenIn]
  // Ticks of a position must be multiples of the spacing, 60. The limit in RANGE is 14,787 * 60 =
  // 887,220.
  return { isForward, pool: [...pair, FEE, 60, NOBODY] }
}

/** Encodes a path of Uniswap V3, with the fee of each pool between the tokens. */
export const packedPath = (...tokens: Hex[]) =>
  concatHex(tokens.flatMap((token, place) => (place ? [toHex(FEE, { size: 3 }), token] : [token])))
