import { erc20Abi, formatUnits, type Hex, parseUnits } from 'viem'
import { evmChains } from '../../chains/catalogue'
import type { Service } from '../../context'
import { evmPurse } from '../../payouts/purse'
import { runPeriodically } from '../../runPeriodically'
import { comparable } from '../../wallet/base'
import { evmReader } from '../../wallet/evmReader'
import { valueUsd } from '../../wallet/prices'
import { type Campaign, campaignTables } from './campaign'

export const CHAIN = 'BSC'
export const DECIMALS = 18
export const usdt = evmChains[CHAIN]?.tokens.find(({ symbol }) => symbol === 'USDT')?.address as Hex

const ROUND_MS = 1000

/** Each campaign has its own pot, with its own key. */
const purseOf = (code: string) => `Zelvian campaign ${code}`
export const potAddress = (code: string) => evmPurse(purseOf(code)).address

export const usdOf = (units: bigint | string) =>
  valueUsd('USDT', formatUnits(BigInt(units), DECIMALS))

/** A share, or the refund to the creator if there is no user. */
type Payment = {
  userId: number | null
  address: string | null
  units: string
  status: 'awaiting_wallet' | 'paying' | 'confirmed' | 'failed'
}

export type Pots = ReturnType<typeof pots>

/** Opens campaigns after their payment, pays out shares and returns the rest. */
export function pots(service: Service) {
  const { db, chains, payouts, wallets } = service
  db.exec(campaignTables)

  async function balanceOf(code: string): Promise<bigint> {
    const units = await evmReader(service, CHAIN)?.readContract({
      address: usdt,
      abi: erc20Abi,
      functionName: 'balanceOf',
      args: [potAddress(code)],
    })
    return units ?? 0n
  }

  /**
   * Pays from a pot. Without an address, the payment waits until the user has an allowed wallet. Returns
   * false if the user or the wallet already has a share.
   */
  const pay = db.transaction(
    (code: string, userId: number | null, address: string | null, units: bigint): boolean => {
      const { changes, lastInsertRowid } =
        db.run`insert or ignore into campaign_payments (code, user_id, address, units)
          values (${code}, ${userId}, ${address}, ${String(units)})`
      if (changes && address) send(Number(lastInsertRowid), code, address, units)
      return changes > 0
    },
  )

  const send = (id: number, code: string, to: string, units: bigint) =>
    payouts.pay({
      reason: `campaign ${id}`,
      purse: purseOf(code),
      chain: CHAIN,
      to,
      token: usdt,
      units,
    })

  function payNewWallets() {
    type Waiting = { id: number; code: string; userId: number; units: string }
    const waiting = db.rows<Waiting>`select id, code, user_id as userId, units
      from campaign_payments where address is null and is_late = 0`
    for (const { id, code, userId, units } of waiting) {
      const address = wallets.payoutAddress(userId, usdOf(units))
      if (!address) continue
      db.transaction(() => {
        // Ignored if the wallet already has a share through another account.
        const { changes } =
          db.run`update or ignore campaign_payments set address = ${address} where id = ${id}`
        if (changes) send(id, code, address, BigInt(units))
      })()
    }
  }

  const paymentsOf = (code: string) =>
    db.rows<Payment>`select user_id as userId, address, campaign_payments.units, case payouts.status
      when 'open' then 'paying' when 'paid' then 'confirmed' when 'failed' then 'failed'
      else iif(is_late, 'failed', 'awaiting_wallet') end as status
      from campaign_payments left join payouts on reason = 'campaign ' || campaign_payments.id
      where code = ${code}`

  const hasWallet = (userId: number) =>
    wallets.of(userId).some(({ addresses }) => Boolean(addresses.EVM))
  /**
   * Returns whether the user has wallets, but only ones that are too new for this amount. They are allowed
   * after a day.
   */
  const isTooNew = (userId: number, units: string) =>
    wallets.proven(userId).some(({ family }) => family === 'EVM') &&
    !wallets.payoutAddress(userId, usdOf(units))

  /** Returns the rest to the payer after the end, once all shares are paid out. */
  async function close(campaign: Campaign) {
    const { code, creator_id } = campaign
    const waiting = paymentsOf(code).filter(({ status }) => status === 'awaiting_wallet')
    const reserved = waiting.filter(
      ({ userId, units }) => userId !== null && isTooNew(userId, units),
    )
    for (const share of waiting) {
      if (reserved.includes(share)) continue
      db.run`update campaign_payments set is_late = 1
        where code = ${code} and user_id = ${share.userId} and address is null`
    }

    if (paymentsOf(code).some(({ status }) => status === 'paying')) return
    const rest = (await balanceOf(code)) - sum(reserved)
    const receiver =
      campaign.payer || campaign.sender || wallets.payoutAddress(creator_id, usdOf(rest))
    if (rest > 0n && receiver) return void pay(code, null, receiver, rest)
    // The refund may have to wait for a wallet, too.
    if (reserved.length || (rest > 0n && isTooNew(creator_id, String(rest)))) return
    db.run`update campaigns set is_closed = 1 where code = ${code}`
  }

  const isOwn = (userId: number, address: string) =>
    wallets
      .of(userId)
      .some(
        ({ id, addresses }) =>
          comparable(addresses.EVM ?? '') === comparable(address) && !wallets.isNew(id),
      )

  chains.processFinished('campaign pots', (movements) => {
    for (const { chain, from, to, tokenAddress, amount, status } of movements) {
      const campaign = db.row<Campaign>`select * from campaigns where pot = ${to}`
      if (!campaign || chain !== CHAIN || status !== 'confirmed') continue
      const { code, creator_id, sender, units, created_at, ends_at } = campaign
      // Reopens the campaign, because a payment that arrives after the end has to be returned.
      db.run`update campaigns set is_closed = 0 where code = ${code}`
      // Everybody can see the pot on the chain and pay into it. Only a payment from the expected address, or
      // else from an old wallet of the creator, makes the sender the owner.
      const isFromSender = sender
        ? comparable(from) === comparable(sender)
        : isOwn(creator_id, from)
      if (isFromSender && !sender) {
        db.run`update campaigns set sender = ${from} where code = ${code}`
      }
      const isWhole = tokenAddress === usdt && parseUnits(amount, DECIMALS) >= BigInt(units)
      if (!isFromSender || !isWhole) continue
      // The campaign's time starts with the payment.
      const now = Date.now()
      const end = now + Date.parse(ends_at) - Date.parse(created_at)
      db.run`update campaigns set payer = sender, ends_at = ${new Date(end).toISOString()}
        where code = ${code} and payer is null and ends_at > ${new Date(now).toISOString()}`
    }
  })

  async function round() {
    payNewWallets()
    const ended = db.rows<Campaign>`select * from campaigns where is_closed = 0
      and ends_at <= ${new Date().toISOString()}`
    for (const campaign of ended) await close(campaign)
  }

  runPeriodically(service, ROUND_MS, round, 'Could not process campaigns, retrying:')

  /** Returns a user's money in unfinished campaigns and in shares that wait for a wallet. */
  async function heldUsd(userId: number): Promise<number> {
    const created = db.values<string>`select code from campaigns
      where creator_id = ${userId} and is_closed = 0`
    const pots = await Promise.all(created.map(balanceOf))
    const shares = db.rows<{ units: string }>`select campaign_payments.units from campaign_payments
      left join payouts on reason = 'campaign ' || campaign_payments.id
      where user_id = ${userId} and not is_late and status is null`
    const units = pots.reduce((total, rest) => total + rest, hasWallet(userId) ? sum(shares) : 0n)
    return valueUsd('USDT', formatUnits(units, DECIMALS))
  }

  return { pay, paymentsOf, hasWallet, isTooNew, heldUsd }
}

const sum = (payments: { units: string }[]) =>
  payments.reduce((total, { units }) => total + BigInt(units), 0n)
