/*
 * Other parts register a function per place with `add`, and `of` asks them all at once, both for
 * the route and for callers in the service.
 */
import type { MoneyPlace } from '../../src/api/account'
import type { Money, Service } from '../context'

const BASE = '/api/consumer/v1/consumer'
/** The app's request times out after 15 seconds. */
const WAIT_MS = 10_000

/** Collects the account's money from all parts of the service. */
export function money({ app, accounts }: Service): Money {
  const answers = new Map<MoneyPlace, Parameters<Money['add']>[1]>()

  const of = (userId: number) =>
    Promise.all(
      [...answers].map(async ([place, usdOf]) => {
        // The async wrapper also turns a synchronous throw into a rejection. Failures and timeouts
        // both give null, which means unknown, not zero.
        const answer = (async () => usdOf(userId))().catch(() => null)
        const timeout = new Promise<null>((resolve) => setTimeout(resolve, WAIT_MS, null).unref())
        return { place, usd: await Promise.race([answer, timeout]) }
      }),
    )

  app.get(`${BASE}/money`, async (request) => ({
    places: await of(accounts.session(request).userId),
  }))

  return { add: (place, usdOf) => void answers.set(place, usdOf), of }
}
