/*
 * Feeds the generated moves of tracked traders into the trade book, where they become trades like
 * those of users. A hook first gives each trader a profile. The returned `look` then asks for the
 * moves since the newest stored trade, or of the last 30 days if there is none, and enters them as
 * fills or as changes of coins.
 */
import { DAY } from '../../../src/platform/durations'
import type { Service } from '../../context'
import { coinBySymbol } from '../../wallet/coins'
import { listedTokens } from '../../wallet/tokens'
import { type Amount, listedAmount } from '../swapTrades'
import { MIRROR } from '../tables'
import type { TradeBook } from '../tradeBook'
import { type Move, movesOf, type Trader, traders } from './trackedTraders'

/** The period that the statistics cover. */
const KEPT_MS = 30 * DAY

/** Each coin is traded for dollars on its own chain. */
function amountsOf({ coin, qty, priceUsd }: Move): [coin: Amount, usd: Amount] {
  const homeToken = listedTokens.find(
    ({ address, symbol }) => address === 'NATIVE' && coinBySymbol(symbol) === coin,
  )
  const dollars = listedTokens.find(
    (token) => token.chain === homeToken?.chain && token.symbol === 'USDT',
  )
  const usd = dollars && listedAmount(dollars.chain, dollars.address, qty * priceUsd)
  if (!usd)
    throw new Error(`Users can't buy ${coin.symbol}: expected a chain with this coin and USDT`)
  return [{ coin, chain: usd.chain, contract: 'native', qty }, usd]
}

/** Records the trades of tracked traders since the last call. */
export function watchTraders({ app, db, people }: Service, book: TradeBook) {
  const seed = db.value<string>`select seed from chain_seed`

  function enter(trader: Trader, move: Move) {
    const { at, action, coin, side, qty, priceUsd } = move
    const entry = { userId: MIRROR + trader.id, source: move.key, at, action }
    if (trader.category === 'perp') {
      // A perpetual position moves no coins, so the book gets a fill instead of changes.
      const fill = { account: '', symbol: coin.symbol, side, action, qty, priceUsd, feeUsd: 0 }
      return book.recordFill(entry, fill)
    }
    const [amount, usd] = amountsOf(move)
    // Buying 2 coins for 100 dollars records +2 of the coin and -100 dollars; a sale swaps both
    // signs.
    const sign = side === 'buy' ? 1 : -1
    book.recordChanges(entry, [
      { ...amount, qty: sign * amount.qty },
      { ...usd, qty: -sign * usd.qty },
    ])
  }

  app.addHook('onReady', async () => {
    for (const { id, name } of traders) {
      const userId = MIRROR + id
      const handle = name.toLowerCase().replaceAll(' ', '_')
      // After a restart the handle belongs to the trader already, which doesn't count as taken. If
      // somebody else has it, the ID is added, as in `harbor_fox_1`.
      const isTaken = ![null, userId].includes(people.idOf(handle))
      people.saveExternalProfile({
        userId,
        handle: isTaken ? `${handle}_${id}` : handle,
        displayName: name,
        avatarUrl: null,
        verified: false,
        official: false,
      })
    }
  })

  return function look(now = Date.now()) {
    const last = db.value<number | null>`select max(at) from trades where user_id > ${MIRROR}`
    // All traders share the one time `last`. If only some of their moves were stored, the next
    // call would start after them and lose the rest, so either all are saved or none.
    db.transaction(() => {
      for (const trader of traders) {
        for (const move of movesOf(trader, seed, last ?? now - KEPT_MS, now)) enter(trader, move)
      }
    })()
  }
}
