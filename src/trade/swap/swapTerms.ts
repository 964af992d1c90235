import type { AssetAmount } from '../../../workers/chains/assets'
import { MAY_DO_MORE, UNKNOWN_RESULT } from '../../../workers/chains/simulationResult'
import type { Terms } from '../../../workers/chains/terms'
import { signMpc } from '../../account/keys/bridge'
import type { SwapRoute, SwapToken } from '../../api/wallet'
import { isGenuine } from '../../chains/isGenuine'
import { decimalText, toBaseUnits } from '../../format/amounts'
import { coinDecimals, isNative, type PayableToken } from './tokens'

/** The tokens and the price of a swap. */
export type SwapDeal = {
  route: SwapRoute
  fromTok: PayableToken
  toTok: SwapToken
  fromChain: string
  toChain: string
  slippageBps: number
}

/** Returns the minimum received amount in whole units: the quoted amount less the slippage. */
export const minReceived = ({ amountOutReadable }: SwapRoute, slippageBps: number) =>
  (amountOutReadable ?? 0) * (1 - slippageBps / 10_000)

/** The relative rounding error of floating-point numbers. */
const ROUNDING = 1e-9

const addressOf = (token: SwapToken) => (isNative(token) ? undefined : token.address)

/** Reads the decimals from the chain, since a token list could be wrong. */
const decimalsOf = async (chain: string, token?: string) =>
  token ? (await signMpc().call('tokenDecimals', { chain, token })).decimals : coinDecimals(chain)

/** Returns the terms of a swap that pays `units` base units, and the minimum that it has to bring. */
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
  // With wrong decimals or a false name, the user would pay or receive something else than displayed.
  const isAsListed =
    decimals === known &&
    isGenuine({ chain: fromChain, symbol, token, decimals }) &&
    isGenuine({ chain: toChain, symbol: toTok.symbol, token: bought, decimals: boughtDecimals })
  if (!isAsListed) throw new Error('代币信息前后不一致,没有签名')
  const leastText = decimalText(minReceived(route, slippageBps) * (1 - ROUNDING)) ?? '0'
  const minimum = { units: String(toBaseUnits(leastText, boughtDecimals)), token: bought }
  // A bridge delivers later on another chain, and Tron has no simulations.
  const comesAtOnce = fromChain === toChain && fromChain !== 'TRX'
  const terms = {
    pays: [{ units, token }],
    gets: comesAtOnce ? [minimum] : [],
    // On chains without simulations, the call itself and the exact approval limit the swap. The known routers hold
    // no deposits of the wallet that the call could use.
    risks: [UNKNOWN_RESULT, MAY_DO_MORE],
  }
  return { terms, least: minimum }
}
