import { type AbiParameter, type Hex, maxUint256, parseAbiParameters } from 'viem'
import { namedValues, type Values } from './callArguments'

const ACTION_LIST = parseAbiParameters('bytes actions, bytes[] inputs')

/**
 * Actions that move tokens, by their byte. An amount of 0 stands for all that the router owes the
 * pools, or the other way round.
 */
const PAYMENTS: Readonly<Record<string, readonly AbiParameter[]>> = {
  '0b': parseAbiParameters('address tokenIn, uint256 maxIn, bool isUserPaying'),
  '0c': parseAbiParameters('address tokenIn, uint256 maxIn'),
  '0e': parseAbiParameters('address tokenOut, address recipientOrCaller, uint256 minOut'),
  '0f': parseAbiParameters('address tokenOut, uint256 minOut'),
  '10': parseAbiParameters('address token, address to, uint256 ownShare'),
}

const order = (fields: string) =>
  parseAbiParameters([
    `(${fields}) order`,
    'struct Pool { address token0; address token1; uint24 fee; int24 spacing; address hook; }',
    'struct Hop { address token; uint24 fee; int24 spacing; address hook; bytes data; }',
  ])

/**
 * Actions that only change what is owed. Newer routers expect minimum prices, too. A pool may
 * deliver less than `exactOut`.
 */
const SWAPS: Readonly<Record<string, (readonly AbiParameter[])[]>> = {
  '06': [
    order('Pool pool, bool isForward, uint128 maxIn, uint128 minOut, bytes data'),
    order('Pool pool, bool isForward, uint128 maxIn, uint128 minOut, uint256 price, bytes data'),
  ],
  '07': [
    order('address tokenIn, Hop[] hops, uint128 maxIn, uint128 minOut'),
    order('address tokenIn, Hop[] hops, uint256[] hopPrices, uint128 maxIn, uint128 minOut'),
  ],
  '08': [
    order('Pool pool, bool isForward, uint128 exactOut, uint128 maxIn, bytes data'),
    order('Pool pool, bool isForward, uint128 exactOut, uint128 maxIn, uint256 price, bytes data'),
  ],
  '09': [
    order('address tokenOut, Hop[] hops, uint128 exactOut, uint128 maxIn'),
    order('address tokenOut, Hop[] hops, uint256[] hopPrices, uint128 exactOut, uint128 maxIn'),
  ],
}

type Swap = {
  pool?: { token0: string; token1: string }
  isForward?: boolean
  tokenIn?: string
  hops?: { token: string }[]
  hopPrices?: bigint[]
  tokenOut?: string
  maxIn: bigint
  minOut?: bigint
}

function pathOf({ pool, isForward, tokenIn, hops = [], tokenOut }: Swap) {
  if (pool) return isForward ? [pool.token0, pool.token1] : [pool.token1, pool.token0]
  return [tokenIn, ...hops.map(({ token }) => token), tokenOut].filter((token) => token)
}

type Limits = { maxIn?: bigint; minOut?: bigint }

/** Returns the most that a swap costs and the least that it yields, by token. */
function limitsByToken(swap: Swap | undefined, hasHopPrices: boolean): Record<string, Limits> {
  if (!swap || (swap.hops && Boolean(swap.hopPrices) !== hasHopPrices)) return {}
  const path = pathOf(swap)
  const [tokenIn = '', tokenOut = ''] = [path[0], path.at(-1)]
  // If a path returned to its first token, a pool on the way could raise the cost.
  if (path.length < 2 || new Set(path).size < path.length) return {}
  return { [tokenIn]: { maxIn: swap.maxIn }, [tokenOut]: { minOut: swap.minOut } }
}

const smallest = (...limits: (bigint | undefined)[]) =>
  limits.reduce<bigint>((least, limit) => (limit && limit < least ? limit : least), maxUint256)

type Payment = Limits & { tokenIn?: string; tokenOut?: string; token?: string }

const tokenOf = ({ tokenIn, tokenOut, token = '' }: Payment) => tokenIn ?? tokenOut ?? token

/**
 * Returns the payments in a list of Uniswap V4 actions, or null if it contains unknown ones. The
 * swap limits a payment, too, if no other one changes what is owed in this token. With
 * `hasHopPrices`, the router expects minimum prices in front of the amounts of a path.
 */
export function v4Payments(data: Hex, hasHopPrices: boolean): Values[] | null {
  const list = namedValues(ACTION_LIST, data) as { actions: Hex; inputs: Hex[] } | null
  if (!list) return null
  const swaps: (Swap | undefined)[] = []
  const payments: Payment[] = []
  for (const [place, input] of list.inputs.entries()) {
    const action = list.actions.slice(2 + 2 * place, 4 + 2 * place)
    const payment = namedValues(PAYMENTS[action], input)
    if (payment) payments.push(payment)
    else if (!SWAPS[action]) return null
    else swaps.push(SWAPS[action].map((fields) => namedValues(fields, input)).find(Boolean) as Swap)
  }
  const swapLimits = swaps.length === 1 ? limitsByToken(swaps[0], hasHopPrices) : {}
  return payments.map((payment) => {
    const { tokenIn, tokenOut, maxIn, minOut } = payment
    const isOnly = payments.filter((other) => tokenOf(other) === tokenOf(payment)).length === 1
    const limits = isOnly ? swapLimits[tokenOf(payment)] : undefined
    if (tokenIn) return { ...payment, maxIn: smallest(maxIn, limits?.maxIn) }
    return tokenOut ? { ...payment, minOut: minOut || limits?.minOut } : payment
  })
}
