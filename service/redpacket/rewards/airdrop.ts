import type { FastifyRequest } from 'fastify'
import { tokenUnits } from '../../chains/catalogue'
import type { Service } from '../../context'
import { ServiceError } from '../../errors'
import { text } from '../../fields'
import { inBothFields, inLanguage, monthIn, readerLanguage } from '../../language'
import { TREASURY } from '../../payouts/purse'
import { takes } from '../../requests'
import { runPeriodically } from '../../runPeriodically'
import { BASE } from '../../wallet/base'
import { valueUsd } from '../../wallet/prices'
import { type Season, seasonOf, seasonsAt } from './seasons'

const ROUND_MS = 5000

/**
 * Participants get one point, and one more for each friend who signs up during the season. After the end, the
 * pool is shared by points.
 */
export function airdrop(service: Service) {
  const { app, db, accounts, payouts, wallets } = service
  // Participants without a reward belong to a season that hasn't been paid out yet.
  db.exec(`create table if not exists airdrop_participants (
    season text not null, user_id integer not null references users on delete cascade,
    reward text, primary key (season, user_id))`)

  type Participant = { userId: number; reward: string | null; points: number }
  const participantsOf = ({ code, startsAt, endsAt }: Season) =>
    db.rows<Participant>`select user_id as userId, reward, 1 + (
      select count(*) from invitees where inviter_id = airdrop_participants.user_id
      and registered_at >= ${startsAt} and registered_at < ${endsAt}) as points
      from airdrop_participants where season = ${code}`

  function share(season: Season) {
    const participants = participantsOf(season)
    const allPoints = participants.reduce((sum, { points }) => sum + points, 0)
    for (const { userId, points } of participants) {
      const cents = Math.floor((season.poolAmount * 100 * points) / allPoints)
      db.run`update airdrop_participants set reward = ${(cents / 100).toFixed(2)}
        where season = ${season.code} and user_id = ${userId}`
    }
  }

  /**
   * Calculates and pays the rewards of ended seasons in the background. Users without a wallet are paid
   * later.
   */
  const settle = db.transaction(() => {
    const now = new Date()
    const open = db.values<string>`select distinct season from airdrop_participants
      where reward is null`
    for (const code of open) {
      const season = seasonOf(code, now)
      if (season.phase === 'ended') share(season)
    }

    type Unpaid = { userId: number; code: string; reward: string; reason: string }
    const unpaid = db.rows<Unpaid>`select user_id as userId, season as code, reward,
      'season ' || season || ' ' || user_id as reason from airdrop_participants
      where reward is not null and not exists (
        select 1 from payouts where payouts.reason = 'season ' || season || ' ' || user_id)`
    for (const { userId, code, reward, reason } of unpaid) {
      const { poolChain: chain, poolToken } = seasonOf(code, now)
      const to = wallets.payoutAddress(userId, valueUsd(poolToken, reward))
      // The same wallet may have participated with another account.
      const had = db.row`select 1 from payouts where "to" = ${to} collate nocase
        and reason like ${`season ${code} %`}`
      if (!to || had) continue
      const payment = tokenUnits(chain, poolToken, reward)
      payouts.pay({ reason, purse: TREASURY, chain, to, ...payment })
    }
  })
  runPeriodically(service, ROUND_MS, async () => settle(), 'Could not pay rewards, retrying:')

  function describe(request: FastifyRequest, season: Season, userId: number | null) {
    const participants = participantsOf(season)
    const participation = participants.find((participant) => participant.userId === userId)
    const title = inBothFields('title', readerLanguage(request.headers), (lang) =>
      inLanguage('{month}空投', lang, { month: monthIn(lang, new Date(season.startsAt)) }),
    )
    const answer = { ...season, ...title, participants: participants.length }
    if (!participation) return answer
    const paid = db.row<{ address: string }>`select "to" as address from payouts
      where reason = ${`season ${season.code} ${participation.userId}`}`
    return {
      ...answer,
      me: {
        points: participation.points,
        reward: paid ? Number(participation.reward) : null,
        ...paid,
      },
    }
  }

  /** Everybody can see the seasons. Signed-in users also see their own points. */
  const userOf = (request: FastifyRequest) =>
    request.headers.authorization ? accounts.session(request).userId : null

  app.get(`${BASE}/airdrop/seasons`, (request) => {
    const userId = userOf(request)
    settle()
    return { list: seasonsAt(new Date()).map((season) => describe(request, season, userId)) }
  })

  const named = takes({ params: { code: text(20) } })
  app.post(`${BASE}/airdrop/seasons/:code/join`, named, (request) => {
    const { userId } = accounts.session(request)
    const season = seasonsAt(new Date()).find(({ code }) => code === request.params.code)
    if (season?.phase !== 'ongoing') {
      throw new ServiceError(409, '活动尚未开始或已经结束', 'SEASON_CLOSED')
    }
    db.run`insert or ignore into airdrop_participants (season, user_id)
      values (${season.code}, ${userId})`
    return describe(request, season, userId)
  })
}
