import type { Foreseen } from '../../../workers/chains/foreseen'
import { type CoinPrices, Market } from '../../api/wallet'
import { coinId } from '../../chains/catalogue'
import { tokenFacts } from './tokenFacts'

/** In dollars: prices and fees differ by so much with the smallest exchanges. */
const SMALL = 10

/**
 * Whether far more went through others' hands than the wallet gives and gets. Then it was no exchange of
 * what it pays, but perhaps one of what it keeps in a contract. Things without a known price count nothing.
 */
export async function passesMore(
  chain: string,
  { changes, passes = [] }: Pick<Foreseen, 'changes' | 'passes'>,
): Promise<boolean> {
  if (passes.length === 0) return false
  const sums = [...passes, ...changes]
  const facts = await Promise.all(sums.map(({ token }) => tokenFacts(chain, token)))
  const ids = facts.map(({ isVerified, symbol }) => (isVerified && coinId(symbol)) || '')
  const wanted = [...new Set(ids.filter(Boolean))]
  const prices = await Market.prices(wanted).catch((): CoinPrices => ({}))
  const worth = sums.map(({ units, decimals }, place) => {
    const count = Math.abs(Number(units)) / 10 ** (decimals ?? facts[place]?.decimals ?? 0)
    return count * (prices[ids[place] ?? '']?.usd ?? 0)
  })
  const own = worth.slice(passes.length).reduce((sum, one) => sum + one, 0)
  return Math.max(...worth.slice(0, passes.length)) > own + SMALL
}
