import { type ChainFamily, chainRecord } from '../../src/chains/chainTable'
import { isAddress } from '../../src/chains/isAddress'
import { stablecoinAt } from '../../src/chains/stablecoinAt'
import { type About, KeyPageError } from '../failures'
import type { Signer } from '../signer'

/** A transaction in the chain's own encoding. */
export type Signed = {
  family: 'EVM' | 'TRX' | 'SOL' | 'SUI' | 'BTC'
  hash: string
  transaction: string
}

/** Identifies a payment. The same name means the same payment until that one is confirmed. */
export type PaymentOrder = {
  name: string
  about?: About
  /** Sites may repeat a payment on purpose, so the user isn't asked about it. */
  mayRepeat?: true
  /** Named after its purpose, such as a red packet, which is never paid twice. */
  isOnce?: boolean
}

/** What is needed to sign a transaction and send it. */
export type Job = {
  userId: number
  signer: Signer
  /** URL of the chain's node. */
  node: string
  /** The fee that the user saw, in the native coin. Absent if none was confirmed. */
  shownFee?: number
  /** Absent for preparations, such as an approval. */
  order?: PaymentOrder
  /** The user's answer about an earlier equal payment: `true` allows both, "instead" replaces it. */
  again?: boolean | 'instead'
  /** Throws if the app has stopped waiting. Nothing may be sent then. */
  ensureInTime(): void
  /** Called with the transaction hash right before it is sent. */
  onSending?(hash: string): void
  /** Called when a node has accepted or refused the transaction, maybe after the response. */
  onStateChange?(hash: string, state: 'signed' | 'sent' | 'refused'): void
}

/** Sends a signed transaction. Also used for retries. */
export type SendSigned = (job: Omit<Job, 'signer' | 'userId'>, signed: Signed) => Promise<string>

export type Payment = {
  to: string
  /** In whole units, as a decimal string. */
  amount: string
  /** Contract, mint or coin type. Absent for the native coin. */
  tokenAddress?: string
  /** Decimals of the token that the displayed amount is based on. */
  decimals?: number
  /** Address to pay from, if the wallet has several on this chain. */
  from?: string
}

/** Trims a typed address. Throws if it is invalid. */
export function checkedAddress(family: ChainFamily, typed: string): string {
  if (!isAddress(family, typed)) throw new Error('收款地址有误,请核对每个字符')
  return typed.trim()
}

/** Returns the wallet's address for a chain family, or the one that the user has `chosen`. */
export function ownAddress({ addresses }: Signer, family: string, chosen = addresses[family]) {
  if (!chosen) throw new Error('该网络尚未派生地址')
  return chosen
}

/**
 * Converts a typed amount such as "0.5" to base units. Surplus digits are cut, not rounded, to
 * never pay more than was typed.
 */
export function baseUnits(amountText: string, decimals: number): bigint {
  const [, whole = '', fraction = ''] = /^(\d*)\.?(\d*)$/.exec(amountText.trim()) ?? []
  if (!whole && !fraction) throw new Error('金额格式不正确')
  const units = BigInt(whole + fraction.slice(0, decimals).padEnd(decimals, '0'))
  if (units === 0n) throw new Error('金额太小,无法转账')
  return units
}

/**
 * Converts an amount of a token to base units. Wrong decimals would change the amount, and both the
 * node and the token list may be wrong. The decimals of known stablecoins are fixed.
 */
export function tokenUnits(payment: Payment, decimals: number): bigint {
  const isOther = (value = decimals) => value !== decimals
  if (isOther(payment.decimals) || isOther(stablecoinAt(payment.tokenAddress)?.decimals)) {
    throw new Error('代币信息前后不一致,没有签名')
  }
  return baseUnits(payment.amount, decimals)
}

/** Limit for chains that are not in the table, in their native coin. */
const HIGHEST_FEE = 500

/** The fee limit, which protects the balance from a node that returns an absurd fee. */
export function ensureReasonableFee(chain: string, fee: number): void {
  // Written this way to reject NaN, too.
  if (!(fee <= (chainRecord(chain)?.highestFee ?? HIGHEST_FEE))) {
    throw new Error('网络费异常高,没有签名,请稍后重试')
  }
}

/** Fees change with each block. Up to this multiple of the displayed fee counts as confirmed. */
const FEE_ROOM = 2

/**
 * Returns the highest fee that the user has confirmed. Throws if the current one is higher, and the
 * app asks again.
 */
export function ensureAgreedFee({ shownFee = 0 }: Pick<Job, 'shownFee'>, fee: number): number {
  if (!(fee <= shownFee * FEE_ROOM))
    throw new KeyPageError('FEE_ROSE', '网络费涨了。请核对新的网络费,再确认一次。', { fee })
  return shownFee * FEE_ROOM
}

/** Also used if the balance doesn't cover the fee, which is then given in the native coin. */
export const insufficientBalance = (fee?: number) =>
  new KeyPageError('TOO_LITTLE', '余额不足,或不够支付网络手续费', { fee })

/** For token payments without enough of the native coin. The app tells the user how to get it. */
export const insufficientFeeBalance = (coin: string, fee: number) =>
  new KeyPageError('NO_FEE_COIN', `本链 ${coin} 不足以支付矿工费`, { fee, coin }) // not shown
