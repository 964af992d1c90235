/*
 * Creates campaigns, works out how far each has got, and reserves shares of their money. A
 * campaign's status is not stored: it is derived on each read from the payment rows, the end time
 * and the payer, so claiming and describing agree. `create` checks a draft and stores an unpaid
 * row. `claim` can succeed after other code has filled in the payer; it draws a share from what is
 * left and hands it to `pay`. Amounts are bigints in base units, kept as text in the database and
 * formatted just for the answers.
 */
import { formatUnits, parseUnits } from 'viem'
import { z } from 'zod'
import { DAY, HOUR } from '../../../src/platform/durations'
import { randomCode } from '../../chat/randomCode'
import type { Service } from '../../context'
import { address, flag, list, maybe, number, text, whole } from '../../fields'
import { nameOf } from '../packets/packetViews'
import { splitPacket } from '../packets/splitPacket'
import { inviteCode } from '../rewards/invitations'
import type { Campaign } from './campaign'
import { CHAIN, DECIMALS, type Pots, potAddress, usdOf } from './pots'
import type { SocialGates } from './socialGates'

/** The smallest share. */
const MIN_SHARE = parseUnits('0.01', DECIMALS)
/**
 * In whole USDT and inclusive: 500 passes, 500.01 is refused.
 */
const MAX_USDT = 500
const MAX_SHARES = 200
const MAX_HOURS = 168
/** Unpaid campaigns of one user within a day. */
const MAX_UNPAID = 20

const names = maybe(list(text(), 20))
/**
 * The request body for a new campaign. It settles the types and the allowed words; the ranges are
 * checked in `create`. `payer` is optional because earlier app versions leave it out.
 */
export const wish = {
  totalAmount: number,
  slots: whole(),
  mode: z.enum(['random', 'equal']),
  ttlHours: number,
  newUsersOnly: maybe(flag),
  tgGroups: names,
  xTargets: names,
  requireInvite: maybe(flag),
  inviteMin: maybe(whole()),
  inviteMode: maybe(z.enum(['registered', 'qualified'])),
  payer: maybe(address),
}
type Wish = z.output<z.ZodObject<typeof wish>>

/**
 * A `Campaign` has no `ok` field, so callers can tell the two results of `create` apart by looking
 * for that key.
 */
type Refusal = { ok: false; reason: string; message?: string }
const refuse = (reason: string, message?: string): Refusal => ({ ok: false, reason, message })

/**
 * The maximum itself passes. Zero, negative numbers and NaN fail.
 */
const isWithin = (value: number, max: number) => value > 0 && value <= max

/** Campaigns that are still unpaid after this time count as abandoned. */
const PAY_WITHIN_MS = 30 * 60_000

/** Draws the next share from the remaining money. The last share gets everything. */
function nextShare(total: bigint, count: number, mode: Campaign['mode']): bigint {
  // Rounds down to whole smallest shares and leaves the remainder to the last claimer. 10 USDT for
  // 3 gives 3.33, then 6.67 for 2 gives 3.33 again, and the last one gets 3.34.
  if (mode === 'equal' && count > 1) return (total / BigInt(count) / MIN_SHARE) * MIN_SHARE
  // Splits the whole rest but takes just the first part. The next claim splits anew from what is
  // left then, so no plan of shares has to be stored.
  const [share = total] = splitPacket({ total, count, least: MIN_SHARE, step: MIN_SHARE })
  return share
}

