import { receivingAddress } from '../../account/checkedAddresses'
import type { SessionUser, WalletRecord } from '../../account/session'
import { SwapAgg, type SwapQuote, type SwapRoute, type SwapToken } from '../../api/wallet'
import { isEvmChain } from '../../chains/catalogue'
import { toBaseUnits } from '../../format/amounts'
import { fmtT } from '../../i18n/i18n'
import { webHost } from '../../platform/settings'
import { DEFAULT_CLIENT_CONFIG } from '../../wallet/config/defaults'
import { hasRouter } from './routers'
import {
  type BuiltSwap,
  type CheckedSwap,
  checkOnEvm,
  checkOnTron,
  swapOnEvm,
  swapOnSolana,
  swapOnTron,
  UnsafeRouteError,
} from './signSwap'
import { type SwapDeal, termsOfSwap } from './swapTerms'
import { coinDecimals, type PayableToken } from './tokens'

/** The default reserve for network fees. The client configuration can change it. */
export const GAS_MIN = DEFAULT_CLIENT_CONFIG.swap.gasMin

type Kind = {
  runsOn: (chain: string) => boolean
  /** Fails if the transaction isn't safe to sign. */
  check?: (order: SwapOrder, swap: BuiltSwap) => Promise<CheckedSwap>
  sign: (
    swap: CheckedSwap & { order: SwapOrder; report: (text: string) => void },
  ) => Promise<{ txHash: string }>
}

/** The kinds of transactions that the app can sign. */
const KINDS = new Map<string, Kind>([
  ['evm_tx', { runsOn: isEvmChain, check: checkOnEvm, sign: swapOnEvm }],
  // The key page reads the whole transaction.
  ['sol_versioned', { runsOn: (chain) => chain === 'SOL', sign: swapOnSolana }],
  ['trx_trigger', { runsOn: (chain) => chain === 'TRX', check: checkOnTron, sign: swapOnTron }],
])

export const canExec = (kind: string) => KINDS.has(kind)

/** Converts decimal text to base units. Surplus digits are cut. */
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

/** Returns the offered routes, the best one first. */
export async function quoteSwap(request: QuoteRequest): Promise<SwapRoute[]> {
  const { fromChain, toChain, fromTok, toTok, fromAddress } = request
  const quote = await SwapAgg.quote({
    fromChain,
    fromToken: fromTok.address,
    fromSymbol: fromTok.symbol,
    fromDecimals: fromTok.decimals,
    fromIsNative: !!fromTok.isNative,
    toChain,
    toToken: toTok.address,
    toSymbol: toTok.symbol,
    // Only used to estimate the received amount.
    toDecimals: toTok.decimals ?? coinDecimals(toChain),
    toIsNative: !!toTok.isNative,
    amountIn: parseUnits(request.amountIn, fromTok.decimals),
    fromAddress,
    toAddress: request.toAddress || fromAddress,
    slippageBps: request.slippageBps,
  })
  return hasRouter(fromChain, toChain) ? sortRoutes(quote) : []
}

/** The recommended route comes first. Routes that the app can't sign are only kept if there is no other. */
export function sortRoutes({ ok, routes: offered, recommended_route_id }: SwapQuote): SwapRoute[] {
  if (!ok || !Array.isArray(offered)) return []
  // Without an amount, the user couldn't see what they agree to.
  const routes = offered.filter((route) => Number(route?.amountOutReadable) > 0)
  const runnable = routes.filter(({ kind }) => canExec(kind))
  if (!runnable.length) return routes
  const isRecommended = ({ route_id }: SwapRoute) => route_id === recommended_route_id
  return [...runnable.filter(isRecommended), ...runnable.filter((route) => !isRecommended(route))]
}

export type SwapOrder = SwapDeal & {
  /** Decimal text in whole units. */
  amountIn: string
  wallet: WalletRecord
  user: SessionUser
  fromAddress: string
  /** The wallet's Solana address, or nothing. */
  solAddr: string
  /** The displayed network fee, in the chain's coin. */
  fee?: number
  /** Ask the service to pay the network fee. */
  sponsor?: { estGasNative: string }
  /** The route's transaction, if it was built and checked before the review. It can be signed once. */
  checked?: CheckedSwap
}

type SwapReport = {
  /** Translates the reported texts. */
  t: (text: string) => string
  onStatus?: (text: string) => void
}

/** Builds the route's transaction and checks it. */
async function checkRoute(order: SwapOrder): Promise<CheckedSwap> {
  const { route, fromTok, fromChain, toChain, fromAddress } = order
  // The service could name its own address, so the recipient is one that the wallet has keys for.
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
  // The amount counts coins of this chain, not of another one.
  if (!built || !kind?.runsOn(fromChain)) throw new Error('build 返回异常')
  const swap = { built, units, terms, arrival: { chain: toChain, to: recipient, least } }
  return kind.check?.(order, swap) ?? swap
}

/** Returns an order for the first of the routes that is safe to sign. */
export async function findSafeRoute(orders: SwapOrder[]): Promise<SwapOrder> {
  const failures: unknown[] = []
  for (const order of orders) {
    try {
      return { ...order, checked: await checkRoute(order) }
    } catch (error) {
      failures.push(error)
    }
  }
  // After a lost connection nobody knows whether the route was safe.
  throw failures.find((error) => !(error instanceof UnsafeRouteError)) ?? failures[0]
}

/** Has the active wallet sign the order's transaction, and sends it. */
export async function executeSwap(
  order: SwapOrder,
  { t, onStatus }: SwapReport,
): Promise<{ txHash: string }> {
  const report = (text: string) => onStatus?.(t(text))
  if (!canExec(order.route.kind)) {
    const text = t('该路由类型暂未在 App 内执行,请用网页版 {host}')
    const message = fmtT(text, { host: new URL(webHost).host })
    throw Object.assign(new Error(message), { code: 'SIGNING_REFUSED' })
  }
  report('构建交易…')
  const checked = order.checked ?? (await checkRoute(order))
  const kind = KINDS.get(checked.built.kind)
  if (!kind) throw new Error('build 返回异常')
  return kind.sign({ ...checked, order, report })
}
