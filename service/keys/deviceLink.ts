import { randomUUID } from 'node:crypto'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { text } from '../fields'
import { type Asked, takes } from '../requests'
import { packet } from './packets'
import { BASE } from './wallets'

const LIFE_MS = 10 * 60_000
/** Of one account: keys are long. */
const MOST_LINKS = 5

/** Carries encrypted wallet keys between two devices of one account, and cannot read them. */
export function deviceLink({ app, accounts }: Service) {
  type Link = { userId: number; askedBy: number; expiresAt: number; payload?: string }
  const links = new Map<string, Link>()

  function linkOf(request: Asked<{ id: string }>): Link {
    const { userId } = accounts.session(request)
    const link = links.get(request.params.id)
    if (!link || link.expiresAt < Date.now()) {
      throw new ServiceError(410, '二维码已过期,请重新生成', 'LINK_EXPIRED')
    }
    // Nobody guesses a code, so this tells no stranger anything.
    if (link.userId !== userId) {
      const reason = '两台手机登录的不是同一个账号,请用同一个邮箱登录后再试'
      throw new ServiceError(403, reason, 'LINK_OF_OTHER')
    }
    return link
  }

  app.post(`${BASE}/device-link`, (request) => {
    const { userId, sessionId: askedBy } = accounts.session(request)
    const now = Date.now()
    // A device has one link at a time, the one that its screen shows.
    for (const [id, link] of links) {
      if (link.expiresAt < now || link.askedBy === askedBy) links.delete(id)
    }
    const own = [...links].filter(([, link]) => link.userId === userId)
    if (own[0] && own.length >= MOST_LINKS) links.delete(own[0][0])
    const sessionId = randomUUID()
    links.set(sessionId, { userId, askedBy, expiresAt: now + LIFE_MS })
    return { sessionId }
  })

  const params = { id: text() }
  app.get(`${BASE}/device-link/:id`, takes({ params }), (request) => ({
    payload: linkOf(request).payload,
  }))

  app.post(
    `${BASE}/device-link/:id`,
    takes({ params, body: { payload: packet.min(1) } }),
    (request) => {
      const link = linkOf(request)
      const { payload } = request.body
      // The same comes twice when the first answer got lost.
      if (link.payload && link.payload !== payload) {
        throw new ServiceError(409, '密钥已经发送过,请重新生成二维码', 'LINK_USED')
      }
      link.payload = payload
      return { ok: true }
    },
  )
}
