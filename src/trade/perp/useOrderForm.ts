import AsyncStorage from '@react-native-async-storage/async-storage'
import { useEffect, useState } from 'react'
import { amountChars } from '../../format/amounts'
import { cc } from '../../wallet/config/clientConfig'
import type { PerpOrderPreview } from '../exchange/records'
import {
  entryOf,
  numberOf,
  type Order,
  type OrderType,
  opposite,
  partOf,
  plainPrice,
  type Side,
  steppedPrice,
} from './order'
import type { Account } from './useAccount'
import type { Markets } from './useMarkets'
import { usePreview } from './usePreview'

const LAST_LEVERAGE = 'osdex_last_leverage'

const BLANK = { qty: '', price: '', takeProfit: '', stopLoss: '', percent: 0 }
const SLICING = { minutes: '30', slices: '6' }

export type Field = Exclude<keyof typeof BLANK, 'percent'> | keyof typeof SLICING

/** The order panel's entries, and what they come to. */
export function useOrderForm(markets: Markets, { account, positions, isLoggedIn }: Account) {
  const { symbol, market, markPx = 0 } = markets
  const [closes, setCloses] = useState(false)
  const [side, setSide] = useState<Side>('long')
  const [type, setType] = useState<OrderType>('limit')
  const [hasGuards, setHasGuards] = useState(false)
  const [slicing, setSlicing] = useState(SLICING)
  const [wantedLeverage, setWantedLeverage] = useState(cc().perp.defaultLeverage)
  // Amounts and prices mean nothing in another market.
  const [entry, setEntry] = useState({ symbol, ...BLANK })
  const typed = entry.symbol === symbol ? entry : { symbol, ...BLANK }

  useEffect(() => {
    AsyncStorage.getItem(LAST_LEVERAGE).then(
      (stored) => {
        const leverage = Math.round(Number(stored))
        if (leverage >= 1) setWantedLeverage(leverage)
      },
      () => {}, // the same as never stored
    )
  }, [])

  const cap = market?.maxLeverage || cc().perp.maxLeverageFallback
  const guards = hasGuards && !closes && type !== 'twap'
  const order: Order = {
    symbol,
    side,
    type,
    qty: numberOf(typed.qty),
    price: numberOf(typed.price),
    leverage: Math.max(1, Math.min(wantedLeverage, cap)),
    reduceOnly: closes,
    takeProfit: guards ? numberOf(typed.takeProfit) : 0,
    stopLoss: guards ? numberOf(typed.stopLoss) : 0,
    minutes: numberOf(slicing.minutes),
    slices: numberOf(slicing.slices),
  }
  /** Null while unknown. */
  const available = account?.available ?? null
  // The most that can be opened does not depend on the quantity.
  const preview = usePreview(isLoggedIn && !closes, { ...order, qty: 0 }, available ?? undefined)

  const price = type === 'limit' && order.price ? order.price : markPx
  const entryPx = entryOf({ ...order, price }, markPx)
  const affordable =
    entryPx > 0 && available !== null ? (available * order.leverage) / entryPx : null
  const position = positions?.find((held) => held.symbol === symbol)
  const held = positions && (position?.qty ?? 0)
  const maxQty = closes ? held : (openable(preview) ?? affordable)

  /** The exchange reckons with the price of the moment; a limit order takes the margin of its own. */
  function openable(preview: PerpOrderPreview | null): number | null {
    const { maxQty = null, maxNotional } = preview ?? {}
    return type === 'limit' && maxNotional && entryPx > 0 ? maxNotional / entryPx : maxQty
  }

  return {
    order,
    typed: { ...typed, ...slicing },
    enter(field: Field, text: string) {
      const value = amountChars(text)
      if (field in SLICING) setSlicing({ ...slicing, [field]: value.replace(/\D/g, '') })
      else setEntry({ ...typed, [field]: value, ...(field === 'qty' && { percent: 0 }) })
    },
    fillPart: (percent: number) =>
      setEntry({ ...typed, percent, ...(maxQty && { qty: partOf(maxQty, percent) }) }),
    stepPrice: (direction: 1 | -1) =>
      setEntry({ ...typed, price: steppedPrice(order.price || markPx, direction) }),
    pickPrice(picked: number) {
      setType('limit')
      setEntry({ ...typed, price: plainPrice(picked) })
    },
    clear: () => setEntry({ symbol, ...BLANK }),
    setCloses,
    setType,
    setSide,
    hasGuards,
    setHasGuards,
    cap,
    setLeverage(leverage: number) {
      setWantedLeverage(leverage)
      AsyncStorage.setItem(LAST_LEVERAGE, String(leverage)).catch(() => {}) // asked again next time
    },
    available,
    maxQty,
    margin: (order.qty * price) / order.leverage,
    /** The most that a press of this side can mean, as far as it is known for sure. */
    limitFor(pressed: Side): number | null {
      if (closes) return positions && (position?.side === opposite(pressed) ? position.qty : 0)
      return pressed === side ? openable(preview) : null
    },
  }
}

export type OrderForm = ReturnType<typeof useOrderForm>
