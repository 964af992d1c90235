/*
 * Works out what a Tron transaction costs and does, and leaves the writing to the `apply` of the
 * returned outcome. Validation comes first and throws a `Refusal`. A contract call that passes it
 * may still fail, and then yields an outcome with a fee. Balances, bandwidth and allowances change
 * only when the caller runs `apply`.
 */
import { toHex } from 'viem'
import type { Ledger, Leg } from '../ledger'
import { FREE_BANDWIDTH, type TronAccounts } from './accounts'
import type { TokenCall, tokenContracts } from './token'
import type { TronTransaction } from './transaction'

/** Prices in sun. */
export const BANDWIDTH_PRICE = 1000n
export const ENERGY_PRICE = 100n
const OPENING_PRICE = 1_100_000n

export class Refusal extends Error {
  constructor(
    readonly code: string,
    message: string,
  ) {
    super(message)
  }
}

export type Outcome = {
  result: 'SUCCESS' | 'REVERT' | 'OUT_OF_ENERGY'
  legs: Leg[]
  /** The total fee, in sun. */
  fee: bigint
  apply(): void
}

/**
 * Calculates the result of a transaction, without applying it. Throws if no block would accept it.
 */
export function execute(
  { kind, owner, to, amount, data, size, feeLimit }: TronTransaction,
  /** The owner's balance in sun, and the same with the fee credit. */
  { coins, withCredit }: { coins: bigint; withCredit: bigint },
  ledger: Ledger,
  accounts: TronAccounts,
  callToken: ReturnType<typeof tokenContracts>,
): Outcome {
  const invalid = (reason: string) =>
    new Refusal('CONTRACT_VALIDATE_ERROR', `Contract validate error : ${reason}`)
  if (!accounts.find(owner)) throw invalid('account does not exist')

  // Bandwidth is free only if the whole transaction fits. With 400 of the 600 bytes used, a size
  // of 300 costs 300 * 1000 = 300,000 sun, not just the price of the 100 bytes above the limit.
  const isFree = accounts.used(owner) + size <= FREE_BANDWIDTH
  const bandwidthFee = isFree ? 0n : size * BANDWIDTH_PRICE
  const useBandwidth = () => isFree && accounts.use(owner, size)
  const pay = (fee: bigint, legs: Leg[]) => {
    ledger.add('TRX', owner, '', -ledger.feeCredits.use('TRX', owner, fee))
    for (const leg of legs) {
      if (leg.token) continue
      ledger.add('TRX', leg.from, '', -leg.units)
      ledger.add('TRX', leg.to, '', leg.units)
    }
  }

  if (kind === 'TransferContract') {
    if (to === owner) throw invalid('Cannot transfer TRX to yourself.')
    if (amount <= 0n) throw invalid('Amount must be greater than 0.')
    const isNew = !accounts.find(to)
    const fee = isNew ? OPENING_PRICE : bandwidthFee
    // The credit can cover the fee but not the amount, so the amount is also compared with the
    // plain balance. With 5,000,000 sun and a credit of 1,000,000, sending all 5,000,000 works as
    // long as the fee is at most 1,000,000.
    if (amount > coins || amount + fee > withCredit) throw invalid('balance is not sufficient.')
    const legs = [{ from: owner, to, token: '', units: amount }]
    return {
      result: 'SUCCESS',
      legs,
      fee,
      apply() {
        pay(fee, legs)
        if (isNew) accounts.open(to)
        else useBandwidth()
      },
    }
  }

  if (kind !== 'TriggerSmartContract') throw invalid('this kind of contract is not supported')
  const call = callToken(to, owner, toHex(data))
  if (!call) throw invalid('No contract or not a valid smart contract')
  const energyBudget = withCredit - amount - bandwidthFee
  if (amount > coins || energyBudget < 0n) {
    throw new Refusal('BANDWITH_ERROR', 'Account resource insufficient error.')
  }
  // The fee limit caps the energy but not the bandwidth. A limit of 10,000,000 sun buys at most
  // 100,000 energy, so a transfer that needs 130,000 runs out and still costs the whole limit.
  const affordable = (feeLimit < energyBudget ? feeLimit : energyBudget) / ENERGY_PRICE
  const { result, energy } = runCall(call, amount, affordable)
  const fee = bandwidthFee + energy * ENERGY_PRICE
  return {
    result,
    fee,
    legs: call.legs.length ? call.legs : [{ from: owner, to, token: '', units: 0n }],
    // The fee is due even if the call failed. `pay` gets no legs here, since `call.apply` moves
    // the tokens itself.
    apply() {
      pay(fee, [])
      useBandwidth()
      if (result === 'SUCCESS') call.apply()
    },
  }
}

function runCall(call: TokenCall, coins: bigint, affordable: bigint) {
  if (call.energy > affordable) return { result: 'OUT_OF_ENERGY', energy: affordable } as const
  // Token contracts don't accept coins.
  const isFine = !call.reverted && !coins
  return { result: isFine ? 'SUCCESS' : 'REVERT', energy: call.energy } as const
}
