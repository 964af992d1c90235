import {
  type AbiParameter,
  decodeFunctionData,
  encodeFunctionData,
  type Hex,
  parseAbi,
  parseAbiParameters,
  toFunctionSelector,
  toHex,
} from 'viem'
import { stablecoinAt } from '../../src/chains/stablecoinAt'
import { COIN_CONTRACTS, normalAddress } from '../../src/chains/tokenKeys'
import { spenderName } from '../../src/wallet/config/knownSpenders'
import { type AssetAmount, assetKey, COINS } from './assets'
import { namedValues, type Values, withoutReferral } from './callArguments'
import { ask, read } from './evmReads'
import type { Call } from './readCall'
import { changeOf, isNft, type SeaportItem } from './seaportItems'
import { sumByAsset } from './simulationResult'
import { v4Payments } from './uniswapV4'

/**
 * Swap methods of known contracts. The names of the arguments say what each one limits:
 *
 * - `maxIn` is the most that the user pays of `tokenIn`, unless `isUserPaying` is false
 * - `minOut` is the least that `recipient` gets of `tokenOut`
 * - a `path` contains both tokens, `pathIn` only the paid one, `pathOut` only the bought one, and
 *   `reversePath` starts with the bought one
 * - an `uncheckedPath` is a `path` whose router relies on its tokens, so a site could put its own token
 *   there, which keeps the payment. Only the first token may be unknown.
 * - an `exactOut` is a `minOut` that the router doesn't compare with the result, so the first token
 *   could reduce the result by charging a fee. That token has to be known, too.
 * - no token means the chain's coin, and no recipient means the caller
 * - a `recipientOrCaller` is a `recipient` of newer routers, for which the address 1 means the caller
 * - with a `priceLimit`, an exact output may be filled in part, and so may any order with odd `flags`
 *
 * Methods that return an amount without checking the balance, such as `unoswap`, don't belong here.
 */
const METHODS = parseAbi([
  // Uniswap V2 and its copies
  'function swapExactTokensForTokens(uint256 maxIn, uint256 minOut, address[] path, address recipient, uint256 deadline)',
  'function swapExactTokensForTokensSupportingFeeOnTransferTokens(uint256 maxIn, uint256 minOut, address[] uncheckedPath, address recipient, uint256 deadline)',
  'function swapTokensForExactTokens(uint256 minOut, uint256 maxIn, address[] path, address recipient, uint256 deadline)',
  'function swapExactETHForTokens(uint256 minOut, address[] pathOut, address recipient, uint256 deadline)',
  'function swapExactETHForTokensSupportingFeeOnTransferTokens(uint256 minOut, address[] uncheckedPath, address recipient, uint256 deadline)',
  'function swapETHForExactTokens(uint256 minOut, address[] pathOut, address recipient, uint256 deadline)',
  'function swapExactTokensForETH(uint256 maxIn, uint256 minOut, address[] pathIn, address recipient, uint256 deadline)',
  'function swapExactTokensForETHSupportingFeeOnTransferTokens(uint256 maxIn, uint256 minOut, address[] pathIn, address recipient, uint256 deadline)',
  'function swapTokensForExactETH(uint256 minOut, uint256 maxIn, address[] pathIn, address recipient, uint256 deadline)',

  // Uniswap V3, with and without a deadline
  'function exactInputSingle((address tokenIn, address tokenOut, uint24 fee, address recipient, uint256 deadline, uint256 maxIn, uint256 minOut, uint160 anyPrice) order)',
  'function exactInputSingle((address tokenIn, address tokenOut, uint24 fee, address recipientOrCaller, uint256 maxIn, uint256 minOut, uint160 anyPrice) order)',
  'function exactInput((bytes path, address recipient, uint256 deadline, uint256 maxIn, uint256 minOut) order)',
  'function exactInput((bytes path, address recipientOrCaller, uint256 maxIn, uint256 minOut) order)',
  'function exactOutputSingle((address tokenIn, address tokenOut, uint24 fee, address recipient, uint256 deadline, uint256 minOut, uint256 maxIn, uint160 priceLimit) order)',
  'function exactOutputSingle((address tokenIn, address tokenOut, uint24 fee, address recipientOrCaller, uint256 minOut, uint256 maxIn, uint160 priceLimit) order)',
  'function exactOutput((bytes reversePath, address recipient, uint256 deadline, uint256 minOut, uint256 maxIn) order)',
  'function exactOutput((bytes reversePath, address recipientOrCaller, uint256 minOut, uint256 maxIn) order)',
  'function swapExactTokensForTokens(uint256 maxIn, uint256 minOut, address[] uncheckedPath, address recipientOrCaller)',
  'function swapTokensForExactTokens(uint256 exactOut, uint256 maxIn, address[] uncheckedPath, address recipientOrCaller)',
  'function sweepToken(address tokenOut, uint256 minOut, address recipient)',
  'function sweepToken(address tokenOut, uint256 minOut)',
  'function unwrapWETH9(uint256 minOut, address recipient)',
  'function unwrapWETH9(uint256 minOut)',
  'function refundETH()',

  // 1inch
  'function swap(address executor, (address tokenIn, address tokenOut, address pool, address recipient, uint256 maxIn, uint256 minOut, uint256 flags) order, bytes permit, bytes data)',
  'function swap(address executor, (address tokenIn, address tokenOut, address pool, address recipient, uint256 maxIn, uint256 minOut, uint256 flags) order, bytes data)',

  // Curve
  'function exchange(address[11] path, uint256[5][5] kinds, uint256 maxIn, uint256 minOut)',
  'function exchange(address[11] path, uint256[5][5] kinds, uint256 maxIn, uint256 minOut, address[5] basePools)',
  'function exchange(address[11] path, uint256[5][5] kinds, uint256 maxIn, uint256 minOut, address[5] basePools, address recipient)',
])

