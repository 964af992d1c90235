import { receivingAddress } from '../../account/checkedAddresses'
import type { SessionUser, WalletRecord } from '../../account/session'
import {
  SwapAgg,
  type SwapBuild,
  type SwapQuote,
  type SwapRoute,
  type SwapToken,
} from '../../api/wallet'
import { isEvmChain } from '../../chains/catalogue'
import { toBaseUnits } from '../../format/amounts'
import { fmtT } from '../../i18n/i18n'
import { webHost } from '../../platform/settings'
import { DEFAULT_CLIENT_CONFIG } from '../../wallet/config/defaults'
import { hasRouter } from './routers'
import { type AgreedSwap, swapOnEvm, swapOnSolana, swapOnTron } from './signSwap'
import { type SwapDeal, termsOfSwap } from './swapTerms'
import { coinDecimals, type PayableToken } from './tokens'

/** What swapping keeps back for network fees when the client configuration says nothing. */
export const GAS_MIN = DEFAULT_CLIENT_CONFIG.swap.gasMin

type Kind = {
  runsOn: (chain: string) => boolean
  sign: (swap: AgreedSwap, built: SwapBuild) => Promise<{ txHash: string }>
}

/** The kinds of transactions that the app runs. */
const KINDS = new Map<string, Kind>([
  ['evm_tx', { runsOn: isEvmChain, sign: swapOnEvm }],
  ['sol_versioned', { runsOn: (chain) => chain === 'SOL', sign: swapOnSolana }],
  ['trx_trigger', { runsOn: (chain) => chain === 'TRX', sign: swapOnTron }],
])

export const canExec = (kind: string) => KINDS.has(kind)

/** Decimal text in whole units as base units. Surplus digits are cut. */
export function parseUnits(text: string, decimals: number): string {
  if (!/^[\d.]*$/.test(text)) throw new Error('Not an amount')
  return toBaseUnits(text, decimals).toString()
}

export type QuoteRequest = {
  fromChain: string
  toChain: string
  fromTok: PayableToken
  toTok: SwapToken
  /** Decimal text in whole units. */
  amountIn: string
  fromAddress: string
  toAddress?: string
  slippageBps: number
}

/** Asks for a quote. `route` is the one to execute, or null when there is none. */
export async function quoteSwap(
  request: QuoteRequest,
): Promise<{ resp: SwapQuote; route: SwapRoute | null }> {
  const { fromChain, toChain, fromTok, toTok, fromAddress } = request
  const resp = await SwapAgg.quote({
    fromChain,
    fromToken: fromTok.address,
    fromSymbol: fromTok.symbol,
    fromDecimals: fromTok.decimals,
    fromIsNative: !!fromTok.isNative,
    toChain,
    toToken: toTok.address,
    toSymbol: toTok.symbol,
    // Only an estimate of what comes in hangs on them.
    toDecimals: toTok.decimals ?? coinDecimals(toChain),
    toIsNative: !!toTok.isNative,
    amountIn: parseUnits(request.amountIn, fromTok.decimals),
    fromAddress,
    toAddress: request.toAddress || fromAddress,
    slippageBps: request.slippageBps,
  })
  return { resp, route: hasRouter(fromChain, toChain) ? chooseRoute(resp) : null }
}

/** The recommended route, else the first that the app can run, else the first at all. */
export function chooseRoute({ ok, routes: sent, recommended_route_id }: SwapQuote) {
  if (!ok || !Array.isArray(sent)) return null
  // Nobody can agree to a price that is not named.
  const routes = sent.filter((route) => Number(route?.amountOutReadable) > 0)
  const runnable = routes.filter(({ kind }) => canExec(kind))
  const recommended = runnable.find(({ route_id }) => route_id === recommended_route_id)
  return recommended ?? runnable[0] ?? routes[0] ?? null
}

export type SwapOrder = SwapDeal & {
  /** Decimal text in whole units. */
  amountIn: string
  wallet: WalletRecord
  user: SessionUser
  fromAddress: string
  /** The wallet's Solana address, or nothing. */
  solAddr: string
  /** The network fee as it was shown, in the chain's coin. */
  fee?: number
  /** Ask the service to pay the network fee. */
  sponsor?: { estGasNative: string }
}

type SwapReport = {
  /** Every text passes through it before it is reported or thrown. */
  t: (text: string) => string
  onStatus?: (text: string) => void
}

/** Builds the route, has the active wallet sign it and broadcasts it. Every attempt builds anew. */
export async function executeSwap(
  order: SwapOrder,
  { t, onStatus }: SwapReport,
): Promise<{ txHash: string }> {
  const { route, fromTok, fromChain, toChain, fromAddress } = order
  const report = (text: string) => onStatus?.(t(text))

  if (!canExec(route.kind)) {
    const text = t('该路由类型暂未在 App 内执行,请用网页版 {host}')
    const told = fmtT(text, { host: new URL(webHost).host })
    throw Object.assign(new Error(told), { code: 'SIGNING_REFUSED' })
  }
  report('构建交易…')
  // Whoever names the wallet's addresses could name their own: only what its keys open gets anything.
  const recipient = receivingAddress(order.wallet, toChain)
  if (!recipient) throw new Error('你的钱包没有目标网络的收款地址,无法跨链到该网络')

  const units = parseUnits(order.amountIn, fromTok.decimals)
  const [{ built }, { terms, least }] = await Promise.all([
    SwapAgg.build({
      route_id: route.route_id,
      sender: fromAddress,
      recipient,
      solPublicKey: order.solAddr || undefined,
    }),
    termsOfSwap(order, units),
  ])
  const kind = KINDS.get(built?.kind ?? '')
  // What was typed is an amount of the coins of this chain, not of another's.
  if (!built || !kind?.runsOn(fromChain)) throw new Error('build 返回异常')
  const arrival = { chain: toChain, to: recipient, least }
  return kind.sign({ order, units, terms, arrival, report }, built)
}
