import type { FastifyRequest } from 'fastify'
import type { Service } from '../../context'
import { text } from '../../fields'
import { takes } from '../../requests'
import { UNIT } from './margin'

const BASE = '/exchange/v1'
const MIN_DEPOSIT = 100
const AMOUNT = 20
const PLACES = 1000
const KEY = `first-deposit${MIN_DEPOSIT}`

/** The promotion: trial funds for users who have deposited enough and withdrawn nothing. */
export function promotions({ app, db }: Service, user: (request: FastifyRequest) => string) {
  const placesLeft = () =>
    PLACES - db.value<number>`select count(*) from exchange_accounts where bonus_at is not null`

  /** Returns why a user can't claim the funds, or undefined. */
  function obstacle(address: string): string | undefined {
    const claims = db.value<number>`
      select count(*) from exchange_accounts where address = ${address} and bonus_at is not null`
    if (claims) return 'already_granted'
    const left = db.value`select count(*) from exchange_withdrawals where address = ${address}`
    if (left) return 'withdrawn'
    const paidIn = db.value<number>`
      select total(amount) from exchange_deposits where address = ${address}`
    if (paidIn < MIN_DEPOSIT * UNIT) return 'deposit_missing'
    return placesLeft() > 0 ? undefined : 'none_left'
  }

  app.get(`${BASE}/promo/activities`, (request) => {
    const address = request.headers.authorization ? user(request) : null
    return {
      activities: [
        {
          key: KEY,
          title: '入金 100 USDC 送 20 USDC 体验金',
          amount: AMOUNT,
          matchCap: 0,
          wageringX: 0,
          ttlDays: 0,
          asBonus: true,
          claimOpen: address !== null && !obstacle(address),
          remaining: placesLeft(),
        },
      ],
    }
  })

  app.post(`${BASE}/bonus/claim`, takes({ body: { campaign: text() } }), (request) => {
    const address = user(request)
    const reason = request.body.campaign === KEY ? obstacle(address) : 'unknown_campaign'
    if (reason) return { granted: false, reason }
    const amount = AMOUNT * UNIT
    db.run`
      update exchange_accounts
      set balance = balance + ${amount}, bonus = bonus + ${amount}, bonus_at = ${Date.now()}
      where address = ${address}`
    return { granted: true, amount: AMOUNT }
  })
}
