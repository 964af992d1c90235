import type { FastifyRequest } from 'fastify'
import { tokenUnits } from '../../chains/catalogue'
import type { Service } from '../../context'
import { ServiceError } from '../../errors'
import { text } from '../../fields'
import { inBothFields, inLanguage, monthIn, readerLanguage } from '../../language'
import { TREASURY } from '../../payouts/purse'
import { takes } from '../../requests'
import { BASE } from '../../wallet/base'
import { type Season, seasonsAt } from './seasons'

/**
 * Whoever takes part has one point, and one more for each friend who registered during the season.
 * When it has ended, the pool is shared by points.
 */
export function airdrop({ app, db, accounts, wallets, payouts }: Service) {
  // A participant without a reward has not been paid yet.
  db.exec(`create table if not exists airdrop_participants (
    season text not null, user_id integer not null references users on delete cascade,
    reward text, primary key (season, user_id))`)

  type Participant = { userId: number; reward: string | null; points: number }
  const participantsOf = ({ code, startsAt, endsAt }: Season) =>
    db
      .prepare(
        `select user_id as userId, reward, 1 + (
           select count(*) from invitees
           where inviter_id = airdrop_participants.user_id
             and registered_at >= ? and registered_at < ?) as points
         from airdrop_participants where season = ?`,
      )
      .all(startsAt, endsAt, code) as Participant[]

  /** Pays a share when its owner first looks. Without a wallet it waits. */
  function pay(season: Season, { userId, points }: Participant, allPoints: number) {
    const { code, poolChain: chain, poolToken, poolAmount } = season
    const to = wallets.of(userId).find((wallet) => wallet.addresses.EVM)?.addresses.EVM
    if (!to) return null
    const amount = (Math.floor((poolAmount * 100 * points) / allPoints) / 100).toFixed(2)
    db.transaction(() => {
      db.prepare('update airdrop_participants set reward = ? where season = ? and user_id = ?').run(
        amount,
        code,
        userId,
      )
      payouts.pay({
        reason: `season ${code} ${userId}`,
        purse: TREASURY,
        chain,
        to,
        ...tokenUnits(chain, poolToken, amount),
      })
    })()
    return amount
  }

  function describe(request: FastifyRequest, season: Season, userId: number | null) {
    const participants = participantsOf(season)
    const mine = participants.find((participant) => participant.userId === userId)
    const title = inBothFields('title', readerLanguage(request.headers), (lang) =>
      inLanguage('{month}空投', lang, { month: monthIn(lang, new Date(season.startsAt)) }),
    )
    const answer = { ...season, ...title, participants: participants.length }
    if (!mine) return answer
    const allPoints = participants.reduce((sum, { points }) => sum + points, 0)
    const reward = mine.reward ?? (season.phase === 'ended' ? pay(season, mine, allPoints) : null)
    return { ...answer, me: { points: mine.points, reward: reward && Number(reward) } }
  }

  /** Seasons are open to everybody; whoever is signed in also sees their own part. */
  const userOf = (request: FastifyRequest) =>
    request.headers.authorization ? accounts.session(request).userId : null

  app.get(`${BASE}/airdrop/seasons`, (request) => {
    const userId = userOf(request)
    return { list: seasonsAt(new Date()).map((season) => describe(request, season, userId)) }
  })

  const named = takes({ params: { code: text(20) } })
  app.post(`${BASE}/airdrop/seasons/:code/join`, named, (request) => {
    const { userId } = accounts.session(request)
    const season = seasonsAt(new Date()).find(({ code }) => code === request.params.code)
    if (season?.phase !== 'ongoing') {
      throw new ServiceError(409, '活动尚未开始或已经结束', 'SEASON_CLOSED')
    }
    db.prepare('insert or ignore into airdrop_participants (season, user_id) values (?, ?)').run(
      season.code,
      userId,
    )
    return describe(request, season, userId)
  })
}
