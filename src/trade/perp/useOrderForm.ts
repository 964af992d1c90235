import AsyncStorage from '@react-native-async-storage/async-storage'
import { useEffect } from 'react'
import { cc } from '../../wallet/config/clientConfig'
import { costOf, entryOf, openableOf, opposite, type Side } from './order'
import type { Account } from './useAccount'
import type { Markets } from './useMarkets'
import { useOrderEntry } from './useOrderEntry'
import { usePreview } from './usePreview'

const LAST_LEVERAGE = 'osdex_last_leverage'

/** The fields of the order panel, with costs and limits for the user's account. */
export function useOrderForm(markets: Markets, { account, positions, isLoggedIn }: Account) {
  const { symbol, market, markPx = 0 } = markets
  const entry = useOrderEntry(market, markPx, {
    type: 'limit',
    leverage: cc().perp.defaultLeverage,
  })
  const { order, setLeverage } = entry
  const { side, reduceOnly: closes } = order

  useEffect(() => {
    AsyncStorage.getItem(LAST_LEVERAGE).then(
      (stored) => {
        const leverage = Math.round(Number(stored))
        if (leverage >= 1) setLeverage(leverage)
      },
      () => {}, // the default leverage stays
    )
  }, [setLeverage])

  /** Null while unknown. */
  const available = account?.available ?? null
  // The limit doesn't depend on the quantity.
  const preview = usePreview(isLoggedIn && !closes, { ...order, qty: 0 }, available ?? undefined)
  entry.noteCap(preview)
  const openable = openableOf(order, markPx, preview)

  const { notional, margin } = costOf(order, markPx, preview)

  const entryPx = entryOf(order, markPx)
  const affordable =
    entryPx > 0 && available !== null ? (available * order.leverage) / entryPx : null
  const position = positions?.find((candidate) => candidate.symbol === symbol)
  const positionQty = positions ? (position?.qty ?? 0) : null
  // After a deposit, the limit of the empty account is outdated.
  const known = preview?.isOld ? openable || null : openable
  const maxQty = closes ? positionQty : (known ?? affordable)

  return {
    ...entry,
    setLeverage(leverage: number) {
      setLeverage(leverage)
      AsyncStorage.setItem(LAST_LEVERAGE, String(leverage)).catch(() => {}) // the next start then uses the default
    },
    available,
    maxQty,
    fillPart: (percent: number) => entry.enterPart(percent, maxQty),
    margin,
    fee: preview?.takerFeeBps ? (notional * preview.takerFeeBps) / 10_000 : null,
    /** Returns the maximum quantity for a side, or null if it isn't known for sure. */
    limitFor(pressed: Side): number | null {
      if (closes) return position && position.side !== opposite(pressed) ? 0 : positionQty
      return pressed === side && !preview?.isOld ? openable : null
    },
  }
}

export type OrderForm = ReturnType<typeof useOrderForm>
