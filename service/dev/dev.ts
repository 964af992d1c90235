import { z } from 'zod'
import { mailbox } from '../account/mailbox'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { address, amount, maybe, text, whole } from '../fields'
import { takes } from '../requests'
import { type Notices, notice } from '../wallet/notices'
import { fault, faults } from './faults'
import type { DevSettings } from './settings'

/** Endpoints for development and tests. The service only listens on the loopback address. */
export function dev(service: Service, settings: DevSettings, news: Notices) {
  const { app, db } = service
  const mails = mailbox(db)
  const plannedFaults = faults(app)

  app.get('/dev/mail', takes({ query: { to: maybe(text(254)) } }), (request) =>
    mails.to(request.query.to),
  )

  app.post('/dev/fault', takes({ body: fault }), (request) => {
    plannedFaults.plan(request.body)
  })
  app.delete('/dev/fault', () => {
    plannedFaults.clear()
  })
  app.post('/dev/release', () => {
    plannedFaults.release()
  })

  app.post(
    '/dev/fund',
    takes({ body: { chain: text(40), address, token: maybe(address), amount } }),
    async (request) => {
      await service.chains.fund(request.body)
      return { ok: true }
    },
  )

  app.post(
    '/dev/set',
    takes({ body: { key: text(), value: z.unknown().optional() } }),
    (request) => {
      const { key, value } = request.body
      settings.set(key, value)
      return { ok: true }
    },
  )

  const notices = takes({ body: { to: text(254), notice, times: maybe(whole(1000)) } })
  app.post('/dev/notice', notices, (request) => {
    const { to, notice, times = 1 } = request.body
    const user = db.row<{ id: number }>`select id from users where email = ${to.toLowerCase()}`
    if (!user) throw new ServiceError(404, '用户不存在', 'NO_USER')
    for (let count = 0; count < times; count += 1) news.add(user.id, notice)
  })
}
