import { decimalText, fromBaseUnits, parseAmount, toBaseUnits } from '../../format/amounts'
import { osdexOrder, osdexTrigger, osdexTwap } from '../exchange/orders'
import type { PerpOrderPreview } from '../exchange/records'

export type Side = 'long' | 'short'
export type OrderType = 'limit' | 'market' | 'twap'

/** An order as the user entered it. */
export type OrderPlan = {
  symbol: string
  /** "long" buys and "short" sells, even if that closes a position. */
  side: Side
  type: OrderType
  /** Quantity in the market's asset. */
  qty: number
  /** Only for limit orders. */
  price: number
  leverage: number
  reduceOnly: boolean
  /** Trigger prices for the new position; 0 for none. */
  takeProfit: number
  stopLoss: number
  /** Only for TWAP orders. */
  minutes: number
  slices: number
}

export const numberOf = (typed: string) => Number(parseAmount(typed) ?? 0)

export const opposite = (side: Side): Side => (side === 'long' ? 'short' : 'long')

/** Names what an order does. A purchase that closes a short position opens no long one. */
export function directionOf({ side, reduceOnly }: Pick<OrderPlan, 'side' | 'reduceOnly'>): string {
  if (reduceOnly) return side === 'long' ? '平空' : '平多'
  return side === 'long' ? '做多' : '做空'
}

/** The price may move before the order is sent. */
const MAX_QTY_SLACK = 1.0001

/** Returns the order's price, or the mark price while the field is empty. */
const priceOf = ({ type, price }: OrderPlan, markPx: number) =>
  type === 'limit' && price ? price : markPx

/** Returns the expected entry price, or 0 if unknown. */
export function entryOf(order: OrderPlan, markPx: number): number {
  const price = priceOf(order, markPx)
  if (!markPx) return price
  return order.side === 'long' ? Math.min(price, markPx) : Math.max(price, markPx)
}

/** Returns the value, the margin and the fee of an order. */
export function costOf(order: OrderPlan, markPx: number, preview: PerpOrderPreview | null) {
  // The exchange calculates with the current price, but a limit order has its own.
  const byExchange = order.type === 'limit' ? null : preview
  const notional = byExchange?.notional ?? order.qty * priceOf(order, markPx)
  return {
    notional,
    margin: byExchange?.initMargin ?? notional / order.leverage,
    fee: preview?.estFee ?? null,
  }
}

/** Returns the largest quantity that the exchange would open, or null if unknown. */
export function openableOf(order: OrderPlan, markPx: number, preview: PerpOrderPreview | null) {
  const { maxQty = null, maxNotional } = preview ?? {}
  const entryPx = entryOf(order, markPx)
  return order.type === 'limit' && maxNotional && entryPx > 0 ? maxNotional / entryPx : maxQty
}

/** Checks the trigger prices. On the wrong side of the entry price, they would close the position at once. */
function tpSlError(order: OrderPlan, markPx: number): string | null {
  const { side, takeProfit, stopLoss } = order
  const entry = entryOf(order, markPx)
  const gain = (price: number) => (side === 'long' ? price - entry : entry - price)
  if (!entry || ((!takeProfit || gain(takeProfit) > 0) && (!stopLoss || gain(stopLoss) < 0))) {
    return null
  }
  return side === 'long'
    ? '做多时,止盈价须高于开仓价,止损价须低于开仓价'
    : '做空时,止盈价须低于开仓价,止损价须高于开仓价'
}

export const NO_MARGIN = '保证金不足,超出可开数量'
export const NO_PRICE = '请输入委托价格'

/** Returns what is wrong with an order, or null. While unknown, `maxQty` is null and `markPx` is 0. */
export function orderError(order: OrderPlan, maxQty: number | null, markPx = 0): string | null {
  const { type, qty, price, minutes, slices, reduceOnly } = order
  if (!(qty > 0)) return '请输入有效数量'
  if (reduceOnly && maxQty === 0) return '没有可平的仓位'
  if (maxQty !== null && qty > maxQty * MAX_QTY_SLACK) {
    return reduceOnly ? '超出持仓数量' : NO_MARGIN
  }
  if (type === 'limit' && !(price > 0)) return NO_PRICE
  const isSliced = slices >= 2 && slices <= 100 && minutes * 60 >= slices
  if (type === 'twap') return isSliced ? null : '请填写有效的时长与份数'
  return tpSlError(order, markPx)
}

/** A limit price this far from the mark price is probably a typing error. */
export const isFarFromMarket = ({ type, price }: OrderPlan, markPx = 0) =>
  type === 'limit' && markPx > 0 && Math.abs(price - markPx) / markPx > 0.1 + 1e-9

const DECIMALS = 6

/** Returns a percentage of a quantity as text, rounded down. */
export const partOf = (qty: number, percent: number): string =>
  fromBaseUnits(
    (toBaseUnits(decimalText(qty.toPrecision(15)) ?? '0', DECIMALS) * BigInt(percent)) / 100n,
    DECIMALS,
  )

/** Formats a price for an input field, without thousands separators. */
export const plainPrice = (price: number) => decimalText(Number(price.toPrecision(12))) ?? ''

/** Returns the next higher or lower price, about a thousandth away. */
export function steppedPrice(price: number, direction: 1 | -1): string {
  const step = price ? Math.max(0.0001, Number((price * 0.001).toPrecision(2))) : 0.01
  return plainPrice(Math.max(0, price + direction * step))
}

/** Returns the usual steps up to the market's maximum leverage. */
export const leverageSteps = (steps: number[], cap: number): number[] => [
  ...steps.filter((step) => step < cap),
  cap,
]

/** Whether the order has a take-profit or stop-loss price. */
export const wantsTpSl = ({ type, reduceOnly, takeProfit, stopLoss }: OrderPlan) =>
  type !== 'twap' && !reduceOnly && (takeProfit > 0 || stopLoss > 0)

/** Places an order, and returns whether its take-profit and stop-loss orders were accepted. */
export async function placeOrder(order: OrderPlan): Promise<boolean> {
  const { symbol, type, qty, leverage, reduceOnly, takeProfit, stopLoss } = order
  const side = order.side === 'long' ? 'buy' : 'sell'
  if (type === 'twap') {
    const { minutes, slices } = order
    const durationSec = minutes * 60
    await osdexTwap({ symbol, side, totalQty: qty, durationSec, slices, leverage, reduceOnly })
    return true
  }
  const price = type === 'limit' ? order.price : undefined
  const placed = await osdexOrder({ symbol, side, qty, type, price, reduceOnly, leverage })
  if (!wantsTpSl(order)) return true
  try {
    const triggers = { symbol, posSide: order.side, tp: takeProfit, sl: stopLoss }
    await osdexTrigger({ ...triggers, orderId: type === 'limit' ? placed?.id : null })
    return true
  } catch {
    return false // the order was accepted, but the user has to set both again
  }
}
