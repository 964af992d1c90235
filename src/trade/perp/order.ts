import { decimalText, fromBaseUnits, parseAmount, toBaseUnits } from '../../format/amounts'
import { osdexOrder, osdexTrigger, osdexTwap } from '../exchange/orders'

export type Side = 'long' | 'short'
export type OrderType = 'limit' | 'market' | 'twap'

/** An order as the user means it. */
export type Order = {
  symbol: string
  /** "long" buys and "short" sells, also when that closes a position of the other side. */
  side: Side
  type: OrderType
  /** In the market's asset. */
  qty: number
  /** Of limit orders. */
  price: number
  leverage: number
  reduceOnly: boolean
  /** Trigger prices for the new position; 0 for none. */
  takeProfit: number
  stopLoss: number
  /** Of orders in slices. */
  minutes: number
  slices: number
}

export const numberOf = (typed: string) => Number(parseAmount(typed) ?? 0)

export const opposite = (side: Side): Side => (side === 'long' ? 'short' : 'long')

/** What the order does: closing a short position is a purchase, not a long position. */
export function directionOf({ side, reduceOnly }: Pick<Order, 'side' | 'reduceOnly'>): string {
  if (reduceOnly) return side === 'long' ? '平空' : '平多'
  return side === 'long' ? '做多' : '做空'
}

/** Prices move between the question and the order. */
const MAX_QTY_SLACK = 1.0001

/** What is wrong with an order, or null. `maxQty` is null while unknown. */
export function refusalOf(order: Order, maxQty: number | null): string | null {
  const { type, qty, price, minutes, slices, reduceOnly } = order
  if (!(qty > 0)) return '请输入有效数量'
  if (reduceOnly && maxQty === 0) return '没有可平的仓位'
  if (maxQty && qty > maxQty * MAX_QTY_SLACK) {
    return reduceOnly ? '超出持仓数量' : '保证金不足,超出可开数量'
  }
  if (type === 'limit' && !(price > 0)) return '请输入委托价格'
  const isSliced = slices >= 2 && slices <= 100 && minutes * 60 >= slices
  return type === 'twap' && !isSliced ? '请填写有效的时长与份数' : null
}

/** A limit this far from the mark is more often a slip than a wish. */
export const isFarOff = ({ type, price }: Order, markPx = 0) =>
  type === 'limit' && markPx > 0 && Math.abs(price - markPx) / markPx > 0.1 + 1e-9

const DECIMALS = 6

/** A part of a quantity as text for a field; cut, so that it is never more than there is. */
export const partOf = (qty: number, percent: number): string =>
  fromBaseUnits(
    (toBaseUnits(decimalText(qty.toPrecision(15)) ?? '0', DECIMALS) * BigInt(percent)) / 100n,
    DECIMALS,
  )

/** A price for a field: without a sign between the thousands. */
export const plainPrice = (price: number) => decimalText(Number(price.toPrecision(12))) ?? ''

/** The next price up or down: a thousandth of it, in two digits. */
export function steppedPrice(price: number, direction: 1 | -1): string {
  const step = price ? Math.max(0.0001, Number((price * 0.001).toPrecision(2))) : 0.01
  return plainPrice(Math.max(0, price + direction * step))
}

/** The usual steps up to the highest leverage of a market. */
export const leverageSteps = (steps: number[], cap: number): number[] => [
  ...steps.filter((step) => step < cap),
  cap,
]

/** Answers whether the position got the guards that were asked for. */
export async function placeOrder(order: Order): Promise<boolean> {
  const { symbol, type, qty, leverage, reduceOnly, takeProfit, stopLoss } = order
  const side = order.side === 'long' ? 'buy' : 'sell'
  if (type === 'twap') {
    const { minutes, slices } = order
    const durationSec = minutes * 60
    await osdexTwap({ symbol, side, totalQty: qty, durationSec, slices, leverage, reduceOnly })
    return true
  }
  const price = type === 'limit' ? order.price : undefined
  await osdexOrder({ symbol, side, qty, type, price, reduceOnly, leverage })
  if (reduceOnly || !(takeProfit > 0 || stopLoss > 0)) return true
  try {
    await osdexTrigger({ symbol, posSide: order.side, tp: takeProfit, sl: stopLoss })
    return true
  } catch {
    return false // the order stands, and the user must hear that nothing guards it
  }
}
