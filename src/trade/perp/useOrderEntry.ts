import { useState } from 'react'
import { amountChars } from '../../format/amounts'
import { useClientConfig } from '../../wallet/config/clientConfig'
import type { PerpOrderPreview, PerpSymbol } from '../exchange/records'
import {
  NO_PRICE,
  numberOf,
  type OrderPlan,
  type OrderType,
  orderError,
  partOf,
  plainPrice,
  type Side,
  steppedPrice,
} from './order'
import { showOrderError } from './showOrderError'

const BLANK = { qty: '', price: '', takeProfit: '', stopLoss: '', percent: 0 }
const SLICING = { minutes: '30', slices: '6' }

export type Field = Exclude<keyof typeof BLANK, 'percent'> | keyof typeof SLICING

type First = { side?: Side; type: OrderType; leverage: number }

/** The fields of an order form for perpetuals, and the resulting order. */
export function useOrderEntry(market: PerpSymbol | undefined, markPx: number, first: First) {
  const symbol = market?.symbol ?? ''
  const [side, setSide] = useState<Side>(first.side ?? 'long')
  const [type, setType] = useState(first.type)
  const [leverage, setLeverage] = useState(first.leverage)
  const [reduceOnly, setReduceOnly] = useState(false)
  const [hasTpSl, setHasTpSl] = useState(false)
  const [slicing, setSlicing] = useState(SLICING)
  // Amounts and prices are only valid for one market.
  const [entry, setEntry] = useState({ symbol, ...BLANK })
  const typed = entry.symbol === symbol ? entry : { symbol, ...BLANK }

  const fallback = useClientConfig(({ cfg }) => cfg.perp.maxLeverageFallback)
  /** The exchange can allow an account less leverage than its market has. */
  const [allowed, setAllowed] = useState({ symbol, leverage: 0 })
  const cap = (allowed.symbol === symbol && allowed.leverage) || market?.maxLeverage || fallback
  const usesTpSl = hasTpSl && !reduceOnly && type !== 'twap'
  const order: OrderPlan = {
    symbol,
    side,
    type,
    qty: numberOf(typed.qty),
    price: numberOf(typed.price),
    leverage: Math.max(1, Math.min(leverage, cap)),
    reduceOnly,
    takeProfit: usesTpSl ? numberOf(typed.takeProfit) : 0,
    stopLoss: usesTpSl ? numberOf(typed.stopLoss) : 0,
    minutes: numberOf(slicing.minutes),
    slices: numberOf(slicing.slices),
  }

  function pickPrice(picked: number) {
    setType('limit')
    setEntry({ ...typed, price: plainPrice(picked) })
  }

  return {
    order,
    cap,
    /** Takes over the maximum leverage of a preview. Called while rendering. */
    noteCap(preview: PerpOrderPreview | null) {
      const leverage = preview?.maxLeverage
      if (leverage && leverage !== cap) setAllowed({ symbol, leverage })
    },
    percent: typed.percent,
    /** Value and change handler for a `NumberField`. */
    field: (name: Field) => ({
      value: { ...typed, ...slicing }[name],
      onChange(text: string) {
        const value = amountChars(text)
        if (name in SLICING) setSlicing({ ...slicing, [name]: value.replace(/\D/g, '') })
        else setEntry({ ...typed, [name]: value, ...(name === 'qty' && { percent: 0 }) })
      },
    }),
    enterPart: (percent: number, maxQty: number | null) =>
      setEntry({ ...typed, percent, ...(maxQty && { qty: partOf(maxQty, percent) }) }),
    stepPrice: (direction: 1 | -1) =>
      setEntry({ ...typed, price: steppedPrice(order.price || markPx, direction) }),
    pickPrice,
    /** Continues an order that was begun elsewhere, also for a market that is chosen next. */
    resume: (draft: { symbol: string; qty: string }) => setEntry({ ...BLANK, ...draft }),
    clear: () => setEntry({ symbol, ...BLANK }),
    setSide,
    setType,
    setReduceOnly,
    hasTpSl,
    setHasTpSl,
    setLeverage,
    /** Returns whether an order is valid. Otherwise shows the reason. */
    accepts(order: OrderPlan, maxQty: number | null, onTopUp: () => void): boolean {
      const refusal = orderError(order, maxQty, markPx)
      // The empty field showed the mark price, so it is filled in for the next attempt.
      if (refusal === NO_PRICE && markPx) pickPrice(markPx)
      if (refusal) void showOrderError(refusal, onTopUp)
      return !refusal
    },
  }
}
