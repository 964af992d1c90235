import { formatUnits, parseUnits } from 'viem'
import type { Movement } from '../context'
import type { Order } from '../trade/swap/order'
import { comparable } from './base'
import { isPiece } from './collectibles/pieces'
import { findToken } from './tokens'

/** Larger than the supply of any real token. */
const UNLIMITED_FROM = 1e20

/** Placeholder symbol of contract calls that moved no token. */
export const CALL = 'CALL'

/** Maximum decimals of a token. */
const MAX_DECIMALS = 18

/** A transaction as the history and notices show it. Amounts are decimal texts. */
export type Description = {
  chain: string
  tx_hash: string
  direction: string
  category: string
  from_address: string
  to_address: string
  token_symbol: string
  /** Empty for the chain's own coin. */
  token_address?: string
  /** Whether the token is the genuine one with its symbol. */
  token_verified?: boolean
  amount_raw: string
  /** The received side of a swap. */
  to_token_symbol: string | null
  to_amount_raw: string | null
  created_at: string
  block_time: string | null
  status: string
  legs?: Leg[]
  approve_token?: string
  approve_spender?: string
  approve_amount?: string
}

type Leg = { direction: 'in' | 'out'; symbol: string; amount: string; contract: string | null }

type Change = Pick<Movement, 'symbol' | 'tokenAddress'> & { amount: string }

/** Returns the balance changes of an owner's addresses, by token. */
export function changesOf(movements: Movement[], ownAddresses: Set<string>) {
  const changes = new Map<string, { symbol: string; units: bigint }>()
  for (const { from, to, tokenAddress, symbol, amount, approval } of movements) {
    if (approval) continue
    const units = parseUnits(amount, MAX_DECIMALS)
    const change = changes.get(tokenAddress) ?? { symbol, units: 0n }
    if (ownAddresses.has(comparable(to))) change.units += units
    if (ownAddresses.has(comparable(from))) change.units -= units
    changes.set(tokenAddress, change)
  }
  return [...changes]
    .filter(([, { units }]) => units !== 0n)
    .map(
      ([tokenAddress, { symbol, units }]): Change => ({
        tokenAddress,
        symbol,
        amount: formatUnits(units, MAX_DECIMALS),
      }),
    )
}

/**
 * Returns both sides of a swap, or null for other transactions. Returned change doesn't count as
 * sold.
 */
function swapOf(
  movements: Movement[],
  ownAddresses: Set<string>,
): { sold: Change; bought: Change } | null {
  const changes = changesOf(movements, ownAddresses)
  const sold = changes.find(({ amount }) => amount.startsWith('-'))
  const bought = changes.find(({ amount }) => !amount.startsWith('-'))
  if (changes.length !== 2 || !sold || !bought) return null
  return { sold: { ...sold, amount: sold.amount.slice(1) }, bought }
}

/**
 * Describes a transaction from its owner's point of view. For a cross-chain swap, `order` contains
 * the second half.
 */
export function describeTransaction(
  movements: Movement[],
  ownAddresses: Set<string>,
  order?: Order | null,
): Description {
  const directionOf = (movement: Movement) =>
    ownAddresses.has(comparable(movement.from)) ? 'out' : 'in'
  const transfers = movements.filter((movement) => !movement.approval)
  const main = transfers.find((movement) => directionOf(movement) === 'out') ?? movements[0]
  if (!main) throw new Error('Expected a transaction with transfers')
  const at = new Date(main.at).toISOString()
  const approval = transfers.length === 0 ? main.approval : undefined
  const direction = directionOf(main)
  const isCall = direction === 'out' && Number(main.amount) === 0
  const swap = main.status === 'failed' ? null : swapOf(movements, ownAddresses)
  const bought =
    swap?.bought ??
    (order && {
      symbol: order.bought.symbol,
      amount: formatUnits(order.boughtUnits, order.bought.decimals),
    })
  const isSwap = Boolean(bought)
  const exchange = order && order.sold.chain !== order.bought.chain ? 'bridge' : 'swap'
  const token = swap?.sold.tokenAddress ?? main.tokenAddress
  return {
    chain: main.chain,
    tx_hash: main.hash,
    direction: isSwap ? 'out' : direction,
    category: isSwap ? exchange : approval || isCall ? 'contract' : direction,
    from_address: main.from,
    to_address: main.to,
    token_symbol: swap?.sold.symbol ?? (approval ? 'APPROVE' : isCall ? CALL : main.symbol),
    token_address: token,
    token_verified: !token || isPiece(token) || Boolean(findToken(main.chain, token)),
    amount_raw: swap?.sold.amount ?? (approval ? '0' : main.amount),
    to_token_symbol: bought?.symbol ?? null,
    to_amount_raw: bought?.amount ?? null,
    created_at: at,
    block_time: main.status === 'pending' ? null : at,
    status: main.status,
    ...(transfers.length > 1 && {
      legs: transfers.map((movement) => ({
        direction: directionOf(movement),
        symbol: movement.symbol,
        amount: movement.amount,
        contract: movement.tokenAddress || null,
      })),
    }),
    ...(approval && {
      approve_token: main.symbol,
      approve_spender: approval.spender,
      approve_amount: Number(approval.amount) > UNLIMITED_FROM ? 'unlimited' : approval.amount,
    }),
  }
}
