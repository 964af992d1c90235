import type { Service } from '../context'
import { ServiceError } from '../errors'
import { text } from '../fields'
import { type Asked, takes } from '../requests'
import { pending } from './pending'
import { BASE } from './wallets'

/** All of an account's keys: each is less than 1 kB. */
const payload = text(400_000).min(1)

/** Carries encrypted wallet keys between two devices of one account, and cannot read them. */
export function deviceLink({ app, accounts }: Service) {
  /** A device has one at a time, the one that its screen shows. */
  const links = pending<{ userId: number; payload?: string }>(1)

  function linkOf(request: Asked<{ id: string }>) {
    const { userId } = accounts.session(request)
    const link = links.get(request.params.id)
    if (!link) throw new ServiceError(410, '二维码已过期,请重新生成', 'LINK_EXPIRED')
    // Nobody guesses a code, so this tells no stranger anything.
    if (link.userId !== userId) {
      const reason = '两台手机登录的不是同一个账号,请用同一个邮箱登录后再试'
      throw new ServiceError(403, reason, 'LINK_OF_OTHER')
    }
    return link
  }

  app.post(`${BASE}/device-link`, (request) => {
    const { userId, sessionId } = accounts.session(request)
    return { sessionId: links.add({ userId }, sessionId) }
  })

  const params = { id: text() }
  app.get(`${BASE}/device-link/:id`, takes({ params }), (request) => ({
    payload: linkOf(request).payload,
  }))

  app.post(`${BASE}/device-link/:id`, takes({ params, body: { payload } }), (request) => {
    const link = linkOf(request)
    const { payload } = request.body
    // The same comes twice when the first answer got lost.
    if (link.payload && link.payload !== payload) {
      throw new ServiceError(409, '密钥已经发送过,请重新生成二维码', 'LINK_USED')
    }
    link.payload = payload
  })
}
