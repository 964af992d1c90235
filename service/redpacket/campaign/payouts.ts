import type { Hex } from 'viem'
import type { Service } from '../../context'
import { inRounds } from '../../inRounds'
import type { Campaign } from './campaign'
import { escrow } from './escrow'

const ROUND_MS = 1000

/** A share of a campaign or, without a user, what went back to its creator. */
export type Payment = {
  id: number
  code: string
  userId: number | null
  /** Null until the user has a wallet. */
  address: string | null
  units: string
  signed: Hex | null
  status: 'awaiting_wallet' | 'paying' | 'confirmed' | 'failed'
}

/** Opens campaigns once they are paid for, pays the shares out, and gives back what is left. */
export function payouts(service: Service) {
  const { db } = service
  const pots = escrow(service)

  const setStatus = (id: number, status: Payment['status']) =>
    db.prepare('update campaign_payments set status = ? where id = ?').run(status, id)

  async function open({ code, units }: Campaign): Promise<boolean> {
    const payer = await pots.payer(code, BigInt(units))
    if (payer) db.prepare('update campaigns set payer = ? where code = ?').run(payer, code)
    return Boolean(payer)
  }

  /** Signs in order, each payment once: the chain then takes it once, however often it is sent. */
  async function signed({ id, code, address, units }: Payment): Promise<Hex> {
    const { nonce } = db
      .prepare('select count(signed) as nonce from campaign_payments where code = ?')
      .get(code) as { nonce: number }
    const transaction = await pots.sign(code, nonce, address ?? '', BigInt(units))
    db.prepare('update campaign_payments set signed = ? where id = ?').run(transaction, id)
    return transaction
  }

  function payNewWallets() {
    const waiting = db
      .prepare(
        `select id, user_id as userId from campaign_payments where status = 'awaiting_wallet'`,
      )
      .all() as { id: number; userId: number }[]
    for (const { id, userId } of waiting) {
      const address = evmAddressOf(service, userId)
      if (!address) continue
      // Ignored for a wallet that has a share already, through another account.
      db.prepare(
        `update or ignore campaign_payments set address = ?, status = 'paying' where id = ?`,
      ).run(address, id)
    }
  }

  /** After the end: the pot goes back to whoever filled it, once all shares are paid. */
  async function close({ code, payer }: Campaign) {
    db.prepare(
      `update campaign_payments set status = 'failed'
       where code = ? and status = 'awaiting_wallet'`,
    ).run(code)
    const isPaying = db
      .prepare(`select 1 from campaign_payments where code = ? and status = 'paying'`)
      .get(code)
    if (isPaying) return
    const rest = await pots.balance(code)
    const receiver = payer ?? (await pots.payer(code, 1n))
    if (rest > 0n && receiver) {
      db.prepare(
        `insert into campaign_payments (code, address, units, status) values (?, ?, ?, 'paying')`,
      ).run(code, receiver, String(rest))
    } else {
      db.prepare('update campaigns set is_closed = 1 where code = ?').run(code)
    }
  }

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
    const due = db
      .prepare(
        `select id, code, address, units, signed from campaign_payments
         where status = 'paying' order by id`,
      )
      .all() as Payment[]
    for (const payment of due) {
      const end = await pots.send(payment.signed ?? (await signed(payment)))
      if (end) setStatus(payment.id, end)
    }
  }

  inRounds(service, ROUND_MS, round, 'Campaigns wait for the next round')

  return { open }
}

export const evmAddressOf = ({ wallets }: Pick<Service, 'wallets'>, userId: number) =>
  wallets.of(userId).find(({ addresses }) => addresses.EVM)?.addresses.EVM
