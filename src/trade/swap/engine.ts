import { isAgreed, type Terms } from '../../../workers/chains/terms'
import { keyPageFailure } from '../../../workers/failures'
import { receivingAddress } from '../../account/checkedAddresses'
import { signMpc, type WalletRef } from '../../account/keys/bridge'
import type { SessionUser, WalletRecord } from '../../account/session'
import { Swap, SwapAgg, type SwapQuote, type SwapRoute, type SwapToken } from '../../api/wallet'
import { EVM_KEYS, isEvmChain } from '../../chains/catalogue'
import { chainCan } from '../../chains/chainTable'
import { fromBaseUnits, toBaseUnits } from '../../format/amounts'
import { fmtT } from '../../i18n/i18n'
import { webHost } from '../../platform/settings'
import { authorizeGas, settleGas } from '../../wallet/authorizeGas'
import { DEFAULT_CLIENT_CONFIG } from '../../wallet/config/defaults'
import { ensureFeeAgreed, payAgreed } from '../../wallet/fees/agreedFee'
import { callContract } from '../../wallet/fees/callContract'
import { padUint } from '../../wallet/padUint'
import { walletRef } from '../../wallet/send/walletRef'
import { bridgeSigners, hasRouter, isTrusted } from './routers'
import { type SwapDeal, termsOfSwap } from './swapTerms'
import { coinDecimals, isNative, type PayableToken } from './tokens'

/** What swapping keeps back for network fees when the client configuration says nothing. */
export const GAS_MIN = DEFAULT_CLIENT_CONFIG.swap.gasMin

/** Takes a new allowance only when nothing is left of the old one. */
const ETHEREUM_USDT = '0xdac17f958d2ee523a2206206994597c13d831ec7'

const ALLOWANCE_POLL_MS = 5000
const ALLOWANCE_POLLS = 12
const BLIND_WAIT_MS = 20_000

export const isEvmExec = (chain: string) => isEvmChain(chain)

/** The kinds of transactions that the app runs, and where each can be one. */
const EXECUTABLE = new Map<string, (chain: string) => boolean>([
  ['evm_tx', isEvmExec],
  ['sol_versioned', (chain) => chain === 'SOL'],
  ['trx_trigger', (chain) => chain === 'TRX'],
])

export const canExec = (kind: string) => EXECUTABLE.has(kind)
export const swapChains = (): string[] => [...EVM_KEYS, 'SOL', 'TRX']

/** Decimal text in whole units as base units. Surplus digits are cut. */
export function parseUnits(text: string, decimals: number): string {
  if (!/^[\d.]*$/.test(text)) throw new Error('Not an amount')
  return toBaseUnits(text, decimals).toString()
}

/** Call data of an ERC-20 `approve(address,uint256)`. */
export const erc20ApproveData = (spender: string, amount: bigint | string) =>
  `0x095ea7b3${padUint(spender)}${padUint(amount)}`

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

export type SwapReport = {
  /** Every text passes through it before it is reported or thrown. */
  t: (text: string) => string
  onStatus?: (text: string) => void
}

