import type { SwapToken } from '../../api/wallet'
import { normalAddress } from '../../chains/tokenKeys'
import { amountLess, compareAmounts, fromBaseUnits, toBaseUnits } from '../../format/amounts'
import { coinDecimals, nativeAddress } from '../swap/tokens'
import type { TradeTarget } from './tokenTarget'

export type Side = 'buy' | 'sell'

const STABLE_COINS = ['USDC', 'USDT']

const isCalled = (symbol: string) => (token: SwapToken) =>
  token.symbol.toUpperCase() === symbol.toUpperCase()

const isAt = (address: string) => (token: SwapToken) =>
  normalAddress(token.address) === normalAddress(address)

/** Returns the page's token as listed by the swap service, or built from the page's data. */
export function baseToken(target: TradeTarget, listed: readonly SwapToken[]): SwapToken {
  const { chain, contract } = target
  const symbol = target.symbol.toUpperCase()
  if (contract !== 'native') {
    const decimals = target.decimals ?? undefined
    const token = { symbol, address: contract, decimals, isNative: false }
    return listed.find(isAt(contract)) ?? token
  }
  const decimals = coinDecimals(chain)
  const native = { symbol, address: nativeAddress(chain), decimals, isNative: true }
  return listed.find((token) => token.isNative) ?? listed.find(isCalled(symbol)) ?? native
}

/**
 * Returns the stablecoin to pay with or to receive: the one with the largest balance, but never the page's own
 * token.
 */
export function stableToken(
  base: SwapToken,
  listed: readonly SwapToken[],
  heldOf: (token: SwapToken) => string = () => '0',
): SwapToken | undefined {
  const others = listed.filter((token) => !isAt(base.address)(token))
  return STABLE_COINS.flatMap((symbol) => others.find(isCalled(symbol)) ?? []).sort((a, b) =>
    compareAmounts(heldOf(b), heldOf(a)),
  )[0]
}

const SHARE_DIGITS = 8

/** Returns a percentage of the available amount. Less than 100% is rounded down to a readable length. */
export function shareOf(available: string, percent: number, reserve = '0'): string {
  if (percent === 100) return amountLess(available, reserve)
  const units = (toBaseUnits(available, SHARE_DIGITS) * BigInt(percent)) / 100n
  return amountLess(fromBaseUnits(units, SHARE_DIGITS), reserve)
}