/**
 * Commands of the Universal Router by their byte. Commands that are allowed to fail have other
 * bytes.
 */
const COMMANDS: Readonly<Record<string, readonly AbiParameter[]>> = {
  '00': parseAbiParameters(
    'address recipientOrCaller, uint256 maxIn, uint256 minOut, bytes path, bool isUserPaying',
  ),
  '01': parseAbiParameters(
    'address recipientOrCaller, uint256 minOut, uint256 maxIn, bytes reversePath, bool isUserPaying',
  ),
  '02': parseAbiParameters('address tokenIn, address to, uint160 maxIn'),
  '04': parseAbiParameters('address tokenOut, address recipientOrCaller, uint256 minOut'),
  '05': parseAbiParameters('address token, address to, uint256 ownAmount'),
  '06': parseAbiParameters('address token, address to, uint256 ownShare'),
  '07': parseAbiParameters('address token, address to, uint256 ownShare'),
  '08': parseAbiParameters(
    'address recipientOrCaller, uint256 maxIn, uint256 minOut, address[] uncheckedPath, bool isUserPaying',
  ),
  '09': parseAbiParameters(
    'address recipientOrCaller, uint256 exactOut, uint256 maxIn, address[] uncheckedPath, bool isUserPaying',
  ),
  '0a': parseAbiParameters(
    '((address token, uint160 amount, uint48 end, uint48 nonce) grant, address spender, uint256 deadline) permit, bytes signature',
  ),
  '0b': parseAbiParameters('address to, uint256 ownAmount'),
  '0c': parseAbiParameters('address recipientOrCaller, uint256 minOut'),
}

/** Newer routers expect a minimum price for each pool after the other values of a swap. */
const HOP_PRICES: AbiParameter = { name: 'hopPrices', type: 'uint256[]' }

/** Command of the Universal Router that contains a list of Uniswap V4 actions. */
const V4_COMMAND = '10'

const methods = new Map(METHODS.map((method) => [toFunctionSelector(method), method.inputs]))

/** Methods that execute a list of other calls. */
const BUNDLES = parseAbi([
  'function multicall(bytes[] calls)',
  'function multicall(uint256 deadline, bytes[] calls)',
  'function multicall(bytes32 block, bytes[] calls)',
  'function execute(bytes commands, bytes[] calls)',
  'function execute(bytes commands, bytes[] calls, uint256 deadline)',
])
const bundles = new Map(BUNDLES.map((method) => [toFunctionSelector(method), method.inputs]))