/** Builds the route, has the active wallet sign it and broadcasts it. Every attempt builds anew. */
export async function executeSwap(
  order: SwapOrder,
  { t, onStatus }: SwapReport,
): Promise<{ txHash: string }> {
  const { route, fromTok, fromChain, toChain, wallet, user, fromAddress, solAddr } = order
  const report = (text: string) => onStatus?.(t(text))

  if (!canExec(route.kind)) {
    const text = t('该路由类型暂未在 App 内执行,请用网页版 {host}')
    throw refusal(fmtT(text, { host: new URL(webHost).host }))
  }
  report('构建交易…')
  const isCross = fromChain !== toChain
  // Whoever names the wallet's addresses could name their own: only what its keys open gets anything.
  const recipient = receivingAddress(wallet, toChain)
  if (!recipient) throw refusal(t('你的钱包没有目标网络的收款地址,无法跨链到该网络'))

  const units = parseUnits(order.amountIn, fromTok.decimals)
  const [{ built }, { terms, least }] = await Promise.all([
    SwapAgg.build({
      route_id: route.route_id,
      sender: fromAddress,
      recipient,
      solPublicKey: solAddr || undefined,
    }),
    termsOfSwap(order, units),
  ])
  // What was typed is an amount of the coins of this chain, not of another's.
  if (!built || !EXECUTABLE.get(built.kind)?.(fromChain)) throw refusal(t('build 返回异常'))
  const arrival = { chain: toChain, to: recipient, least }
  const into = `${toChain} ${order.toTok.address}`
  const confirm = isCross ? '请确认跨链(Face ID)…' : '请确认兑换(Face ID)…'

  /** The terms of a call that pays nobody but trusted contracts. */
  async function termsFor(
    call: { to: string; data: string; spender: string },
    value?: string,
  ): Promise<Terms> {
    if (!(await isTrusted(fromChain, call, arrival))) {
      throw refusal(t('这笔兑换要把钱交给本应用不认识的合约,没有签名。'))
    }
    // A bridge asks for coins of its own, beside what is paid, and nobody has seen those yet.
    const fee = BigInt(value || 0) - (isNative(fromTok) ? BigInt(units) : 0n)
    if (!isCross || fee <= 0n) return terms
    await ensureFeeAgreed(fromChain, Number(fromBaseUnits(fee, coinDecimals(fromChain))))
    return { ...terms, pays: [...terms.pays, { units: String(fee) }] }
  }

  switch (built.kind) {
    case 'sol_versioned': {
      if (!built.swapTransaction) throw refusal(t('build 返回异常'))
      report('请确认(Face ID)…')
      const { swapTransaction } = built
      return payAgreed(fromChain, order.fee, (agreed) =>
        signMpc().call('solSwap', {
          userId: user.id,
          walletId: wallet.id,
          fromAddress: solAddr,
          swapTransaction,
          into,
          terms,
          bridge: isCross ? { ...arrival, signers: bridgeSigners() } : undefined,
          ...agreed,
        }),
      )
    }
    case 'trx_trigger': {
      const { to, data, value, routerAddress } = built
      if (!to || !data) throw refusal(t('build 返回异常'))
      const agreedTerms = await termsFor({ to, data, spender: routerAddress ?? to }, value)
      report(confirm)
      const { txid } = await payAgreed(fromChain, order.fee, (agreed) =>
        signMpc().call('tronSwap', {
          built: { to, data, value, routerAddress },
          fromContract: isNative(fromTok) ? undefined : fromTok.address,
          amountInRaw: units,
          into,
          terms: agreedTerms,
          userId: user.id,
          wallet: walletRef(wallet),
          ...agreed,
        }),
      )
      return { txHash: txid }
    }
    case 'evm_tx': {
      const spender = built.routerAddress || built.to
      if (!built.to || !spender) throw refusal(t('build 返回异常'))
      const { to, data = '', value } = built
      const agreedTerms = await termsFor({ to, data, spender }, value)
      const worseThanAgreed = () => refusal(t('这笔兑换的结果会比约定的差,没有签名。请重新报价。'))
      const needsRight = !isNative(fromTok)
      if (needsRight) {
        // For a swap that will not go out, an approval would cost its fee and stay. Where nobody can tell
        // yet, the key page still can.
        const before = [0n, units].map((allowed) => ({
          to: fromTok.address,
          data: erc20ApproveData(spender, allowed),
        }))
        const foreseen = await signMpc()
          .call('evmForesee', { chain: fromChain, from: fromAddress, to, data, value, before })
          .catch(() => null)
        if (foreseen && !isAgreed(agreedTerms, foreseen)) throw worseThanAgreed()
      }
      const authorizeId =
        order.sponsor &&
        (await authorizeGas({
          chain: fromChain,
          biz: 'swap',
          fromAddress: order.fromAddress,
          estGasNative: order.sponsor.estGasNative,
          tokenAddress: isNative(fromTok) ? undefined : fromTok.address,
          walletId: wallet.id,
        }))
      // Whoever was promised that it is free is asked before it costs anything.
      const promised = order.sponsor && !authorizeId ? 0 : undefined
      if (needsRight) {
        const signer = { userId: user.id, wallet: walletRef(wallet) }
        const token = { chain: fromChain, token: fromTok.address, owner: order.fromAddress }
        await ensureAllowance({ ...token, spender, signer, fee: promised }, BigInt(units), report)
      }
      report(confirm)
      const { txHash } = await callContract({
        chain: fromChain,
        from: fromAddress,
        to,
        data,
        value: value || '0',
        gas: built.gas ? withReserve(built.gas) : undefined,
        fee: promised ?? order.fee,
        order: `swap ${fromTok.address} ${units} ${into}`,
        terms: agreedTerms,
        userId: user.id,
        wallet: walletRef(wallet),
      }).catch((failure) => {
        throw keyPageFailure(failure).code === 'NOT_AGREED' ? worseThanAgreed() : failure
      })
      if (authorizeId) settleGas(authorizeId, txHash)
      return { txHash }
    }
    default:
      throw refusal(t('build 返回异常'))
  }
}

/** A failure in words that are meant for the user, already in the language in use. */
const refusal = (text: string) => Object.assign(new Error(text), { code: 'SIGNING_REFUSED' })

/** A fifth more than estimated, rounded up: prices may move before the block. */
const withReserve = (gas: number | string) => String(Math.ceil((Number(gas) * 12) / 10))

type Allowance = {
  chain: string
  token: string
  owner: string
  spender: string
  /** Who signs, as the key worker wants it. */
  signer: { userId: number; wallet: WalletRef }
  /** As it was shown for the approval, in the chain's coin; else it is what one usually costs. */
  fee?: number
}

/** Lets a contract take exactly what it is about to need, and waits until the chain agrees. */
export async function ensureAllowance(
  { chain, token, owner, spender, signer, fee }: Allowance,
  needed: bigint,
  report: (text: string) => void,
) {
  const canAsk = chainCan(chain, 'allowance')
  /** Nothing while it is not known: a further approval does no harm. */
  const allowed = async () => {
    if (!canAsk) return undefined
    try {
      const { allowance } = await Swap.allowance({ chain, token, owner, spender })
      return allowance === undefined ? undefined : BigInt(allowance)
    } catch {
      return undefined
    }
  }
  async function approve(units: bigint, isThere: (allowance: bigint) => boolean) {
    report('授权额度不足,请确认授权(Face ID)…')
    await callContract({
      chain,
      from: owner,
      to: token,
      data: erc20ApproveData(spender, units),
      value: '0',
      terms: { pays: [], allows: [{ token, spender, units: String(units) }] },
      fee,
      ...signer,
    })
    report('授权已广播,等待上链(约 30s)…')
    if (!canAsk) return wait(BLIND_WAIT_MS)
    for (let poll = 0; poll < ALLOWANCE_POLLS; poll++) {
      await wait(ALLOWANCE_POLL_MS)
      const allowance = await allowed()
      if (allowance !== undefined && isThere(allowance)) return
    }
    // Without it the next step would fail on the chain and still cost its fee.
    throw new Error('代币授权没完成,请重试')
  }

  const rest = (await allowed()) ?? 0n
  if (rest >= needed) return
  if (rest && token.toLowerCase() === ETHEREUM_USDT) await approve(0n, (units) => units === 0n)
  await approve(needed, (units) => units >= needed)
}

const wait = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))
