import { formatUnits, type Hex, isHash } from 'viem'
import type { RedpacketClaim } from '../../../src/api/redpacket'
import { evmChains } from '../../chains/catalogue'
import type { Service } from '../../context'
import { NEW_WALLETS_USD } from '../../keys/wallets'
import { comparable } from '../../wallet/base'
import { valueUsd } from '../../wallet/prices'
import { balanceOf, openClaimId } from './balances'
import { refuse } from './refuse'
import { tokenOf } from './tables'
import { type PacketToken, tokenById } from './tokens'
import type { Vault } from './vault'

const VALID_SECONDS = 30 * 60
/** Extra time after the expiry of a voucher, in case the chain's clock is slow. */
const CLOCK_TOLERANCE_SECONDS = 60
const DAY_SECONDS = 24 * 60 * 60
/** A transaction that is still unknown to the nodes after this time counts as lost. */
const DROPPED_AFTER_MS = 60_000

type Claim = {
  id: number
  userId: number
  tokenId: number
  address: Hex
  amount: string
  deadline: number
  status: 'signed' | 'submitted' | 'confirmed' | 'expired'
  txHash: Hex | null
  reportedAt: number | null
  failReason: RedpacketClaim['failReason'] | null
}

/** Withdrawals: the user's wallet sends a voucher to the vault contract, which pays it once. */
export function claims(service: Service, vault: Vault) {
  const { db, wallets } = service

  function find(id: number, userId: number): Claim {
    const claim = db.row<Claim>`select * from packet_claims where id = ${id} and userId = ${userId}`
    if (!claim) throw refuse('notFound')
    return claim
  }

  function save(claim: Claim, changes: Partial<Claim>): Claim {
    db.update('packet_claims', changes, { id: claim.id })
    return { ...claim, ...changes }
  }

  /** Updates a pending claim from the chain. */
  async function refresh(claim: Claim): Promise<Claim> {
    const { id, userId, txHash, reportedAt, deadline } = claim
    if (claim.status === 'confirmed' || claim.status === 'expired') return claim
    const { chain } = tokenOf(claim)
    const isOver = Date.now() / 1000 > deadline + CLOCK_TOLERANCE_SECONDS
    const outcome = txHash && (await vault.outcome(chain, txHash))
    // Only the contract tells whether the money was paid, whatever the app has reported.
    const isPaid = await vault.isPaid(chain, id)
    const now = find(id, userId) // the app may have reported a transaction meanwhile
    if (now.status !== claim.status || now.txHash !== txHash) return now
    if (isPaid) return save(now, { status: 'confirmed', failReason: null })
    if (isOver) return save(now, { status: 'expired', failReason: 'expired' })
    if (claim.status !== 'submitted') return now
    if (outcome === 'ended') return save(now, { status: 'signed', failReason: 'reverted' })
    const isLost = outcome === 'unknown' && Date.now() - (reportedAt ?? 0) > DROPPED_AFTER_MS
    return isLost ? save(now, { status: 'signed', failReason: 'dropped' }) : now
  }

  async function describe(claim: Claim): Promise<{ claim: RedpacketClaim }> {
    const { id, address, amount, deadline, status, txHash, failReason } = claim
    const token = tokenOf(claim)
    const terms = { id, token, to: address, amount: BigInt(amount), deadline }
    return {
      claim: {
        id,
        status,
        chain: token.chain,
        address,
        amount,
        ...(status === 'signed' && { voucher: { call: await vault.claimCall(terms) } }),
        ...(failReason && { failReason }),
        ...(txHash && {
          explorerTx: `${service.origin}/chain/explorer/${token.chain}/tx/${txHash}`,
        }),
      },
    }
  }

  const addressesOf = (userId: number) => [
    ...new Set(wallets.of(userId).flatMap(({ addresses }) => addresses.EVM ?? [])),
  ]

  /** Returns whether all of the user's wallets with this address are too new. */
  function isTooNew(userId: number, address: string) {
    const holders = wallets.withAddress(address).filter((wallet) => wallet.userId === userId)
    return holders.every(({ id }) => wallets.isNew(id))
  }

  const usdOf = ({ symbol, decimals }: PacketToken, units: bigint) =>
    (valueUsd(symbol, 1) || Number.POSITIVE_INFINITY) * Number(formatUnits(units, decimals))

  /** Returns whether this amount exceeds the limit for new wallets. */
  function isTooMuch(userId: number, token: PacketToken) {
    const { available } = balanceOf(db, userId, token)
    const since = Date.now() / 1000 - DAY_SECONDS
    const lately = db.rows<Claim>`select * from packet_claims where userId = ${userId}
      and deadline > ${since} and status <> 'expired'`
    const usd = lately
      .filter(({ address }) => isTooNew(userId, address))
      .reduce((total, claim) => total + usdOf(tokenOf(claim), BigInt(claim.amount)), 0)
    return usd + usdOf(token, available) > NEW_WALLETS_USD
  }

  function ownAddress(userId: number, address: string): Hex {
    const walletAddress = addressesOf(userId).find(
      (candidate) => comparable(candidate) === comparable(address),
    )
    if (!walletAddress) throw refuse('notYourAddress')
    return walletAddress as Hex
  }

  return {
    /** Lists the possible destinations, and which of them are still too new for this amount. */
    receivers(userId: number, tokenId = 0) {
      const addresses = addressesOf(userId)
      const token = tokenById(tokenId)
      const isFree = token && !isTooMuch(userId, token)
      const tooNew = isFree ? [] : addresses.filter((address) => isTooNew(userId, address))
      return { addresses, tooNew }
    },

    /** Returns whether an address can pay the network fee of a claim. */
    async preflight(userId: number, tokenId: number, address: string) {
      const token = tokenById(tokenId)
      if (!token) throw refuse('tokenOff')
      const payer = ownAddress(userId, address)
      const nativeSymbol = evmChains[token.chain]?.coin ?? ''
      try {
        const { held, usual, needed: required } = await vault.fee(token.chain, payer)
        return {
          enough: held >= required,
          feeDisplay: formatUnits(required, 18),
          feeUsd: valueUsd(nativeSymbol, formatUnits(usual, 18)),
          nativeSymbol,
        }
      } catch (error) {
        console.error('Could not estimate the fee of a withdrawal:', error)
        return { unknown: true, nativeSymbol }
      }
    },

    /** Withdraws the whole balance of a token, or continues a pending withdrawal. */
    async start(userId: number, tokenId: number, address: string) {
      const token = tokenById(tokenId)
      if (!token) throw refuse('tokenOff')
      const to = ownAddress(userId, address)
      await vault.open(token.chain).catch((error) => {
        console.error('Could not deploy the red-packet vault:', error)
        throw refuse('signerOff')
      })
      const claimId = db.transaction(() => {
        const open = openClaimId(db, userId, token)
        if (open) return open
        const { available } = balanceOf(db, userId, token)
        if (available <= 0n) throw refuse('noBalance')
        if (isTooNew(userId, to) && isTooMuch(userId, token)) throw refuse('newWallet')
        const deadline = Math.floor(Date.now() / 1000) + VALID_SECONDS
        return db.value<number>`insert into packet_claims
          (userId, tokenId, address, amount, deadline, status) values
          (${userId}, ${token.id}, ${to}, ${String(available)}, ${deadline}, 'signed') returning id`
      })()
      return describe(await refresh(find(claimId, userId)))
    },

    read: async (userId: number, id: number) => describe(await refresh(find(id, userId))),

    /** Called when the wallet has sent the voucher. */
    async sent(userId: number, id: number, txHash: string) {
      const claim = find(id, userId)
      if (!isHash(txHash)) throw refuse('badTx')
      if (claim.status === 'expired') throw refuse('badState')
      if (claim.status === 'confirmed') return describe(claim)
      const reported = { txHash, reportedAt: Date.now(), failReason: null }
      return describe(await refresh(save(claim, { status: 'submitted', ...reported })))
    },

    /** Balances are computed from the claims, so nothing else has to change. */
    async watch() {
      const open = db.rows<Claim>`select * from packet_claims
        where status = 'submitted'
        or (status = 'signed' and deadline < ${Date.now() / 1000 - CLOCK_TOLERANCE_SECONDS})`
      for (const claim of open) await refresh(claim)
    },
  }
}
