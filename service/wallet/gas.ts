import { randomUUID } from 'node:crypto'
import { z } from 'zod'
import { compareAmounts, fromBaseUnits, toBaseUnits } from '../../src/format/amounts'
import { chainMoney, evmChains } from '../chains/catalogue'
import type { Service, Session } from '../context'
import type { DevSettings } from '../dev/settings'
import { ServiceError } from '../errors'
import { address, amount, id, maybe, pageNumber, pageSize, text } from '../fields'
import { takes } from '../requests'
import { addressesOf, BASE, comparable } from './base'
import { depositAddresses } from './depositAddresses'
import { chargeFor, creditOf, FREE_A_DAY, gasAccounts } from './gasAccounts'
import { valueUsd } from './prices'
import { findToken } from './tokens'

const DAILY_CAP_USD = 20
/** Limits sponsored fees, so that nobody gets a high priority fee for free. */
const MAX_FREE_USD = 10
const RECHARGE_CHAINS = ['BSC', 'ETH', 'BASE', 'SOL', 'TRX']

/** Default fee in the native coin. */
const USUAL_FEE: Record<string, string> = { EVM: '0.001', TRX: '15', SOL: '0.00002' }

/**
 * Fees that are sufficient for any transfer: on Tron, the energy of a token transfer with a fifth
 * to spare; on Solana, a new token account.
 */
const SUFFICIENT_FEE: Record<string, string> = { EVM: '0.001', TRX: '20', SOL: '0.004' }

/**
 * Returns the fee credit, with a margin of 25%. If the gas balance pays, nothing is added: the
 * estimate comes from the client, and a low one must not buy a high fee.
 */
function feeCredit(chain: string, fee: string, mode: Quote['mode']): string {
  const maxFee = fromBaseUnits((toBaseUnits(fee, 18) * 5n) / 4n, 18)
  const enough = SUFFICIENT_FEE[familyOf(chain) ?? ''] ?? '0'
  return mode === 'charge' || compareAmounts(maxFee, enough) > 0 ? maxFee : enough
}

type Family = keyof typeof depositAddresses

/** Returns "2026-01-31 14:05" in UTC. Old versions of the app show it unchanged. */
const shownTime = (at: number) => new Date(at).toISOString().slice(0, 16).replace('T', ' ')

/** Returns the chain's family, or null if it has no sponsored fees. */
function familyOf(chain: string): Family | null {
  if (Object.hasOwn(evmChains, chain)) return 'EVM'
  return chain === 'TRX' || chain === 'SOL' ? chain : null
}

const quoteRequest = {
  chain: text(20),
  biz: maybe(z.enum(['transfer', 'swap', 'dapp', 'recharge'])),
  estGasNative: maybe(amount),
}
type QuoteRequest = z.output<z.ZodObject<typeof quoteRequest>>
type Quote = { ok: boolean; mode?: 'free' | 'charge'; chargeUsd?: number; code?: string }

