import { formatUnits, parseUnits } from 'viem'
import { tokenUnits } from '../chains/catalogue'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { amount, id, maybe, text, truncated, whole } from '../fields'
import { TREASURY } from '../payouts/purse'
import { splitPacket } from '../redpacket/packets/splitPacket'
import { takes } from '../requests'
import { valueUsd } from '../wallet/prices'
import type { Core } from './core'
import { LIVE } from './paths'
import { refuse } from './refuse'

const DECIMALS = 2
const CHAIN = 'BASE'
const SYMBOL = 'USDC'

type Gift = { id: number; roomId: number; blessing: string; totalCount: number }
type Share = { id: number; amount: string; userId: number | null }
const byId = takes({ params: { id } })

/** Red packets from the service itself, paid to the wallet of the user who claims. */
export function gifts({ app, db, accounts, wallets, payouts }: Service, core: Core) {
  db.exec(`
    create table if not exists live_gifts (
      id integer primary key autoincrement,
      roomId integer not null references live_rooms on delete cascade, blessing text not null,
      totalCount integer not null);
    create table if not exists live_gift_shares (
      id integer primary key autoincrement,
      giftId integer not null references live_gifts on delete cascade, amount text not null,
      userId integer, claimedAt integer, unique (giftId, userId));
    create index if not exists live_gifts_of_room on live_gifts (roomId);
  `)

  /** Requires that the user was in the room. */
  function find(id: number, userId: number): Gift {
    const gift = db.row<Gift>`select * from live_gifts where id = ${id}`
    const member = gift && core.memberOf(gift.roomId, userId)
    if (!member || member.banned) throw refuse('notFound')
    return gift
  }

  const claim = takes({ params: { id }, body: { walletId: maybe(id) } })
  app.post(`${LIVE}/redpackets/:id/claim`, claim, (request) => {
    const { userId } = accounts.session(request)
    const { id, roomId } = find(request.params.id, userId)
    if (!core.memberOf(roomId, userId)?.present) throw refuse('notInRoom')
    return db.transaction(() => {
      const share = db.row<Share>`
        select * from live_gift_shares where giftId = ${id} and userId is null order by id`
      const usd = valueUsd(SYMBOL, share?.amount ?? 0)
      const address = wallets.payoutAddress(userId, usd, request.body.walletId)
      // Another account with the same wallet may already have claimed.
      const had = db.row`
        select 1 from live_gift_shares left join payouts
          on reason = 'live gift ' || live_gift_shares.id
        where giftId = ${id} and (userId = ${userId} or "to" = ${address} collate nocase)`
      if (had || !share) return { ok: false }
      if (!address) return { ok: false, reason: 'no_payee' }
      db.run`
        update live_gift_shares set userId = ${userId}, claimedAt = ${Date.now()}
        where id = ${share.id}`
      payouts.pay({
        reason: `live gift ${share.id}`,
        purse: TREASURY,
        chain: CHAIN,
        to: address,
        ...tokenUnits(CHAIN, SYMBOL, share.amount),
      })
      return { ok: true, amount: Number(share.amount), address }
    })()
  })

  app.get(`${LIVE}/redpackets/:id`, byId, (request) => {
    const { userId } = accounts.session(request)
    const { id, blessing, totalCount } = find(request.params.id, userId)
    const claims = db.rows<{ userId: number; amount: string }>`
      select userId, amount from live_gift_shares where giftId = ${id} and userId is not null
      order by claimedAt`
    return {
      redpacket: { blessing, symbol: SYMBOL, totalCount },
      claims: claims.map((claim) => ({ ...core.asMember(claim), amount: Number(claim.amount) })),
    }
  })

  const drop = takes({
    body: {
      code: text(20),
      amount: maybe(amount),
      count: maybe(whole(100)),
      blessing: maybe(truncated(100)),
    },
  })
  app.post('/dev/live-gift', drop, (request) => {
    const { code, amount = '1', count = 5, blessing = '' } = request.body
    const room = core.running(code)
    const total = parseUnits(amount, DECIMALS)
    if (!count || total < BigInt(count)) {
      throw new ServiceError(400, '请求参数有误', 'BAD_GIFT')
    }
    const id = db.value<number>`
      insert into live_gifts (roomId, blessing, totalCount)
      values (${room.id}, ${blessing}, ${count}) returning id`
    for (const share of splitPacket({ total, count, least: 1n, step: 1n })) {
      db.run`
        insert into live_gift_shares (giftId, amount) values (${id}, ${formatUnits(share, DECIMALS)})`
    }
    const content = JSON.stringify({ packetId: id, blessing, symbol: SYMBOL })
    core.say(room.id, { userId: room.hostUserId, kind: 'redpacket', content })
    return { packetId: id }
  })
}
