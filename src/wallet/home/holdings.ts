/*
 * Turns coin symbols into market IDs and works out how much a set of holdings changed in a day.
 * The percentage found under a coin's ID leads back to yesterday's value, and the differences are
 * added up. A symbol without an ID finds no price, so it stays in the total but adds no change.
 */
import type { CoinPrices } from '../../api/wallet'
import { CG_ID } from '../../chains/catalogue'
import type { HoldingGroup } from '../assets/holdingGroups'

/** Market IDs by symbol, case-sensitive. */
export const CG: Readonly<Record<string, string>> = {
  ...CG_ID,
  WBNB: 'wbnb',
  WPOL: 'polygon-ecosystem-token',
  WMATIC: 'polygon-ecosystem-token',
  WAVAX: 'avalanche-2',
  BTCB: 'bitcoin',
  'USDC.e': 'usd-coin',
  USDbC: 'usd-coin',
  BUSD: 'binance-usd',
  FDUSD: 'first-digital-usd',
  LINK: 'chainlink',
  UNI: 'uniswap',
  AAVE: 'aave',
  ARB: 'arbitrum',
  OP: 'optimism',
  CAKE: 'pancakeswap-token',
  CRV: 'curve-dao-token',
  LDO: 'lido-dao',
  GMX: 'gmx',
  SHIB: 'shiba-inu',
  PEPE: 'pepe',
  AERO: 'aerodrome-finance',
}

/** Returns the market ID of a coin or token. */
export function coinIdOf(symbol: string): string | undefined {
  // The exact spelling goes first because uppercasing would miss mixed-case keys such as `USDbC`.
  const name = [symbol, symbol.toUpperCase()].find((name) => Object.hasOwn(CG, name))
  return name && CG[name]
}

/** Returns the change of the holdings in 24 hours. Coins without a price count as unchanged. */
export function dayChange(
  holdings: readonly Pick<HoldingGroup, 'symbol' | 'totalUsd'>[],
  prices: CoinPrices,
  totalUsd: number,
) {
  let change = 0
  for (const { symbol, totalUsd: usd } of holdings) {
    const percent = prices[coinIdOf(symbol) ?? '']?.usd_24h_change
    if (typeof percent !== 'number' || !Number.isFinite(percent)) continue
    // At -5 %, 237.5 today was 237.5 / 0.95 = 250 yesterday, a change of -12.5.
    const yesterday = usd / (1 + percent / 100)
    // At -100 % the division by zero gives NaN or Infinity, which would spoil the sum.
    if (Number.isFinite(yesterday)) change += usd - yesterday
  }
  const base = totalUsd - change
  return { change, percent: base > 0 ? (change / base) * 100 : 0 }
}
