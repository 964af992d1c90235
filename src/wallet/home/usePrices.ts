import { useEffect } from 'react'
import { create } from 'zustand'
import { useSession } from '../../account/session'
import { type CoinPrices, Market } from '../../api/wallet'
import { CG_ID } from '../../chains/catalogue'
import { coinIdOf } from './holdings'

/** Coins of the market list, in this order. */
export const MARKET_COINS = ['BTC', 'ETH', 'SOL', 'BNB', 'XRP', 'DOGE', 'TRX', 'LTC'].map(
  (symbol) => ({ symbol, coinId: CG_ID[symbol] ?? symbol }),
)

type Prices = { prices: CoinPrices; failed: boolean; refresh(): Promise<void> }

/** Prices of the market list and of the wallet's coins. `FreshPrices` updates them. */
export const usePrices = create<Prices>()((set) => ({
  prices: {},
  failed: false,

  async refresh() {
    const heldCoins = useSession.getState().balances.flatMap(({ symbol }) => coinIdOf(symbol) ?? [])
    const ids = new Set([...MARKET_COINS.map(({ coinId }) => coinId), ...heldCoins])
    try {
      const fresh = (await Market.prices([...ids])) ?? {}
      set(({ prices }) => ({
        prices: JSON.stringify(prices) === JSON.stringify(fresh) ? prices : fresh,
        failed: false,
      }))
    } catch {
      set({ failed: true }) // keep the last prices
    }
  },
}))

/**
 * Reloads the prices when the wallet's coins change. A separate component, so that the home tab
 * doesn't render again.
 */
export function FreshPrices() {
  const balances = useSession((session) => session.balances)
  const refresh = usePrices((known) => known.refresh)
  useEffect(() => {
    void refresh()
  }, [balances, refresh])
  return null
}
