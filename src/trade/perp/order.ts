import { decimalText, fromBaseUnits, parseAmount, toBaseUnits } from '../../format/amounts'
import { osdexOrder, osdexTrigger, osdexTwap } from '../exchange/orders'
import type { PerpOrderPreview } from '../exchange/records'

export type Side = 'long' | 'short'
export type OrderType = 'limit' | 'market' | 'twap'

/** An order as the user means it. */
export type OrderPlan = {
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
export function directionOf({ side, reduceOnly }: Pick<OrderPlan, 'side' | 'reduceOnly'>): string {
  if (reduceOnly) return side === 'long' ? '平空' : '平多'
  return side === 'long' ? '做多' : '做空'
}

/** Prices move between the question and the order. */
const MAX_QTY_SLACK = 1.0001

/** The price that an order names; the mark stands for a price that is still to be entered. */
const priceOf = ({ type, price }: OrderPlan, markPx: number) =>
  type === 'limit' && price ? price : markPx

/** The price at which an order opens its position, as far as it can be told; else 0. */
export function entryOf(order: OrderPlan, markPx: number): number {
  const price = priceOf(order, markPx)
  if (!markPx) return price
  return order.side === 'long' ? Math.min(price, markPx) : Math.max(price, markPx)
}

/** What an order is worth, and what it takes. */
export function costOf(order: OrderPlan, markPx: number, preview: PerpOrderPreview | null) {
  // The exchange reckons with the price of the moment; a limit order has its own.
  const byExchange = order.type === 'limit' ? null : preview
  const notional = byExchange?.notional ?? order.qty * priceOf(order, markPx)
  return {
    notional,
    margin: byExchange?.initMargin ?? notional / order.leverage,
    fee: preview?.estFee ?? null,
  }
}

/** The largest quantity that the exchange would open; null while it has not said. */
export function openableOf(order: OrderPlan, markPx: number, preview: PerpOrderPreview | null) {
  const { maxQty = null, maxNotional } = preview ?? {}
  const entryPx = entryOf(order, markPx)
  return order.type === 'limit' && maxNotional && entryPx > 0 ? maxNotional / entryPx : maxQty
}

/** Guards on the wrong side of the entry would close the position at once, or never guard it. */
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

/** What is wrong with an order, or null. `maxQty` is null while unknown, `markPx` then 0. */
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

/** A limit this far from the mark is more often a slip than a wish. */
export const isFarFromMarket = ({ type, price }: OrderPlan, markPx = 0) =>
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

/** Whether the position that an order opens shall have a take-profit or a stop-loss. */
export const wantsTpSl = ({ type, reduceOnly, takeProfit, stopLoss }: OrderPlan) =>
  type !== 'twap' && !reduceOnly && (takeProfit > 0 || stopLoss > 0)

/** Answers whether the position got the guards that were asked for. */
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
    const guards = { symbol, posSide: order.side, tp: takeProfit, sl: stopLoss }
    await osdexTrigger({ ...guards, orderId: type === 'limit' ? placed?.id : null })
    return true
  } catch {
    return false // the order stands, and the user must hear that nothing guards it
  }
}