const argumentsOf = (data: string): Hex => `0x${data.slice(10)}`
const selectorOf = (data: string) => data.slice(0, 10) as Hex

/** Returns the named values of each part, or null if one part isn't a known swap method. */
function partsOf(data: string, readV4: (actions: Hex) => Values[] | null): Values[] | null {
  const whole = namedValues(methods.get(selectorOf(data)), argumentsOf(data))
  if (whole) return [whole]
  const bundle = namedValues(bundles.get(selectorOf(data)), argumentsOf(data))
  const calls = bundle?.calls as Hex[] | undefined
  const commands = bundle?.commands as Hex | undefined
  const parts = calls?.flatMap<Values | null>((call, place) => {
    if (commands === undefined) {
      return namedValues(methods.get(selectorOf(call)), argumentsOf(call))
    }
    const command = commands.slice(2 + 2 * place, 4 + 2 * place)
    if (command === V4_COMMAND) return readV4(call)
    const inputs = COMMANDS[command]
    return namedValues(inputs, call) ?? namedValues(inputs && [...inputs, HOP_PRICES], call)
  })
  return parts?.every((part) => part !== null) ? parts : null
}

/** Returns the first and last token. Packed paths and routes have pools between the tokens. */
function endsOf(path: unknown): { first: string; last: string } {
  const isPacked = typeof path === 'string'
  if (isPacked && !/^0x(.{46})+.{40}$/.test(path)) throw new Error('Unreadable path')
  const places = isPacked ? [path.slice(0, 42), `0x${path.slice(-40)}`] : (path as string[])
  const end = places.findIndex((place) => BigInt(place) === 0n) // zeros fill up short routes
  const [first = '', last = first] = [places[0], places.at(end < 0 ? -1 : end - 1)]
  return { first, last }
}

function tokensOf({ uncheckedPath, path = uncheckedPath, reversePath, ...values }: Values) {
  const { pathIn, pathOut, tokenIn, tokenOut } = values
  if (path) return [endsOf(path).first, endsOf(path).last]
  if (reversePath) return [endsOf(reversePath).last, endsOf(reversePath).first]
  return [pathIn ? endsOf(pathIn).first : tokenIn, pathOut ? endsOf(pathOut).last : tokenOut]
}

const isWellKnown = (token: string) =>
  COIN_CONTRACTS.has(normalAddress(token)) || stablecoinAt(token) !== undefined

const CALLER = `0x${'1'.padStart(40, '0')}`

/** Returns the most that a part takes from the user, and the least that it gives. */
function limitsOf(values: Values, wallet: string): AssetAmount[] {
  const { maxIn, exactOut, minOut = exactOut, isUserPaying = true, uncheckedPath = [] } = values
  const { recipientOrCaller = CALLER } = values
  const { recipient = recipientOrCaller === CALLER ? wallet : recipientOrCaller } = values
  const isPartial = values.priceLimit || BigInt((values.flags as bigint) ?? 0) % 2n
  if (isPartial) throw new Error('May be filled in part')
  const isPaid = Boolean(maxIn && isUserPaying)
  const trustedTokens = (uncheckedPath as string[]).slice(exactOut ? 0 : 1, -1)
  const isGuaranteed = trustedTokens.every(isWellKnown)
  const [tokenIn, tokenOut] = tokensOf(values).map((token) =>
    token === undefined || COINS.includes(BigInt(token as string))
      ? undefined
      : String(token).toLowerCase(),
  )
  const isOwn = BigInt(recipient as string) === BigInt(wallet)
  return [
    // Native coins can't exceed the value of the call, which is counted elsewhere.
    ...(isPaid && tokenIn ? [{ token: tokenIn, units: `-${maxIn}` }] : []),
    ...(minOut && isOwn && isGuaranteed ? [{ token: tokenOut, units: `${minOut}` }] : []),
  ]
}

/** The guaranteed amount may differ from the displayed one by the amount divided by this. */
const SLIPPAGE_DIVISOR = 20n

