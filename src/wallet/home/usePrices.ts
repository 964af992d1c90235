import { useEffect } from 'react'
import { create } from 'zustand'
import { useSession } from '../../account/session'
import { type CoinPrices, Market } from '../../api/wallet'
import { CG_ID } from '../../chains/catalogue'
import { coinIdOf } from './holdings'

/** The market list of the home tab, in its order. */
export const MARKET_COINS = ['BTC', 'ETH', 'SOL', 'BNB', 'XRP', 'DOGE', 'TRX', 'LTC'].map(
  (symbol) => ({ symbol, coinId: CG_ID[symbol] ?? symbol }),
)

type Prices = { prices: CoinPrices; failed: boolean; refresh(): Promise<void> }

/** Prices of the market list and of what the wallet holds. `FreshPrices` asks for them. */
export const usePrices = create<Prices>()((set) => ({
  prices: {},
  failed: false,

  async refresh() {
    const held = useSession.getState().balances.flatMap(({ symbol }) => coinIdOf(symbol) ?? [])
    const ids = new Set([...MARKET_COINS.map(({ coinId }) => coinId), ...held])
    try {
      const fresh = (await Market.prices([...ids])) ?? {}
      set(({ prices }) => ({
        prices: JSON.stringify(prices) === JSON.stringify(fresh) ? prices : fresh,
        failed: false,
      }))
    } catch {
      set({ failed: true }) // the last prices stay
    }
  },
}))

/** New balances may bring new coins. It draws nothing, and so spares the screen another drawing. */
export function FreshPrices() {
  const balances = useSession((session) => session.balances)
  const refresh = usePrices((known) => known.refresh)
  useEffect(() => {
    void refresh()
  }, [balances, refresh])
  return null
}
