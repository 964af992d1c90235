import {
  decodeFunctionData,
  erc20Abi,
  getAddress,
  type Hex,
  parseTransaction,
  recoverTransactionAddress,
  type TransactionSerialized,
} from 'viem'
import type { Leg } from '../ledger'

export type Call = { from: string; to: string | null; value: bigint; data: Hex }

/** What a transaction means to do, before anybody knows whether it succeeds. */
export function intendedLegs({ from, to, value, data }: Call): Leg[] {
  const target = to ?? ''
  const legs: Leg[] = []
  if (value > 0n || data === '0x') legs.push({ from, to: target, token: '', units: value })
  try {
    const { functionName, args } = decodeFunctionData({ abi: erc20Abi, data })
    if (functionName === 'transfer') {
      legs.push({ from, to: getAddress(args[0]), token: target, units: args[1] })
    }
    if (functionName === 'approve') {
      legs.push({ from, to: getAddress(args[0]), token: target, units: args[1], approval: true })
    }
  } catch {
    // A call of some other contract.
  }
  return legs.length ? legs : [{ from, to: target, token: '', units: 0n }]
}

/** Of transactions with the same number, nodes keep the one that offers most. */
export function offerOf(raw: Hex) {
  const { nonce = 0, maxFeePerGas, gasPrice } = parseTransaction(raw as TransactionSerialized)
  return { nonce, price: maxFeePerGas ?? gasPrice ?? 0n }
}

/** Reads a signed transaction; fails on anything that is not one. */
export async function readTransaction(raw: Hex) {
  const transaction = parseTransaction(raw as TransactionSerialized)
  const { value = 0n, gas = 0n, gasPrice, maxFeePerGas = gasPrice ?? 0n } = transaction
  const from = await recoverTransactionAddress({
    serializedTransaction: raw as TransactionSerialized,
  })
  return {
    chainId: transaction.chainId,
    nonce: transaction.nonce ?? 0,
    /** What its sender needs to have. */
    cost: value + gas * maxFeePerGas,
    /** It would have accounts of people run code, which could hand on what is only lent to them. */
    runsCode: transaction.type === 'eip7702',
    call: {
      from: getAddress(from),
      to: transaction.to ? getAddress(transaction.to) : null,
      value,
      data: transaction.data ?? ('0x' as const),
    },
  }
}