/** Creates campaigns and decides who may claim, and how much. */
export function campaigns(
  service: Service,
  social: SocialGates,
  { pay, paymentsOf, hasWallet, isTooNew }: Pots,
) {
  const { db, origin, chains, wallets } = service

  // Codes typed in lower case are found too. This relies on stored codes having no lower-case
  // letters, also for the lookup at the end of `create`.
  const find = (code: string) =>
    db.row<Campaign>`select * from campaigns where code = ${code.toUpperCase()}`

  function progressOf(campaign: Campaign) {
    const payments = paymentsOf(campaign.code)
    // Rows without a user are money that was returned, not shares. That is why more payments than
    // shares means "refunded" below.
    const shares = payments.filter(({ userId }) => userId !== null)
    // The money of failed shares goes back into the pot.
    const paid = shares.filter(({ status }) => status !== 'failed')
    // Includes shares that are reserved but not yet paid out, so their money can't be drawn a
    // second time.
    const claimed = paid.reduce((sum, { units }) => sum + BigInt(units), 0n)
    // The order decides. A fully claimed campaign stays "finished" even if an overpayment was
    // returned, and an unpaid one past its end is "expired", not "funding". The times are ISO
    // strings in UTC, so comparing them as text compares the moments.
    const status = () => {
      if (paid.length === campaign.slots) return 'finished'
      if (payments.length > shares.length) return 'refunded'
      if (campaign.ends_at <= new Date().toISOString()) return 'expired'
      return campaign.payer ? 'active' : 'funding'
    }
    return { shares, paid, claimed, status: status() }
  }

  /** Number of friends who have signed up through the user's invitation since the campaign started. */
  function invited({ created_at, invite_mode }: Campaign, userId: number): number {
    const friends = db.values<number>`select user_id from invitees
      where inviter_id = ${userId} and registered_at >= ${created_at}`
    return invite_mode === 'registered' ? friends.length : friends.filter(hasWallet).length
  }

  // A row in another campaign counts whatever its status, even a failed or waiting share. The
  // campaign itself is left out, so claiming it doesn't make its own condition unmet.
  const hasClaimedElsewhere = ({ code }: Campaign, userId: number) =>
    Boolean(db.row`select 1 from campaign_payments where user_id = ${userId} and code <> ${code}`)

  /** The conditions of a campaign, and which of them a visitor has met. */
  function gates(campaign: Campaign, userId: number | null) {
    // A visitor who isn't signed in has no progress. `inviteDone` is still true for them if the
    // campaign asks for no friends, because 0 >= 0.
    const progress = userId ? invited(campaign, userId) : 0
    return {
      ...social.standing(campaign, userId),
      requireInvite: campaign.invite_min > 0,
      inviteMin: campaign.invite_min,
      inviteProgress: progress,
      inviteDone: progress >= campaign.invite_min,
      inviteShareUrl:
        userId && campaign.invite_min ? `${origin}/invite/${inviteCode(db, userId)}` : undefined,
      newUsersOnly: Boolean(campaign.new_users_only),
      notNewUser: userId !== null && hasClaimedElsewhere(campaign, userId),
    }
  }

  /** The amount that was returned to the creator after the end. */
  function refundOf(code: string) {
    const refunds = paymentsOf(code).filter(
      ({ userId, status }) => userId === null && status === 'confirmed',
    )
    const [first] = refunds
    // There can be several returns, for example the rest at the end and a later payment: 60 and 5
    // give 65. The address shown is that of the first. Without a confirmed return the result is
    // undefined.
    const units = refunds.reduce((total, refund) => total + BigInt(refund.units), 0n)
    return first && { amount: formatUnits(units, DECIMALS), address: first.address }
  }

  return {
    find,

    create(userId: number, draft: Wish): Refusal | Campaign {
      if (!wallets.of(userId).some(({ addresses }) => addresses.EVM)) return refuse('no_wallet')
      const { payer } = draft
      const { totalAmount, slots, ttlHours, tgGroups = [], xTargets = [] } = draft
      // Without the condition, 1 just lets the range check pass, and the row gets 0. With the
      // condition but no number, the 0 fails the check and the draft is invalid.
      const inviteMin = draft.requireInvite ? (draft.inviteMin ?? 0) : 1
      const isSound =
        isWithin(totalAmount, MAX_USDT) &&
        isWithin(slots, MAX_SHARES) &&
        isWithin(ttlHours, MAX_HOURS) &&
        isWithin(inviteMin, 1000) &&
        (!payer || chains.isAddress(CHAIN, payer))
      if (!isSound) return refuse('invalid', '红包参数有误')
      // `toFixed` gives plain decimal text without float noise or an exponent: 0.1 + 0.2 becomes
      // "0.300000".
      const units = parseUnits(totalAmount.toFixed(6), DECIMALS)
      if (units < BigInt(slots) * MIN_SHARE) return refuse('too_small', '每份红包至少 0.01 USDT')
      const yesterday = new Date(Date.now() - DAY).toISOString()
      const unpaid = db.value<number>`select count(*) from campaigns
        where creator_id = ${userId} and payer is null and created_at > ${yesterday}`
      if (unpaid >= MAX_UNPAID) return refuse('too_many', '还有红包在等待到账,请稍后再发')
      const now = Date.now()
      const code = randomCode(12) // long, because everybody who guesses one can claim
      db.run`insert into campaigns (code, creator_id, units, slots, mode, created_at, ends_at,
        new_users_only, invite_min, invite_mode, tg_groups, x_targets, pot, sender, is_closed)
        values (${code}, ${userId}, ${String(units)}, ${slots}, ${draft.mode},
        ${new Date(now).toISOString()}, ${new Date(now + ttlHours * HOUR).toISOString()},
        ${Number(draft.newUsersOnly ?? false)}, ${draft.requireInvite ? inviteMin : 0},
        ${draft.inviteMode ?? 'registered'}, ${JSON.stringify(tgGroups)},
        ${JSON.stringify(xTargets.map((name) => name.replace(/^@+/, '')))},
        ${potAddress(code)}, ${payer ?? ''}, 1)`
      return find(code) as Campaign
    },

    /** Reserves a share. It is paid out later, to the chosen wallet if that one is allowed. */
    claim(
      campaign: Campaign,
      userId: number,
      walletId?: number,
    ): Refusal | { ok: true; status: string } {
      // Reading the progress, drawing the share and storing it must be one step. Otherwise two
      // claims could draw from the same rest or take the same last slot. `transaction` returns a
      // function, which is called at once.
      return db.transaction((): Refusal | { ok: true; status: string } => {
        const { shares, paid, claimed, status } = progressOf(campaign)
        // Comes before the status, so that a user with a share hears "claimed" even after the end.
        // Failed shares count here too: their money is free again, but their owner can't claim
        // twice.
        if (shares.some((share) => share.userId === userId)) return refuse('claimed')
        if (status === 'finished') return refuse('empty')
        if (status === 'funding') return refuse('not_active', '红包还未激活,请稍后再试')
        if (status !== 'active') return refuse('expired')
        if (campaign.creator_id === userId) return refuse('own', '不能领取自己发的红包')
        const gate = gates(campaign, userId)
        if (gate.newUsersOnly && gate.notNewUser) return refuse('not_new_user')
        if (gate.needTg && !gate.tgVerified) return refuse('tg_required')
        if (gate.needTwitter && !gate.xVerified) return refuse('x_required')
        if (!gate.inviteDone) return refuse('invite_required')

        // Failed shares free both their money and their slot. At least one slot is left here,
        // because a full campaign was refused above.
        const units = nextShare(
          BigInt(campaign.units) - claimed,
          campaign.slots - paid.length,
          campaign.mode,
        )
        // The choice of wallet depends on the amount, so the share is drawn first. Without a
        // suitable address the share is still reserved and waits for a wallet.
        const address = wallets.payoutAddress(userId, usdOf(units), walletId)
        // The same wallet may have claimed with another account.
        if (!pay(campaign.code, userId, address, units)) return refuse('claimed')
        return { ok: true, status: address ? 'paying' : 'awaiting_wallet' }
      })()
    },

    describe(campaign: Campaign, userId: number | null) {
      const { shares, paid, claimed, status } = progressOf(campaign)
      // A null `userId` finds nothing, because rows without a user are not among the shares.
      const ownShare = shares.find((share) => share.userId === userId)
      const isMine = campaign.creator_id === userId
      return {
        ok: true,
        code: campaign.code,
        status,
        endsAt: campaign.ends_at,
        mode: campaign.mode,
        totalAmount: formatUnits(BigInt(campaign.units), DECIMALS),
        token: 'USDT',
        slots: campaign.slots,
        claimedSlots: paid.length,
        claimedAmount: formatUnits(claimed, DECIMALS),
        createdAt: campaign.created_at,
        isMine,
        refund: isMine && refundOf(campaign.code),
        from: nameOf(service, campaign.creator_id),
        mine: ownShare && {
          status: ownShare.status,
          amount: formatUnits(BigInt(ownShare.units), DECIMALS),
          address: ownShare.address,
          isWalletNew:
            ownShare.status === 'awaiting_wallet' &&
            isTooNew(ownShare.userId as number, ownShare.units),
        },
        ...gates(campaign, userId),
      }
    },

    /** Excludes old unpaid campaigns, which cancelled payments leave behind. */
    createdBy: (userId: number) =>
      db.rows<Campaign>`select * from campaigns where creator_id = ${userId} and (payer is not null
        or created_at > ${new Date(Date.now() - PAY_WITHIN_MS).toISOString()})
        order by created_at desc`,
  }
}
