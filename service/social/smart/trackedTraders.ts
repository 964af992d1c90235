import { createHash } from 'node:crypto'
import { HOUR } from '../../../src/platform/durations'
import { type Coin, coinBySymbol } from '../../wallet/coins'
import { priceAt } from '../../wallet/prices'

/**
 * Generates fictitious traders and trades, because the local service has no real ones. The trades depend only
 * on the time and the seed of the data folder, and use local prices.
 */

export type Category = 'perp' | 'meme' | 'spot'

export type Trader = {
  id: number
  name: string
  label: 'kol' | 'smart_money'
  category: Category
  chain: string
  /** Average amount of a trade, in dollars. */
  size: number
  /** Probability of a profitable trade. */
  skill: number
}

type Row = [name: string, category: Category, chain: string, size: number, skill: number]

const rows: Row[] = [
  ['Harbor Fox', 'perp', 'ARBITRUM', 42_000, 0.72],
  ['Night Ledger', 'perp', 'ARBITRUM', 15_000, 0.61],
  ['Quiet Tide', 'perp', 'ARBITRUM', 88_000, 0.66],
  ['Copper Lane', 'perp', 'ARBITRUM', 6_500, 0.58],
  ['Mira on Margin', 'perp', 'ARBITRUM', 21_000, 0.64],
  ['Paper Lantern', 'meme', 'ETH', 3_200, 0.7],
  ['Frog Season', 'meme', 'ETH', 1_400, 0.57],
  ['Dogwood', 'meme', 'ETH', 5_800, 0.65],
  ['Lucky Teapot', 'meme', 'ETH', 900, 0.6],
  ['Juno Finds Gems', 'meme', 'ETH', 2_600, 0.62],
  ['North Pier', 'spot', 'ETH', 34_000, 0.68],
  ['Slow Compass', 'spot', 'BSC', 12_000, 0.63],
  ['Cedar Vault', 'spot', 'SOL', 27_000, 0.7],
  ['Blue Orchard', 'spot', 'AVALANCHE', 8_000, 0.59],
  ['Theo Reads Charts', 'spot', 'SOL', 4_500, 0.61],
]
/** Traders with the label "KOL" (key opinion leader). */
const LEADERS = ['Mira on Margin', 'Juno Finds Gems', 'Theo Reads Charts']

export const traders: readonly Trader[] = rows.map(
  ([name, category, chain, size, skill], index) => ({
    id: index + 1,
    name,
    label: LEADERS.includes(name) ? 'kol' : 'smart_money',
    category,
    chain,
    size,
    skill,
  }),
)

const coinsOf = (symbols: string) =>
  symbols.split(' ').flatMap((symbol) => coinBySymbol(symbol) ?? [])
/** Only coins that users can buy as well. The local chains have no meme coins, so small coins replace them. */
const choices: Record<Category, Coin[]> = {
  perp: coinsOf('BTC ETH SOL DOGE XRP LINK'),
  meme: coinsOf('MNT CELO POL'),
  spot: coinsOf('ETH BNB SOL AVAX TRX'),
}

export type Move = {
  /** Identifies the trade among all trades of the trader. */
  key: string
  at: number
  coin: Coin
  side: 'buy' | 'sell'
  action: string
  qty: number
  priceUsd: number
}

/** Returns a pseudo-random number between 0 and 1 that depends only on the text. */
const chanceOf = (words: string) =>
  createHash('sha256').update(words).digest().readUInt32BE() / 2 ** 32

/** Returns all trades of a trader in a period, oldest first. */
export function movesOf(trader: Trader, seed: string, after: number, until: number): Move[] {
  const length = (8 + 16 * chanceOf(`${seed} ${trader.id}`)) * HOUR
  const moves: Move[] = []
  for (let round = Math.floor(after / length); round * length < until; round++) {
    moves.push(...roundOf(trader, seed, round, length))
  }
  return moves.filter(({ at }) => at > after && at <= until)
}

/** Generates the trades of one position, from the first purchase to the last sale. */
function roundOf(trader: Trader, seed: string, round: number, length: number): Move[] {
  const { id, category, skill, size } = trader
  const chance = (what: string) => chanceOf(`${seed} ${id} ${round} ${what}`)
  const moment = (from: number, what: string) =>
    Math.floor((round + from + 0.15 * chance(what)) * length)
  const opened = moment(0.05, 'open')
  const closed = moment(0.8, 'close')

  // Skilled traders know future prices, which the local market can calculate.
  const growth = (coin: Coin) => priceAt(coin, closed) / priceAt(coin, opened) - 1
  const isRight = chance('luck') < skill
  const [first, second] = ['first', 'second'].map(
    (what) => choices[category][Math.floor(chance(what) * choices[category].length)] as Coin,
  ) as [Coin, Coin]
  const isPerp = category === 'perp'
  const coin = isPerp || growth(first) > growth(second) === isRight ? first : second
  const isLong = !isPerp || growth(coin) > 0 === isRight

  const bought = (size * (0.5 + chance('size'))) / priceAt(coin, opened)
  const steps: [at: number, share: number][] = [[opened, 1]]
  if (chance('more') < 0.5) steps.push([moment(0.3, 'add'), 0.5])
  if (chance('less') < 0.4) steps.push([moment(0.55, 'trim'), -0.6])
  steps.push([closed, -1])

  let held = 0
  return steps.map(([at, share], index) => {
    const priceUsd = priceAt(coin, at)
    const isLast = index === steps.length - 1
    const qty = isLast ? held : Number((Math.abs(share) * bought).toFixed(6))
    const opens = share > 0
    held += opens ? qty : -qty
    const spot = opens ? (index ? 'buy' : 'first_buy') : isLast ? 'clear' : 'sell'
    const perp = `${opens ? 'open' : 'close'}_${isLong ? 'long' : 'short'}`
    return {
      key: `${round}:${index}`,
      at,
      coin,
      side: opens === isLong ? 'buy' : 'sell',
      action: isPerp ? perp : spot,
      qty,
      priceUsd,
    }
  })
}
