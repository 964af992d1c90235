/*
 * Chooses how to estimate a transfer fee from the chain key. EVM chains come first, then the
 * chains with an estimator of their own, then the table of fixed amounts. It also passes on the
 * estimate for contract calls, so callers need only this module.
 */
import { isEvmChain } from '../../chains/catalogue'
import { estimateEvmFee } from './evmFee'
import { estimateBtcFee, estimateSolFee, estimateSuiFee } from './otherFees'
import type { FeeEstimate, FeeSubject } from './readings'
import { estimateTrxFee } from './tronFee'

export { estimateEvmCallFee } from './evmFee'
export type { FeeEstimate } from './readings'

/** Chains whose transfers always cost about the same. */
const FIXED_FEES: Readonly<Record<string, FeeEstimate>> = {
  CFX: { amount: 0.000021, symbol: 'CFX', note: '另按占用存储收少量抵押(可退)' },
  DOGE: { amount: 1, symbol: 'DOGE' },
  TON: { amount: 0.01, symbol: 'TON' },
  XRP: { amount: 0.00001, symbol: 'XRP' },
  APTOS: { amount: 0.001, symbol: 'APT' },
  NEAR: { amount: 0.001, symbol: 'NEAR' },
  DOT: { amount: 0.002, symbol: 'DOT', note: '按典型转账手续费估算' },
  KSM: { amount: 0.002, symbol: 'KSM', note: '按典型转账手续费估算' },
  XLM: { amount: 0.00001, symbol: 'XLM', note: '固定基础手续费' },
  ALGO: { amount: 0.001, symbol: 'ALGO', note: '固定手续费' },
  EGLD: { amount: 0.00005, symbol: 'EGLD', note: '固定 gas 费估算' },
  CSPR: { amount: 0.1, symbol: 'CSPR', note: '固定手续费,转账最低 2.5 CSPR' },
  INJ: { amount: 0.0008, symbol: 'INJ' },
  COSMOS: { amount: 0.0038, symbol: 'ATOM' },
  OSMO: { amount: 0.0038, symbol: 'OSMO' },
  CELESTIA: { amount: 0.015, symbol: 'TIA' },
  DYDX: { amount: 0.0025, symbol: 'DYDX' },
  MEC: { amount: 0.00003, symbol: 'MEC' },
}

/**
 * Estimates the fee of a transfer. Uses configured or built-in values if no node answers. Returns
 * null for chains without a rule.
 */
export async function estimateFee(
  chain: string,
  isNative: boolean,
  subject: FeeSubject = {},
): Promise<FeeEstimate | null> {
  // This check precedes the table, so `CONFLUX` is estimated as an EVM chain, while `CFX`, with
  // the same coin, has a fixed fee.
  if (isEvmChain(chain)) {
    return estimateEvmFee(chain, isNative, subject)
  }
  switch (chain) {
    case 'SOL':
      return estimateSolFee(isNative, subject)
    case 'TRX':
      return estimateTrxFee(isNative, subject)
    // These share an estimator, which needs the key because their fees differ: at the same rate,
    // `BTC_TR` costs less than `BTC`.
    case 'BTC':
    case 'BTC_TR':
    case 'LTC':
      return estimateBtcFee(chain, subject)
    case 'SUI':
      return estimateSuiFee()
    default:
      // A plain lookup of a key such as `constructor` would return an inherited function instead
      // of null.
      return Object.hasOwn(FIXED_FEES, chain) ? (FIXED_FEES[chain] ?? null) : null
  }
}
