import { UNFORESEEN } from '../../../workers/chains/foreseen'
import type { Terms } from '../../../workers/chains/terms'
import { signMpc } from '../../account/keys/bridge'
import type { SwapRoute, SwapToken } from '../../api/wallet'
import { chainRecord } from '../../chains/chainTable'
import { decimalText, toBaseUnits } from '../../format/amounts'
import { isNative, type PayableToken } from './tokens'

/** What is exchanged for what, and on which conditions. */
export type SwapDeal = {
  route: SwapRoute
  fromTok: PayableToken
  toTok: SwapToken
  fromChain: string
  toChain: string
  slippageBps: number
}

/** What a swap has to bring, in whole units: the offer less the slippage that was agreed to. */
export const leastOf = ({ amountOutReadable }: SwapRoute, slippageBps: number) =>
  (amountOutReadable ?? 0) * (1 - slippageBps / 10_000)

/** Figures of floating point may be off by this share. */
const ROUNDING = 1e-9

const COIN_DECIMALS: Record<string, number> = { SOL: 9, TRX: 6 }
const coinDecimals = (chain: string) => COIN_DECIMALS[chain] ?? 18

/** What a bridge or router may ask for itself, in the chain's coin: ten times the usual. */
const highestExtra = (chain: string) =>
  toBaseUnits(decimalText(chainRecord(chain)?.bridgeReserve) ?? '0', coinDecimals(chain)) * 10n

/** What has to come in with the swap itself. A bridge delivers later and elsewhere. */
async function gets({ route, slippageBps, toTok, fromChain, toChain }: SwapDeal) {
  if (fromChain !== toChain || fromChain === 'TRX') return []
  const token = isNative(toTok) ? undefined : toTok.address
  const decimals = token
    ? (await signMpc().call('tokenDecimals', { chain: toChain, token })).decimals
    : coinDecimals(toChain)
  const least = decimalText(leastOf(route, slippageBps) * (1 - ROUNDING)) ?? '0'
  return [{ units: String(toBaseUnits(least, decimals)), token }]
}

/** What the user agrees to with a swap that takes so many base units. */
export async function termsOfSwap(order: SwapDeal, units: string): Promise<Terms> {
  const { fromTok, fromChain, toChain } = order
  // A swap of coins on one chain has nothing to ask for beside them, and on Solana the page knows what.
  const isPlain = fromChain === 'SOL' || (isNative(fromTok) && fromChain === toChain)
  const paid = { units, token: isNative(fromTok) ? undefined : fromTok.address }
  return {
    pays: isPlain ? [paid] : [paid, { units: String(highestExtra(fromChain)) }],
    gets: await gets(order),
    // Where a chain tries nothing out, only the call's own words and the exact approval limit it.
    risks: [UNFORESEEN],
  }
}
