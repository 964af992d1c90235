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

/** Returns the transfers and approvals that a transaction asks for, whether or not it succeeds. */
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
    // Not a call to a token.
  }
  return legs.length ? legs : [{ from, to: target, token: '', units: 0n }]
}

/**
 * Returns what nodes compare: of transactions with the same nonce, they keep the one with the
 * highest price.
 */
export function offerOf(raw: Hex) {
  const { nonce = 0, maxFeePerGas, gasPrice } = parseTransaction(raw as TransactionSerialized)
  return { nonce, price: maxFeePerGas ?? gasPrice ?? 0n }
}

/** Decodes a signed transaction. Throws if it is invalid. */
export async function readTransaction(raw: Hex) {
  const transaction = parseTransaction(raw as TransactionSerialized)
  const { value = 0n, gas = 0n, gasPrice, maxFeePerGas = gasPrice ?? 0n } = transaction
  const from = await recoverTransactionAddress({
    serializedTransaction: raw as TransactionSerialized,
  })
  return {
    chainId: transaction.chainId,
    nonce: transaction.nonce ?? 0,
    /** The maximum cost. The sender's balance has to cover it. */
    cost: value + gas * maxFeePerGas,
    /**
     * An EIP-7702 transaction lets user accounts run code, which could transfer their fee credit.
     */
    runsCode: transaction.type === 'eip7702',
    call: {
      from: getAddress(from),
      to: transaction.to ? getAddress(transaction.to) : null,
      value,
      data: transaction.data ?? ('0x' as const),
    },
  }
}