/** Whether the limits of a call guarantee the simulated changes. */
function guarantees(limits: AssetAmount[], changes: AssetAmount[]): boolean {
  const unitsIn = (amounts: AssetAmount[], key: string) =>
    BigInt(amounts.find((amount) => assetKey(amount) === key)?.units ?? 0)
  const combined = sumByAsset(limits)
  return (
    combined.some(({ units }) => !units.startsWith('-')) &&
    [...new Set([...combined, ...changes].map(assetKey))].every((key) => {
      const simulated = unitsIn(changes, key)
      const difference = simulated - unitsIn(combined, key)
      // A limit that is better than the simulation was misread.
      return (
        difference >= 0n &&
        difference * SLIPPAGE_DIVISOR <= (simulated < 0n ? -simulated : simulated)
      )
    })
  )
}

/**
 * The first Universal Router, whose protection against reentrancy we couldn't verify. Without one,
 * a token in the path could change the maximum of a swap.
 */
const UNLOCKED_ROUTER = '0xef1c6e67703c7bd7107eed8303fbe6ec2554bf6b'

/**
 * Whether a router may take this token from the wallet. Uniswap V3 uses the sent coins instead of wrapped ones,
 * but a token in the path can remove them from the router before the payment.
 */
async function canTake(node: string, router: string, wallet: string, token: bigint) {
  const address = toHex(token, { size: 20 })
  const [allowance, balance] = await Promise.all([
    read(node, address, 'allowance(address,address)', wallet, router),
    read(node, address, 'balanceOf(address)', wallet),
  ])
  return allowance !== 0n && balance !== 0n
}

/** Whether a known contract makes a swap whose cost and result the call itself limits. */
export async function isLimitedSwap(
  node: string,
  { from, to = '', data = '', value = 0n }: Call,
  changes: AssetAmount[],
): Promise<boolean> {
  if (!spenderName(to) || to.toLowerCase() === UNLOCKED_ROUTER) return false
  try {
    const [v4Pools, domain, wrapped] = await Promise.all([
      ask(node, to, 'poolManager()'),
      ask(node, to, 'eip712Domain()'),
      value ? ask(node, to, 'WETH9()') : 0n,
    ])
    // Universal Routers with signed routes (2.1 and later) also expect minimum prices.
    const hasHopPrices = domain !== 0n
    // Routers without V4 pools use the same byte for other commands.
    const readV4 = (actions: Hex) => (v4Pools ? v4Payments(actions, hasHopPrices) : null)
    const parts = partsOf(withoutReferral(data.toLowerCase()), readV4) ?? []
    const partLimits = parts.flatMap((part) => limitsOf(part, from))
    const paidTokens = partLimits
      .filter(({ units }) => units.startsWith('-'))
      .map(({ token = '' }) => BigInt(token))
    // Another payment could buy a token that the site controls.
    const paysSeveral = new Set([...paidTokens, ...(value ? [wrapped] : [])]).size > 1
    if (paysSeveral && parts.some(({ uncheckedPath }) => uncheckedPath)) return false
    const limits = sumByAsset(partLimits)
    const usesCoins = wrapped !== 0n && !(await canTake(node, to, from, wrapped))
    const isPaidInCoins = ({ token = '', units }: AssetAmount) =>
      usesCoins && BigInt(token) === wrapped && units.startsWith('-') && value + BigInt(units) >= 0n
    const paid = { units: String(-value) }
    return guarantees([paid, ...limits.filter((limit) => !isPaidInCoins(limit))], changes)
  } catch {
    return false // unreadable calls have no limits
  }
}

