import type { Arrival } from '../../../workers/chains/arrival'
import { UNKNOWN_RESULT, unknownResult } from '../../../workers/chains/simulationResult'
import { isWithinTerms, type Terms } from '../../../workers/chains/terms'
import { signMpc } from '../../account/keys/bridge'
import type { SwapBuild } from '../../api/wallet'
import { fromBaseUnits } from '../../format/amounts'
import { withGasPaid } from '../../wallet/authorizeGas'
import {
  defaultMaxFee,
  ensureConfirmed,
  ensureFeeAgreed,
  payAgreed,
} from '../../wallet/fees/agreedFee'
import { callContract } from '../../wallet/fees/callContract'
import { walletRef } from '../../wallet/send/walletRef'
import { ensureAllowance, erc20ApproveData } from './allowance'
import type { SwapOrder } from './engine'
import { isTrusted, routersFor } from './routers'
import { coinDecimals, isNative } from './tokens'

/** The transaction of a route, with the terms that it is signed under. */
export type BuiltSwap = {
  built: SwapBuild
  /** The paid amount in base units. */
  units: string
  terms: Terms
  arrival: Arrival
}

/** A transaction that passed the checks which are possible before the user confirms. */
export type CheckedSwap = BuiltSwap & {
  /** What a bridge takes for itself, in the chain's coin. */
  bridgeFee?: number
  /** No node could simulate the call, and the call itself doesn't guarantee the result. */
  isUnverified?: boolean
}

type Signing = CheckedSwap & {
  order: SwapOrder
  /** Gets Chinese source texts. */
  report: (text: string) => void
}

/** The route isn't safe to sign. Another one may be. */
export class UnsafeRouteError extends Error {
  override name = 'UnsafeRouteError'
}

const isCross = ({ fromChain, toChain }: SwapOrder) => fromChain !== toChain
/** Part of the order's name: a swap into another coin isn't a repetition. */
const into = ({ toChain, toTok }: SwapOrder) => `${toChain} ${toTok.address}`
const confirmText = (order: SwapOrder) =>
  isCross(order) ? '请确认跨链(Face ID)…' : '请确认兑换(Face ID)…'

type Call = { to: string; data: string; value?: string; spender: string }

/** Fails unless only known contracts can take the payment, and the call guarantees enough. */
async function checkCall(
  order: SwapOrder,
  swap: BuiltSwap,
  { value, ...call }: Call,
): Promise<CheckedSwap> {
  const { fromChain, fromTok } = order
  const { units, terms, arrival } = swap
  if (!(await isTrusted(fromChain, call, arrival))) {
    throw new UnsafeRouteError(
      isCross(order)
        ? '没有跨链桥能保证到账的币。请换一种币。'
        : '这笔兑换要把钱交给本应用不认识的合约,没有签名。',
    )
  }
  const fee = BigInt(value || 0) - (isNative(fromTok) ? BigInt(units) : 0n)
  if (!isCross(order) || fee <= 0n) return swap
  return {
    ...swap,
    terms: { ...terms, pays: [...terms.pays, { units: String(fee) }] },
    bridgeFee: Number(fromBaseUnits(fee, coinDecimals(fromChain))),
  }
}

/** The review doesn't show the bridge's own fee. An unusual one is asked about, as elsewhere. */
async function ensureBridgeFeeAgreed({ order: { fromChain }, bridgeFee }: Signing) {
  if (bridgeFee === undefined || defaultMaxFee(fromChain, bridgeFee)) return
  await ensureFeeAgreed(fromChain, bridgeFee)
}

export async function swapOnSolana({ order, built, terms, arrival, report }: Signing) {
  const { swapTransaction } = built
  if (!swapTransaction) throw new Error('build 返回异常')
  report('请确认(Face ID)…')
  return payAgreed(order.fromChain, order.fee, (agreed) =>
    signMpc().call('solSwap', {
      userId: order.user.id,
      walletId: order.wallet.id,
      fromAddress: order.solAddr,
      swapTransaction,
      into: into(order),
      terms,
      bridge: isCross(order)
        ? { ...arrival, programs: routersFor('SOL', order.toChain) }
        : undefined,
      ...agreed,
    }),
  )
}

