import { mailbox } from '../account/mailbox'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import type { Notice, Notices } from '../wallet/notices'
import { type Fault, faults } from './faults'
import type { DevSettings } from './settings'

/** Developer addresses. Like everything here they answer on the loopback address only. */
export function dev(service: Service, settings: DevSettings, news: Notices) {
  const { app, db } = service
  const mails = mailbox(db)
  const disturbances = faults(app)

  app.get<{ Querystring: { to?: string } }>('/dev/mail', (request) => mails.to(request.query.to))

  app.post<{ Body: Partial<Fault> }>('/dev/fault', (request) => {
    disturbances.plan(request.body ?? {})
    return { ok: true }
  })
  app.delete('/dev/fault', () => {
    disturbances.clear()
    return { ok: true }
  })

  app.post<{ Body: { chain: string; address: string; token?: string; amount: string | number } }>(
    '/dev/fund',
    async (request) => {
      const { chain, address, token, amount } = request.body ?? {}
      if (!chain || !address || !/^\d+(\.\d+)?$/.test(String(amount))) {
        throw new ServiceError(400, '请求参数有误', 'BAD_GIFT')
      }
      await service.chains.fund({ chain, address, token, amount: String(amount) })
      return { ok: true }
    },
  )

  app.post<{ Body: { key: string; value?: unknown } }>('/dev/set', (request) => {
    const { key, value } = request.body ?? {}
    if (!key) throw new ServiceError(400, '请求参数有误', 'BAD_SETTING')
    settings.set(key, value)
    return { ok: true }
  })

  app.post<{ Body: { to?: string; notice?: Notice; times?: number } }>('/dev/notice', (request) => {
    const { to = '', notice, times = 1 } = request.body ?? {}
    const user = db.prepare('select id from users where email = ?').get(to.toLowerCase()) as
      | { id: number }
      | undefined
    if (!user || !notice?.box || !notice.kind || !notice.title) {
      throw new ServiceError(400, '请求参数有误', 'BAD_NOTICE')
    }
    for (let count = 0; count < times; count += 1) news.add(user.id, notice)
    return { ok: true }
  })
}
