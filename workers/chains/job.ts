import { type ChainFamily, chainRecord } from '../../src/chains/chainTable'
import { isAddress } from '../../src/chains/isAddress'
import { stablecoinAt } from '../../src/chains/stablecoinAt'
import { type About, KeyPageError } from '../failures'
import type { Signer } from '../signer'

/** A transaction as its chain takes it. */
export type Signed = {
  family: 'EVM' | 'TRX' | 'SOL' | 'SUI' | 'BTC'
  hash: string
  transaction: string
}

/** What its owner wants: the same order once more is the same payment, unless that one has arrived. */
export type PaymentOrder = {
  name: string
  about?: About
  /** A page may well mean the same twice, so nobody is asked about it. */
  mayRepeat?: true
  /** It names what is paid for, such as a red packet: nobody ever means to pay for that again. */
  isOnce?: boolean
}

/** What it takes to get a transaction signed and onto its chain. */
export type Job = {
  userId: number
  signer: Signer
  /** Address of the chain's node. */
  node: string
  /** The fee that the user saw, in the chain's coin. Absent, none was agreed to. */
  shownFee?: number
  /** Absent for what only prepares the payment, such as an approval. */
  order?: PaymentOrder
  /** What the owner wants of the same payment before: that it may count, too, or this one instead. */
  again?: boolean | 'instead'
  /** Fails when the app has stopped waiting; nothing may be broadcast then. */
  ensureInTime(): void
  /** Gets the hash of the transaction that settles the job, right before it is sent. */
  sending?(hash: string): void
  /** Hears, perhaps later, whether a node has taken what was sent. */
  became?(hash: string, state: 'signed' | 'sent' | 'refused'): void
}

/** Sends a signed transaction, perhaps once more. */
export type SendSigned = (job: Omit<Job, 'signer' | 'userId'>, signed: Signed) => Promise<string>

export type Payment = {
  to: string
  /** Whole units as decimal text. */
  amount: string
  /** Contract, mint or coin type; absent for the native coin. */
  tokenAddress?: string
  /** Of the token, as the amount was shown to the user. */
  decimals?: number
  /** The wallet's address that pays, where its family has several. */
  from?: string
}

/** The address that somebody typed, without blanks around it; fails for a mistyped one. */
export function checkedAddress(family: ChainFamily, typed: string): string {
  if (!isAddress(family, typed)) throw new Error('收款地址有误,请核对每个字符')
  return typed.trim()
}

/** Who pays: the wallet's address of a family, unless its owner has `chosen` another one. */
export function ownAddress({ addresses }: Signer, family: string, chosen = addresses[family]) {
  if (!chosen) throw new Error('该网络尚未派生地址')
  return chosen
}

/**
 * Whole units as typed ("0.5") to the chain's base units. Digits beyond the token's decimals are
 * cut, not rounded: never pay more than was typed.
 */
export function baseUnits(amountText: string, decimals: number): bigint {
  const [, whole = '', fraction = ''] = /^(\d*)\.?(\d*)$/.exec(amountText.trim()) ?? []
  if (!whole && !fraction) throw new Error('金额格式不正确')
  const units = BigInt(whole + fraction.slice(0, decimals).padEnd(decimals, '0'))
  if (units === 0n) throw new Error('金额太小,无法转账')
  return units
}

/**
 * A token's amount for the chain. A node that counts in other units would pay out another amount, and
 * what was shown may come from the same machine: so the best known tokens have to be as they are known.
 */
export function tokenUnits(payment: Payment, decimals: number): bigint {
  const isOther = (told = decimals) => told !== decimals
  if (isOther(payment.decimals) || isOther(stablecoinAt(payment.tokenAddress)?.decimals)) {
    throw new Error('代币信息前后不一致,没有签名')
  }
  return baseUnits(payment.amount, decimals)
}

/** Above this no fee was ever usual on chains that are not in the table. */
const HIGHEST_FEE = 500

/** A node may be wrong, or lie: whatever it answers, no balance is burnt as a fee. */
export function ensureReasonableFee(chain: string, fee: number): void {
  // What is no number at all is not below it, either.
  if (!(fee <= (chainRecord(chain)?.highestFee ?? HIGHEST_FEE))) {
    throw new Error('网络费异常高,没有签名,请稍后重试')
  }
}

/** Fees move from block to block: up to this many times the fee that was shown is agreed to. */
const FEE_ROOM = 2

/** Answers the highest fee that the user agreed to. When this one is higher, the app shows it and asks again. */
export function ensureAgreedFee({ shownFee = 0 }: Pick<Job, 'shownFee'>, fee: number): number {
  if (!(fee <= shownFee * FEE_ROOM))
    throw new KeyPageError('FEE_ROSE', '网络费涨了。请核对新的网络费,再确认一次。', { fee })
  return shownFee * FEE_ROOM
}

/** The balance does not pay for the amount; nor for the fee, in the chain's coin, where one is named. */
export const insufficientBalance = (fee?: number) =>
  new KeyPageError('TOO_LITTLE', '余额不足,或不够支付网络手续费', { fee })

/** For what is paid in something else. The app tells how to get the coin. */
export const insufficientFeeBalance = (coin: string, fee: number) =>
  new KeyPageError('NO_FEE_COIN', `本链 ${coin} 不足以支付矿工费`, { fee, coin }) // not shown