/** Seaport methods that fill a single order. */
const PURCHASES = parseAbi([
  'struct Item { uint8 itemType; address token; uint256 identifierOrCriteria; uint256 startAmount; uint256 endAmount; }',
  'struct Price { uint8 itemType; address token; uint256 identifierOrCriteria; uint256 startAmount; uint256 endAmount; address recipient; }',
  'struct Order { address offerer; address zone; Item[] offer; Price[] consideration; uint8 orderType; uint256 startTime; uint256 endTime; bytes32 zoneHash; uint256 salt; bytes32 conduitKey; uint256 priceCount; }',
  'struct SignedOrder { Order parameters; bytes signature; }',
  'struct PartialOrder { Order parameters; uint120 numerator; uint120 denominator; bytes signature; bytes extraData; }',
  'struct Fee { uint256 amount; address recipient; }',
  'struct Choice { uint256 order; uint8 side; uint256 index; uint256 identifier; bytes32[] proof; }',
  'struct BasicOrder { address considerationToken; uint256 considerationIdentifier; uint256 considerationAmount; address offerer; address zone; address offerToken; uint256 offerIdentifier; uint256 offerAmount; uint8 basicOrderType; uint256 startTime; uint256 endTime; bytes32 zoneHash; uint256 salt; bytes32 offererConduitKey; bytes32 fulfillerConduitKey; uint256 feeCount; Fee[] additionalRecipients; bytes signature; }',
  'function fulfillOrder(SignedOrder order, bytes32 conduitKey)',
  'function fulfillAdvancedOrder(PartialOrder order, Choice[] choices, bytes32 conduitKey, address recipient)',
  'function fulfillBasicOrder(BasicOrder order)',
  'function fulfillBasicOrder_efficient_6GL6yc(BasicOrder order)',
])

/** Basic orders of this type and above sell an NFT. */
const FIRST_SALE = 16
/** Order type of contracts that generate the items while the order is filled. */
const CONTRACT_ORDER = 4

type Purchase = {
  seller: string
  offer: readonly SeaportItem[]
  price: readonly SeaportItem[]
  recipient?: string
  /** Numerator and denominator of a partial fill. */
  share?: readonly [bigint, bigint]
}

function purchaseIn(data: Hex): Purchase {
  const call = decodeFunctionData({ abi: PURCHASES, data })
  if (encodeFunctionData({ abi: PURCHASES, ...call } as never) !== data) {
    throw new Error('Unusual encoding')
  }
  if (call.functionName === 'fulfillOrder' || call.functionName === 'fulfillAdvancedOrder') {
    const [order, , , recipient] = call.args
    const { offerer: seller, offer, consideration: price, orderType } = order.parameters
    if (orderType === CONTRACT_ORDER) throw new Error('Contract order')
    const share = 'numerator' in order ? ([order.numerator, order.denominator] as const) : undefined
    return { seller, offer, price, recipient, share }
  }
  const [order] = call.args
  if (order.basicOrderType >= FIRST_SALE) throw new Error('Sale')
  const route = Math.floor(order.basicOrderType / 4)
  const item = (itemType: number, token: string, identifierOrCriteria: bigint, units: bigint) => {
    return { itemType, token, identifierOrCriteria, startAmount: units, endAmount: units }
  }
  const prices = [order.considerationAmount, ...order.additionalRecipients.map((fee) => fee.amount)]
  return {
    seller: order.offerer,
    offer: [item(2 + (route % 2), order.offerToken, order.offerIdentifier, order.offerAmount)],
    price: prices.map((units) => item(route < 2 ? 0 : 1, order.considerationToken, 0n, units)),
  }
}

/** Whether a call fills a single Seaport order that limits its cost and result. */
export function isPurchase(
  { from, to = '', data = '', value = 0n }: Call,
  changes: AssetAmount[],
): boolean {
  if (!spenderName(to)) return false
  try {
    const { seller, offer, price, recipient, share } = purchaseIn(
      withoutReferral(data.toLowerCase()) as Hex,
    )
    // Filling a part of the user's own order is as good as signing it: anybody may fill the rest.
    if (BigInt(seller) === BigInt(from) || price.some(isNft)) return false
    const [part, whole] = share ?? [1n, 1n]
    const scaled = ({ units, ...asset }: AssetAmount) => {
      return { ...asset, units: String((BigInt(units) * part) / whole) }
    }
    const isForOwn = !recipient || [0n, BigInt(from)].includes(BigInt(recipient))
    return guarantees(
      [
        { units: String(-value) },
        ...price
          .map((item) => changeOf(item, true))
          .filter(({ token }) => token)
          .map(scaled),
        ...(isForOwn ? offer.map((item) => changeOf(item, false)).map(scaled) : []),
      ],
      changes,
    )
  } catch {
    return false
  }
}
