/*
 * Looks up what a transaction that was already sent has paid, from the chain's own node. EVM
 * chains share one receipt calculation, and the others each read their node's answer and scale it
 * with coins(). Failed requests aren't caught here, so they reach the caller as errors, apart from
 * the null results.
 */
import { isEvmChain } from '../../chains/catalogue'
import { fromBaseUnits } from '../../format/amounts'
import { nodes } from '../../platform/settings'
import { evmRpcCall } from '../evmRpc'
import { askSui, fetchJson, jsonRpc } from '../fetchJson'
import { READ_TIMEOUT_MS as timeoutMs } from './readings'

type Receipt = { gasUsed: string; effectiveGasPrice: string; l1Fee?: string } | null
type SuiGas = Record<'computationCost' | 'storageCost' | 'storageRebate', number>
type SuiPaid = { effects?: { gasEffects?: { gasSummary?: SuiGas | null } | null } | null }

const SUI_PAID = `query getTransactionBlock($digest: String!) {
  transaction(digest: $digest) {
    effects { gasEffects { gasSummary { computationCost storageCost storageRebate } } }
  }
}`

/** Returns the paid fee in the chain's coin, or null if no node knows it. */
export async function paidFee(chain: string, hash: string): Promise<number | null> {
  if (isEvmChain(chain)) {
    const receipt = await evmRpcCall<Receipt>(chain, 'eth_getTransactionReceipt', [hash], timeoutMs)
    if (!receipt) return null
    const { gasUsed, effectiveGasPrice, l1Fee } = receipt
    // BigInt reads the hex strings and keeps the product exact. 21,000 gas at 5 gwei without an
    // l1Fee is 105,000,000,000,000 wei, or 0.000105.
    const wei = BigInt(gasUsed) * BigInt(effectiveGasPrice) + BigInt(l1Fee ?? 0)
    return Number(fromBaseUnits(wei, 18))
  }
  switch (chain) {
    case 'SOL': {
      // Without a maximum version, the node answers versioned transactions with an error.
      const options = { maxSupportedTransactionVersion: 0, commitment: 'confirmed' }
      type Found = { meta?: { fee?: number } } | null
      const read = jsonRpc<Found>(nodes.solana, 'getTransaction', [hash, options], timeoutMs)
      return coins((await read)?.meta?.fee, 9)
    }
    case 'TRX': {
      const url = `${nodes.tron}/wallet/gettransactioninfobyid`
      const info = await fetchJson<{ id?: string; fee?: number }>(url, {
        body: { value: hash },
        timeoutMs,
      })
      // An answer without an id means an unknown transaction. With an id, a missing fee counts as
      // 0.
      return info.id ? coins(info.fee ?? 0, 6) : null
    }
    case 'SUI': {
      const found = await askSui<{ transaction?: SuiPaid | null }>(
        SUI_PAID,
        { digest: hash },
        timeoutMs,
      )
      const gas = found.transaction?.effects?.gasEffects?.gasSummary
      if (!gas) return null
      const { computationCost, storageCost, storageRebate } = gas
      // Number() keeps + from joining the values if they arrive as strings. The rebate can exceed
      // the costs, which makes the fee negative.
      return coins(Number(computationCost) + Number(storageCost) - Number(storageRebate), 9)
    }
    case 'BTC':
    case 'BTC_TR': {
      const url = `${nodes.bitcoin}/tx/${encodeURIComponent(hash)}`
      return coins((await fetchJson<{ fee?: number }>(url, { timeoutMs })).fee, 8)
    }
    default:
      return null
  }
}

/**
 * Keeps an unknown fee (null) apart from a fee of 0.
 */
const coins = (units: number | undefined, decimals: number) =>
  units === undefined ? null : units / 10 ** decimals
