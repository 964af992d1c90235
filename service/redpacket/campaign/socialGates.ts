import { randomBytes } from 'node:crypto'
import type { FastifyRequest } from 'fastify'
import type { Service } from '../../context'
import { ServiceError } from '../../errors'
import { flag, maybe, text } from '../../fields'
import { chineseOrEnglish } from '../../language'
import { takes } from '../../requests'
import type { Campaign } from './campaign'
import { followPage, groupPage, joinPage } from './socialPages'

export type SocialGates = ReturnType<typeof socialGates>

const isHandle = (text: string) => /^\w{1,15}$/.test(text)

/**
 * The local service can't ask Telegram or X. Its own pages replace them, where the user declares what the
 * real services would know.
 */
export function socialGates({ app, db, origin }: Service) {
  db.exec(`
    create table if not exists campaign_telegram (
      token text primary key, code text not null,
      user_id integer not null references users on delete cascade,
      status text not null default 'pending');
    create index if not exists campaign_telegram_of on campaign_telegram (user_id, code);
    create table if not exists x_follows (
      handle text not null, target text not null, primary key (handle, target));
    create table if not exists x_accounts (
      user_id integer primary key references users on delete cascade, handle text not null unique);
  `)

  const groupsOf = ({ tg_groups }: Campaign) => JSON.parse(tg_groups) as string[]
  const targetsOf = ({ x_targets }: Campaign) => JSON.parse(x_targets) as string[]

  const follows = (handle: string, targets: string[]) =>
    targets.every(
      (target) =>
        db.row`select 1 from x_follows where handle = ${handle}
          and target = ${target.toLowerCase()}`,
    )

  const handleOf = (userId: number) =>
    db.row<{ handle: string }>`select handle from x_accounts where user_id = ${userId}`?.handle

  const isChinese = ({ headers }: Pick<FastifyRequest, 'headers'>) =>
    chineseOrEnglish(headers) === 'zh'

  app.get(
    '/social/telegram/:name',
    takes({ params: { name: text() }, query: { start: maybe(text()) } }),
    (request, reply) => {
      const { start = '' } = request.query
      const check = db.row<Campaign>`select tg_groups from campaign_telegram
        join campaigns using (code) where token = ${start}`
      const page = check
        ? joinPage(isChinese(request), groupsOf(check), start)
        : groupPage(isChinese(request), request.params.name)
      return reply.type('text/html').send(page)
    },
  )
  app.post('/social/telegram', takes({ body: { token: text(), joined: flag } }), (request) => {
    const { token, joined } = request.body
    db.run`update campaign_telegram set status = ${joined ? 'done' : 'failed'}
      where token = ${token}`
  })

  app.get('/social/x/:name', takes({ params: { name: text() } }), (request, reply) =>
    reply.type('text/html').send(followPage(isChinese(request), request.params.name)),
  )
  app.post('/social/x', takes({ body: { handle: text(), target: text() } }), (request) => {
    const { handle, target } = request.body
    if (!isHandle(handle)) throw new ServiceError(400, '请输入正确的 X 用户名', 'HANDLE')
    db.run`insert or ignore into x_follows values (${handle.toLowerCase()},
      ${target.toLowerCase()})`
  })

  return {
    standing(campaign: Campaign, userId: number | null) {
      const tgGroups = groupsOf(campaign)
      const xTargets = targetsOf(campaign)
      const handle = userId && handleOf(userId)
      const joined =
        userId &&
        db.row`select 1 from campaign_telegram where code = ${campaign.code} and user_id = ${userId}
          and status = 'done'`
      const page = (site: string) => (name: string) =>
        `${origin}/social/${site}/${encodeURIComponent(name)}`
      return {
        needTg: tgGroups.length > 0,
        tgVerified: Boolean(joined),
        tgGroups,
        tgJoinLinks: tgGroups.map(page('telegram')),
        needTwitter: xTargets.length > 0,
        xVerified: Boolean(handle && follows(handle, xTargets)),
        xTargets,
        xLinks: xTargets.map(page('x')),
      }
    },

    verifyX(campaign: Campaign, userId: number, typed: string) {
      const handle = typed.toLowerCase()
      if (!isHandle(handle) || !follows(handle, targetsOf(campaign))) {
        return { ok: false, reason: 'not_following' }
      }
      // Nobody has to prove that an X account is theirs, so an account is only blocked after it was used for
      // a claim.
      const hadShare = db.row`select 1 from x_accounts join campaign_payments using (user_id)
        where handle = ${handle} and user_id <> ${userId} and code = ${campaign.code}`
      if (hadShare) return { ok: false, reason: 'x_taken' }
      db.run`insert or replace into x_accounts values (${userId}, ${handle})`
      return { ok: true }
    },

    startTelegram({ code }: Campaign, userId: number) {
      const token = randomBytes(16).toString('hex')
      db.run`insert into campaign_telegram (token, code, user_id)
        values (${token}, ${code}, ${userId})`
      return { ok: true, token, bot: 'ZelvianBot' }
    },

    telegramStatus(userId: number, token: string) {
      const check = db.row<{ status: string }>`select status from campaign_telegram
        where token = ${token} and user_id = ${userId}`
      return { status: check?.status ?? 'failed' }
    },
  }
}
