import type { Foreseen } from '../../../workers/chains/foreseen'
import { useSession } from '../../account/session'
import { type CoinPrices, Market } from '../../api/wallet'
import { coinId } from '../../chains/catalogue'
import { holdingRow } from '../../wallet/balances/holdingOf'
import { tokenFacts } from './tokenFacts'

/** In dollars: it may be as much less with the smallest exchanges. */
const SMALL = 1
/** Prices differ a little, and swaps cost. */
const LEAST_SHARE = 0.9

/** By what the wallet's own are worth. */
function heldPrice(chain: string, address = ''): number {
  const row = holdingRow({ address }, chain, useSession.getState().balances)
  return row?.verified && row.usd > 0 ? row.usd / row.amount : 0
}

/** Whether an exchange may bring far less than it takes: the rest could go to somebody else. */
export async function bringsLess(chain: string, changes: Foreseen['changes']): Promise<boolean> {
  const facts = await Promise.all(changes.map(({ token }) => tokenFacts(chain, token)))
  const ids = facts.map(({ isVerified, symbol }) => (isVerified && coinId(symbol)) || '')
  const wanted = [...new Set(ids.filter(Boolean))]
  const prices = await Market.prices(wanted).catch((): CoinPrices => ({}))
  const worth = changes.map(({ token, units }, place) => {
    const count = Number(units) / 10 ** (facts[place]?.decimals ?? 0)
    return count * (prices[ids[place] ?? '']?.usd ?? heldPrice(chain, token))
  })
  const sum = (isMeant: (dollars: number) => boolean) =>
    worth.filter(isMeant).reduce((total, dollars) => total + Math.abs(dollars), 0)
  return sum((dollars) => dollars > 0) < LEAST_SHARE * sum((dollars) => dollars < 0) - SMALL
}
