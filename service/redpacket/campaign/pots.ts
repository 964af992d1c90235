import { erc20Abi, type Hex, parseUnits } from 'viem'
import { evmChains } from '../../chains/catalogue'
import type { Service } from '../../context'
import { inRounds } from '../../inRounds'
import { evmPurse } from '../../payouts/purse'
import { evmReader } from '../../wallet/evmReader'
import { type Campaign, campaignTables } from './campaign'

export const CHAIN = 'BSC'
export const DECIMALS = 18
export const usdt = evmChains[CHAIN]?.tokens.find(({ symbol }) => symbol === 'USDT')?.address as Hex

const ROUND_MS = 1000

/** Each campaign has a pot of its own. */
const purseOf = (code: string) => `Zelvian campaign ${code}`
export const potAddress = (code: string) => evmPurse(purseOf(code)).address

/** A share of a campaign or, without a user, what went back to its creator. */
type Payment = {
  userId: number | null
  units: string
  status: 'awaiting_wallet' | 'paying' | 'confirmed' | 'failed'
}

export type Pots = ReturnType<typeof pots>

/** Opens campaigns once they are paid for, pays the shares out, and gives back what is left. */
export function pots(service: Service) {
  const { db, chains, payouts } = service
  db.exec(campaignTables)

  /** Who paid at least this much into a pot, once the chain has confirmed it. */
  async function payerOf(code: string, units: bigint): Promise<string | undefined> {
    const pot = potAddress(code)
    const movements = await chains.history({ addresses: { EVM: pot }, addressList: [] })
    const payment = movements.find(
      ({ chain, to, tokenAddress, amount, status, approval }) =>
        chain === CHAIN &&
        to === pot &&
        tokenAddress === usdt &&
        !approval &&
        status === 'confirmed' &&
        parseUnits(amount, DECIMALS) >= units,
    )
    return payment?.from
  }

  async function balanceOf(code: string): Promise<bigint> {
    const units = await evmReader(service, CHAIN)?.readContract({
      address: usdt,
      abi: erc20Abi,
      functionName: 'balanceOf',
      args: [potAddress(code)],
    })
    return units ?? 0n
  }

  async function open({ code, units }: Campaign): Promise<boolean> {
    const payer = await payerOf(code, BigInt(units))
    if (payer) db.prepare('update campaigns set payer = ? where code = ?').run(payer, code)
    return Boolean(payer)
  }

  /**
   * Takes a payment out of a pot; without an address it waits for the user's first wallet. Answers
   * false for a user or a wallet that has a share already.
   */
  const pay = db.transaction(
    (code: string, userId: number | null, address: string | null, units: bigint): boolean => {
      const { changes, lastInsertRowid } = db
        .prepare(
          `insert or ignore into campaign_payments (code, user_id, address, units)
           values (?, ?, ?, ?)`,
        )
        .run(code, userId, address, String(units))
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
    const waiting = db
      .prepare(
        `select id, code, user_id as userId, units from campaign_payments
         where address is null and is_late = 0`,
      )
      .all() as { id: number; code: string; userId: number; units: string }[]
    for (const { id, code, userId, units } of waiting) {
      const address = evmAddressOf(service, userId)
      if (!address) continue
      db.transaction(() => {
        // Ignored for a wallet that has a share already, through another account.
        const { changes } = db
          .prepare('update or ignore campaign_payments set address = ? where id = ?')
          .run(address, id)
        if (changes) send(id, code, address, BigInt(units))
      })()
    }
  }

  const paymentsOf = (code: string) =>
    db
      .prepare(
        `select user_id as userId, campaign_payments.units, case payouts.status
           when 'open' then 'paying' when 'paid' then 'confirmed' when 'failed' then 'failed'
           else iif(is_late, 'failed', 'awaiting_wallet') end as status
         from campaign_payments left join payouts on reason = 'campaign ' || campaign_payments.id
         where code = ?`,
      )
      .all(code) as Payment[]

  /** After the end: the pot goes back to whoever filled it, once all shares are paid. */
  async function close({ code, payer }: Campaign) {
    db.prepare('update campaign_payments set is_late = 1 where code = ? and address is null').run(
      code,
    )
    if (paymentsOf(code).some(({ status }) => status === 'paying')) return
    const rest = await balanceOf(code)
    const receiver = payer ?? (await payerOf(code, 1n))
    if (rest > 0n && receiver) pay(code, null, receiver, rest)
    else db.prepare('update campaigns set is_closed = 1 where code = ?').run(code)
  }

  // A payment can take longer than its campaign lasts: then it goes back.
  const reopen = db.prepare('update campaigns set is_closed = 0 where pot = ?')
  chains.follow('campaign pots', (movements) => {
    for (const { chain, to, status } of movements) {
      if (chain === CHAIN && to && status === 'confirmed') reopen.run(to)
    }
  })

  async function round() {
    const now = new Date().toISOString()
    const campaigns = db
      .prepare('select * from campaigns where is_closed = 0 and (payer is null or ends_at <= ?)')
      .all(now) as Campaign[]
    for (const campaign of campaigns) {
      if (campaign.ends_at <= now) await close(campaign)
      else await open(campaign)
    }
    payNewWallets()
  }

  inRounds(service, ROUND_MS, round, 'Campaigns wait for the next round')

  return { open, pay, paymentsOf }
}

export const evmAddressOf = ({ wallets }: Pick<Service, 'wallets'>, userId: number) =>
  wallets.of(userId).find(({ addresses }) => addresses.EVM)?.addresses.EVM
