import { useCallback, useEffect, useState } from 'react'
import { useSession } from '../../account/session'
import { type CoinPrices, Market } from '../../api/wallet'
import { coinIdOf } from './holdings'

/** The market list of the home tab, in its order. */
export const MARKET_COINS = [
  { symbol: 'BTC', coinId: 'bitcoin' },
  { symbol: 'ETH', coinId: 'ethereum' },
  { symbol: 'SOL', coinId: 'solana' },
  { symbol: 'BNB', coinId: 'binancecoin' },
  { symbol: 'XRP', coinId: 'ripple' },
  { symbol: 'DOGE', coinId: 'dogecoin' },
  { symbol: 'TRX', coinId: 'tron' },
  { symbol: 'LTC', coinId: 'litecoin' },
]

/** Prices of the market list and of what the wallet holds. `FreshPrices` asks for them. */
export function usePrices() {
  const [prices, setPrices] = useState<CoinPrices>({})
  const [failed, setFailed] = useState(false)

  const fetchPrices = useCallback(async () => {
    const held = useSession.getState().balances.flatMap(({ symbol }) => coinIdOf(symbol) ?? [])
    const ids = new Set([...MARKET_COINS.map(({ coinId }) => coinId), ...held])
    try {
      const fresh = (await Market.prices([...ids])) ?? {}
      setPrices((known) => (JSON.stringify(known) === JSON.stringify(fresh) ? known : fresh))
      setFailed(false)
    } catch {
      setFailed(true) // the last prices stay
    }
  }, [])

  return { prices, failed, fetchPrices }
}

/** New balances may bring new coins. It draws nothing, and so spares the screen another drawing. */
export function FreshPrices({ fetchPrices }: { fetchPrices: () => Promise<void> }) {
  const balances = useSession((session) => session.balances)
  useEffect(() => {
    void fetchPrices()
  }, [balances, fetchPrices])
  return null
}
