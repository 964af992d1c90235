import type { Holding } from '../context'
import { valueUsd } from './prices'
import { findToken } from './tokens'

/** Returns the value in dollars. Only the genuine contract has the coin's price. */
export const worthOf = ({ chain, symbol, tokenAddress, amount }: Holding): number =>
  !tokenAddress || findToken(chain, tokenAddress) ? valueUsd(symbol, amount) : 0