/** Sponsored network fees: a few per day are free, the others are paid by a prepaid balance. */
export function gas(service: Service, settings: DevSettings) {
  const { app, db, accounts, chains, wallets } = service
  const accountOf = gasAccounts(service)

  service.money.add('gas', (userId) => accountOf(userId).balanceUsd)

  function feeOf({ chain, estGasNative }: QuoteRequest): string {
    return estGasNative ?? USUAL_FEE[familyOf(chain) ?? ''] ?? '0'
  }

  function quote({ userId, tier }: Session, quoteRequest: QuoteRequest): Quote {
    const override = settings.get('gasAnswer')
    if (Object.keys(override).length > 0) return { ok: true, mode: 'free', ...override }
    const { chain, biz } = quoteRequest
    const coin = chainMoney[chain]?.coin
    if (!settings.get('gasEnabled') || !familyOf(chain) || !coin) {
      return { ok: false, code: 'UNAVAILABLE' }
    }
    if (tier === 'otp') return { ok: false, code: 'PASSKEY_REQUIRED' }
    const { balanceUsd, freeLeft, rechargesLeft, spentTodayUsd } = accountOf(userId)
    const chargeUsd = chargeFor(chain, feeOf(quoteRequest)) / 1e6
    if (spentTodayUsd + chargeUsd > DAILY_CAP_USD) return { ok: false, code: 'OVER_DAILY_CAP' }
    const isFree = (biz === 'recharge' ? rechargesLeft : freeLeft) > 0
    if (isFree && chargeUsd <= MAX_FREE_USD) return { ok: true, mode: 'free' }
    if (chargeUsd > balanceUsd) {
      // Free payments come back tomorrow. Only users who have a gas balance are told to top it up.
      const isUsedUp = !isFree && balanceUsd <= 0
      return { ok: false, code: isUsedUp ? 'OVER_DAILY_CAP' : 'INSUFFICIENT_BALANCE' }
    }
    return { ok: true, mode: 'charge', chargeUsd }
  }

  app.get(`${BASE}/gas/status`, (request) => {
    const { userId } = accounts.session(request)
    const { balanceUsd, freeLeft } = accountOf(userId)
    const enabled = settings.get('gasEnabled')
    return {
      enabled,
      freeLeft,
      dailyFreeCount: FREE_A_DAY,
      balanceUsd,
      balanceStableUsd: balanceUsd,
      balanceKvxUsd: 0,
      chains: { EVM: enabled, TRX: enabled, SOL: enabled },
      rechargeChains: RECHARGE_CHAINS,
      rechargeTokens: Object.fromEntries(
        RECHARGE_CHAINS.map((chain) => [chain, chainMoney[chain]?.tokens ?? []]),
      ),
      depositAddress: depositAddresses,
    }
  })

  app.post(`${BASE}/gas/quote`, takes({ body: quoteRequest }), (request) =>
    quote(accounts.session(request), request.body),
  )

  app.post(
    `${BASE}/gas/authorize`,
    takes({
      body: { ...quoteRequest, walletId: id, fromAddress: address, orderId: maybe(text(100)) },
    }),
    async (request) => {
      const session = accounts.session(request)
      const { chain, biz = 'transfer', walletId, fromAddress } = request.body
      const { orderId: authorizeId = randomUUID() } = request.body
      // A retry after a lost response.
      const order = db.row<{ mode: string; charge: number }>`select mode, charge from gas_orders
        where id = ${authorizeId} and user_id = ${session.userId}`
      if (order) {
        const { mode, charge } = order
        return { ok: true, mode, ...(charge && { chargeUsd: charge / 1e6 }), authorizeId }
      }
      const wallet = wallets.get(walletId)
      if (wallet?.userId !== session.userId || !addressesOf(wallet).has(comparable(fromAddress))) {
        throw new ServiceError(400, '请求参数有误', 'BAD_PAYER')
      }
      const answer = quote(session, request.body)
      if (!answer.ok) return answer
      // The address must belong to a key. A contract could forward the fee credit.
      const isProven = wallets
        .proven(session.userId)
        .some(({ address }) => comparable(address) === comparable(fromAddress))
      if (!isProven || (answer.mode === 'charge' && wallets.isNew(walletId))) {
        return { ok: false, code: 'UNAVAILABLE' }
      }
      const amount = feeCredit(chain, feeOf(request.body), answer.mode)
      // The chain grants the credit in the same database transaction, because the payment follows
      // at once and can't wait for a block.
      await db.transaction(() => {
        db.run`insert into gas_orders
          (id, user_id, chain, biz, mode, charge, status, created_at, payer)
          values (${authorizeId}, ${session.userId}, ${chain}, ${biz}, ${answer.mode ?? 'free'},
          ${Math.round((answer.chargeUsd ?? 0) * 1e6)}, 'reserved', ${Date.now()},
          ${comparable(fromAddress)})`
        const name = creditOf(session.userId, authorizeId)
        return chains.lendFee({ name, chain, address: fromAddress, amount })
      })()
      return { ...answer, authorizeId }
    },
  )

  app.post(
    `${BASE}/gas/settle`,
    takes({ body: { authorizeId: text(), userTxHash: address } }),
    (request) => {
      const { userId } = accounts.session(request)
      const { authorizeId, userTxHash } = request.body
      const { changes } = db.run`update gas_orders set status = 'settled', tx_hash = ${userTxHash}
        where id = ${authorizeId} and user_id = ${userId} and status = 'reserved'`
      if (!changes) throw new ServiceError(404, '代付记录不存在', 'NO_ORDER')
      chains.endFee(creditOf(userId, authorizeId))
    },
  )

  app.post(
    `${BASE}/gas/deposit/record`,
    takes({ body: { chain: text(20), txHash: address } }),
    async (request) => {
      const { userId } = accounts.session(request)
      const { chain, txHash } = request.body
      const depositAddress = depositAddresses[familyOf(chain) ?? 'EVM']
      // Only proven addresses count: anybody can add the address of another payer.
      const payer = { addresses: {}, addressList: wallets.proven(userId) }
      const deposits = chains.movements(payer, { chain, hash: comparable(txHash) }).filter(
        (movement) =>
          comparable(movement.to) === comparable(depositAddress) &&
          movement.status === 'confirmed' &&
          !movement.approval &&
          // Anybody can create a token named USDT.
          findToken(chain, movement.tokenAddress),
      )
      const [deposit] = deposits
      if (!deposit) return { ok: false, reason: 'not_confirmed' }
      // The price at the time of the deposit counts.
      const usd = deposits.reduce(
        (sum, { symbol, amount, at }) => sum + valueUsd(symbol, amount, at),
        0,
      )
      const credited = Math.floor(usd * 1e6)
      // Ignores repeated reports.
      db.run`insert or ignore into gas_deposits
        (user_id, chain, tx_hash, token_symbol, amount, created_at)
        values (${userId}, ${chain}, ${comparable(txHash)}, ${deposit.symbol}, ${credited},
        ${Date.now()})`
      return { ok: true, creditedUsd: credited / 1e6, balanceUsd: accountOf(userId).balanceUsd }
    },
  )

  const pages = takes({ query: { page: pageNumber, limit: pageSize(20, 100) } })
  app.get(`${BASE}/gas/ledger`, pages, (request) => {
    const { userId } = accounts.session(request)
    const { page, limit } = request.query
    const skipped = (page - 1) * limit
    type Entry = { created_at: number }
    const withTime = (entry: Entry) => ({ ...entry, created_at: shownTime(entry.created_at) })
    return {
      // Without the order's real ID: somebody with a stolen session could settle an order that
      // still needs its credit.
      orders: db.rows<Entry>`
        select rowid as id, biz, chain, mode, status, charge / 1e6 as charge_usd, created_at
        from gas_orders where user_id = ${userId} and status <> 'canceled'
        order by created_at desc limit ${limit} offset ${skipped}`.map(withTime),
      deposits: db.rows<Entry>`
        select id, chain, token_symbol, amount / 1e6 as amount_usd, created_at
        from gas_deposits where user_id = ${userId}
        order by created_at desc limit ${limit} offset ${skipped}`.map(withTime),
    }
  })
}