function tronCallOf({ to, data, value, routerAddress }: SwapBuild) {
  if (!to || !data) throw new Error('build 返回异常')
  return { to, data, value, routerAddress }
}

export function checkOnTron(order: SwapOrder, swap: BuiltSwap) {
  const { routerAddress, ...call } = tronCallOf(swap.built)
  return checkCall(order, swap, { ...call, spender: routerAddress ?? call.to })
}

export async function swapOnTron(swap: Signing) {
  const { order, built, units, terms, report } = swap
  await ensureBridgeFeeAgreed(swap)
  report(confirmText(order))
  const { txid } = await payAgreed(order.fromChain, order.fee, (agreed) =>
    signMpc().call('tronSwap', {
      built: tronCallOf(built),
      fromContract: isNative(order.fromTok) ? undefined : order.fromTok.address,
      amountInRaw: units,
      into: into(order),
      terms,
      userId: order.user.id,
      wallet: walletRef(order.wallet),
      ...agreed,
    }),
  )
  return { txHash: txid }
}

function evmCallOf({ to, data = '', value, routerAddress }: SwapBuild) {
  const spender = routerAddress || to
  if (!to || !spender) throw new Error('build 返回异常')
  return { to, data, value, spender }
}

/** Simulates the call, so that a swap that would fail or pay too little costs no approval. */
export async function checkOnEvm(order: SwapOrder, swap: BuiltSwap): Promise<CheckedSwap> {
  const { fromChain: chain, fromAddress: from, fromTok } = order
  const { spender, ...call } = evmCallOf(swap.built)
  const checked = await checkCall(order, swap, { ...call, spender })
  const before = isNative(fromTok)
    ? []
    : [0n, swap.units].map((allowed) => ({
        to: fromTok.address,
        data: erc20ApproveData(spender, allowed),
      }))
  const simulated = await signMpc()
    .call('evmSimulate', { chain, from, ...call, before })
    .catch(() => unknownResult)
  if (!isWithinTerms(checked.terms, simulated)) {
    throw new UnsafeRouteError('这笔兑换的结果会比约定的差,没有签名。请重新报价。')
  }
  if (await isTrusted(chain, { ...call, spender }, swap.arrival, false)) return checked
  if (simulated.risks.includes(UNKNOWN_RESULT)) return { ...checked, isUnverified: true }
  // Only the simulation shows what arrives. The key page has to see the same.
  const { terms } = checked
  const risks = terms.risks?.filter((risk) => risk !== UNKNOWN_RESULT)
  return { ...checked, terms: { ...terms, risks } }
}

export async function swapOnEvm(swap: Signing) {
  const { order, built, units, terms, isUnverified, report } = swap
  const { fromTok, fromChain: chain, fromAddress, sponsor } = order
  const { to, data, value, spender } = evmCallOf(built)
  const token = isNative(fromTok) ? undefined : fromTok.address
  await ensureBridgeFeeAgreed(swap)
  if (isUnverified) {
    const reason = '这条网络不能预先试算兑换,能收到多少只能相信兑换服务。'
    await ensureConfirmed(UNKNOWN_RESULT, reason)
  }
  const gas = sponsor && {
    chain,
    biz: 'swap' as const,
    fromAddress,
    estGasNative: sponsor.estGasNative,
    tokenAddress: token,
    walletId: order.wallet.id,
  }
  return withGasPaid(gas, async (fee) => {
    const call = {
      chain,
      from: fromAddress,
      to,
      data,
      value: value || '0',
      gas: built.gas ? withReserve(built.gas) : undefined,
      // A sponsored fee may rise up to what the service granted.
      fee: fee ?? (sponsor ? Number(sponsor.estGasNative) : order.fee),
      order: `swap ${fromTok.address} ${units} ${into(order)}`,
      terms,
      userId: order.user.id,
      wallet: walletRef(order.wallet),
    }
    const allowance = token && { token, spender, needed: BigInt(units), fee }
    const isConfirmed = allowance && (await ensureAllowance(allowance, call, report))
    if (!isConfirmed) report(confirmText(order))
    return callContract(call)
  })
}

/** Adds a fifth to the estimated gas, since prices may move before the next block. */
const withReserve = (gas: number | string) => String(Math.ceil((Number(gas) * 12) / 10))
