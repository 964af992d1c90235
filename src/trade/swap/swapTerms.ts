import type { AssetAmount } from '../../../workers/chains/assets'
import { MAY_DO_MORE, UNKNOWN_RESULT } from '../../../workers/chains/simulationResult'
import type { Terms } from '../../../workers/chains/terms'
import { signMpc } from '../../account/keys/bridge'
import type { SwapRoute, SwapToken } from '../../api/wallet'
import { isGenuine } from '../../chains/isGenuine'
import { decimalText, toBaseUnits } from '../../format/amounts'
import { coinDecimals, isNative, type PayableToken } from './tokens'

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
export const minReceived = ({ amountOutReadable }: SwapRoute, slippageBps: number) =>
  (amountOutReadable ?? 0) * (1 - slippageBps / 10_000)

/** Figures of floating point may be off by this share. */
const ROUNDING = 1e-9

const addressOf = (token: SwapToken) => (isNative(token) ? undefined : token.address)

/** As the chain has them, whatever a list says. */
const decimalsOf = async (chain: string, token?: string) =>
  token ? (await signMpc().call('tokenDecimals', { chain, token })).decimals : coinDecimals(chain)

/** What the user agrees to with a swap that takes so many base units, and the least that it brings. */
export async function termsOfSwap(
  order: SwapDeal,
  units: string,
): Promise<{ terms: Terms; least: AssetAmount }> {
  const { route, slippageBps, fromTok, toTok, fromChain, toChain } = order
  const { symbol, decimals } = fromTok
  const token = addressOf(fromTok)
  const bought = addressOf(toTok)
  const [known, boughtDecimals] = await Promise.all([
    decimalsOf(fromChain, token),
    decimalsOf(toChain, bought),
  ])
  // A list that counts a token in other units, or calls it by a false name, changes what was typed.
  const isAsListed =
    decimals === known &&
    isGenuine({ chain: fromChain, symbol, token, decimals }) &&
    isGenuine({ chain: toChain, symbol: toTok.symbol, token: bought, decimals: boughtDecimals })
  if (!isAsListed) throw new Error('代币信息前后不一致,没有签名')
  const leastText = decimalText(minReceived(route, slippageBps) * (1 - ROUNDING)) ?? '0'
  const least = { units: String(toBaseUnits(leastText, boughtDecimals)), token: bought }
  // A bridge delivers later and elsewhere, and Tron tries nothing out.
  const comesAtOnce = fromChain === toChain && fromChain !== 'TRX'
  const terms = {
    pays: [{ units, token }],
    gets: comesAtOnce ? [least] : [],
    // Where a chain tries nothing out, only the call's own words and the exact approval limit it.
    // The trusted contracts keep nothing that is the wallet's.
    risks: [UNKNOWN_RESULT, MAY_DO_MORE],
  }
  return { terms, least }
}
