/*
 * Picks the name to show for a trader: the first non-empty candidate, and the shortened address as
 * the last resort.
 */
import type { RadarTrader } from '../../api/social'
import { shortAddress } from '../../format/shortAddress'

/**
 * A missing address is treated as an empty string.
 */
const addressOf = ({ address = '' }: RadarTrader) => shortAddress(address, 12)

/** In lists. */
export const rowNameOf = (trader: RadarTrader): string =>
  trader.display || trader.label || addressOf(trader)

/** Where the trader stands alone. */
export const fullNameOf = (trader: RadarTrader): string =>
  trader.socialDisplay || trader.display || addressOf(trader)
