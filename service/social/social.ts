/*
 * Sets up the social part of the service: creates the tables, builds one trade book and hands it
 * to the modules that need it, then starts a periodic look at prices and new trades. The loop and
 * the caller work with that same book, which is returned.
 */
import type { Service } from '../context'
import { runPeriodically } from '../runPeriodically'
import type { Notices } from '../wallet/notices'
import { alerts } from './alerts'
import { badges } from './badges'
import { collectTrades } from './collectTrades'
import { SOCIAL } from './people'
import { posts } from './posts'
import { profileFigures } from './profileFigures'
import { profits } from './profits'
import { reports } from './reports'
import { createTables } from './tables'
import { tradeBook } from './tradeBook'
import { tradeLists } from './tradeLists'
import { shareTrades } from './visibility'

const LOOK_MS = 3000

/** The feed, trades, profits and alerts. Profiles and follows are in people.ts. */
export function social(service: Service, news: Notices) {
  createTables(service.db)
  shareTrades(service.db)
  const book = tradeBook(service)
  posts(service, news, book)
  profits(service, book)
  tradeLists(service)
  profileFigures(service, book)
  badges(service)
  reports(service, `${SOCIAL}/report`, ['post', 'user', 'comment'])

  const watchPrices = alerts(service, news, book)
  const collect = collectTrades(service, book)
  async function look() {
    // The order matters: tellNews runs only after collecting has finished, and a round in which
    // collecting fails ends before it.
    watchPrices()
    await collect()
    book.tellNews()
  }
  runPeriodically(service, LOOK_MS, look, 'Could not update trades and alerts, retrying:')
  return book
}
