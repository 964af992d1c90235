import type { Holding } from '../context'
import { valueUsd } from './prices'
import { findToken } from './tokens'

/** In dollars. A token counts as its coin only at the address where the real one lives. */
export const worthOf = ({ chain, symbol, tokenAddress, amount }: Holding): number =>
  !tokenAddress || findToken(chain, tokenAddress) ? valueUsd(symbol, amount) : 0
