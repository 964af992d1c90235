/*
 * Adds a route that stores a signed-in user's report, with the path and the permitted target types
 * chosen by the caller.
 */
import { z } from 'zod'
import type { Service } from '../context'
import { id } from '../fields'
import { takes } from '../requests'

const reportOf = <Target extends string>(targets: readonly Target[]) =>
  takes({
    body: {
      targetType: z.enum(targets),
      targetId: id,
      reason: z.enum(['spam', 'scam', 'abuse', 'illegal', 'other']),
    },
  })

/** Stores reports. Reported posts disappear from the user's own feed. */
export function reports({ app, db, accounts }: Service, path: string, targets: readonly string[]) {
  app.post(path, reportOf(targets), (request) => {
    const { userId } = accounts.session(request)
    const { targetType, targetId, reason } = request.body
    // A report that conflicts with a stored row is skipped without an error, so the sender gets
    // the same answer either way.
    db.run`insert or ignore into social_reports
      values (null, ${userId}, ${targetType}, ${targetId}, ${reason}, ${Date.now()})`
  })
}
