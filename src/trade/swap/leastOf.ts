import type { SwapRoute } from '../../api/wallet'
import { normalAddress } from '../../chains/tokenKeys'
import { decimalText } from '../../format/amounts'
import { simulateBalanceChanges } from '../../wallet/simulateBalanceChanges'
import type { SwapOrder } from './engine'
import { isNative } from './tokens'

/** What a swap has to bring, in whole units: the offer less the slippage that was agreed to. */
export const leastOf = ({ amountOutReadable }: SwapRoute, slippageBps: number) =>
  (amountOutReadable ?? 0) * (1 - slippageBps / 10_000)

/** Figures of floating point may be off by this share. */
const ROUNDING = 1e-9

/** The same for whoever has to see to it, on a chain where the swap itself can. */
export function leastComing({ route, slippageBps, toTok }: SwapOrder) {
  const amount = decimalText(leastOf(route, slippageBps) * (1 - ROUNDING)) ?? '0'
  return { amount, mint: isNative(toTok) ? undefined : toTok.address }
}

type Call = { to: string; data?: string; value?: string }

/**
 * Whether a transaction on an EVM chain would bring less than was agreed to. It is tried out on
 * the chain as it is, for whoever built it may have written any least amount into it. Only what is
 * known counts: a chain that can't be asked holds up no swap.
 */
export async function bringsLess(order: SwapOrder, { to, data, value }: Call): Promise<boolean> {
  const { fromChain, toChain, fromAddress, toTok, route, slippageBps } = order
  // A bridge delivers later and elsewhere.
  if (fromChain !== toChain) return false
  const call = { from: fromAddress, to, data, value: `0x${BigInt(value || 0).toString(16)}` }
  const changes = await simulateBalanceChanges(fromChain, call)
  if (!Array.isArray(changes)) return false
  const wanted = isNative(toTok) ? '' : normalAddress(toTok.address)
  const brought = changes
    .filter(({ dir, contract }) => dir === 'in' && normalAddress(contract ?? '') === wanted)
    .reduce((sum, { amount }) => sum + Number(amount), 0)
  return brought < leastOf(route, slippageBps) * (1 - ROUNDING)
}
