import type { Foreseen } from '../../../workers/chains/foreseen'
import { useSession } from '../../account/session'
import { type CoinPrices, Market } from '../../api/wallet'
import { coinId } from '../../chains/catalogue'
import { holdingRow } from '../../wallet/balances/holdingOf'
import { tokenFacts } from './tokenFacts'

/** In dollars: prices and fees differ by so much with the smallest exchanges. */
const SMALL = 10

/** By what the wallet's own are worth. */
function heldPrice(chain: string, address = ''): number {
  const row = holdingRow({ address }, chain, useSession.getState().balances)
  return row?.verified && row.usd > 0 ? row.usd / row.amount : 0
}

/** In dollars. Things without a known price count nothing. */
async function worthOf(chain: string, sums: Foreseen['changes']): Promise<number[]> {
  const facts = await Promise.all(sums.map(({ token }) => tokenFacts(chain, token)))
  const ids = facts.map(({ isVerified, symbol }) => (isVerified && coinId(symbol)) || '')
  const wanted = [...new Set(ids.filter(Boolean))]
  const prices = await Market.prices(wanted).catch((): CoinPrices => ({}))
  return sums.map(({ token, units, decimals }, place) => {
    const count = Math.abs(Number(units)) / 10 ** (decimals ?? facts[place]?.decimals ?? 0)
    return count * (prices[ids[place] ?? '']?.usd ?? heldPrice(chain, token))
  })
}

const total = (worth: number[]) => worth.reduce((sum, one) => sum + one, 0)

/**
 * Whether far more went through others' hands than the wallet gives and gets. Then it was no exchange of
 * what it pays, but perhaps one of what it keeps in a contract. What somebody had in his hands whom the call
 * names may never reach the wallet, so only what it gives counts against that.
 */
export async function passesMore(
  chain: string,
  { changes, passes = [], handed = [] }: Pick<Foreseen, 'changes' | 'passes' | 'handed'>,
): Promise<boolean> {
  if (passes.length + handed.length === 0) return false
  const given = changes.filter(({ units }) => units.startsWith('-'))
  const worth = await worthOf(chain, [...changes, ...given, ...passes, ...handed])
  const next = (count: number) => worth.splice(0, count)
  const own = total(next(changes.length))
  const paid = total(next(given.length))
  const passed = next(passes.length)
  return Math.max(0, ...passed) > own + SMALL || Math.max(0, ...worth) > 2 * paid + SMALL
}
