import type { Arrival } from '../../../workers/chains/arrival'
import { UNKNOWN_RESULT, unknownResult } from '../../../workers/chains/simulationResult'
import { isWithinTerms, type Terms } from '../../../workers/chains/terms'
import { keyPageFailure } from '../../../workers/failures'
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

/** An order with what its user agreed to, ready for the signature. */
export type AgreedSwap = {
  order: SwapOrder
  /** What is paid, in base units. */
  units: string
  terms: Terms
  arrival: Arrival
  /** Gets Chinese source texts. */
  report: (text: string) => void
}

const isCross = ({ fromChain, toChain }: SwapOrder) => fromChain !== toChain
/** What it brings: for something else it is another order. */
const into = ({ toChain, toTok }: SwapOrder) => `${toChain} ${toTok.address}`
const confirmText = (order: SwapOrder) =>
  isCross(order) ? '请确认跨链(Face ID)…' : '请确认兑换(Face ID)…'

type Call = { to: string; data: string; value?: string; spender: string }

/** The terms of a call that pays nobody but trusted contracts. */
async function termsFor(
  { order, units, terms, arrival }: AgreedSwap,
  { value, ...call }: Call,
): Promise<Terms> {
  const { fromChain, fromTok } = order
  if (!(await isTrusted(fromChain, call, arrival))) {
    throw new Error('这笔兑换要把钱交给本应用不认识的合约,没有签名。')
  }
  // A bridge asks for coins of its own, beside what is paid, and nobody has seen those yet. A usual fee
  // needs no question, here as elsewhere.
  const fee = BigInt(value || 0) - (isNative(fromTok) ? BigInt(units) : 0n)
  if (!isCross(order) || fee <= 0n) return terms
  const coins = Number(fromBaseUnits(fee, coinDecimals(fromChain)))
  if (!defaultMaxFee(fromChain, coins)) await ensureFeeAgreed(fromChain, coins)
  return { ...terms, pays: [...terms.pays, { units: String(fee) }] }
}

export async function swapOnSolana(swap: AgreedSwap, { swapTransaction }: SwapBuild) {
  const { order, terms, arrival, report } = swap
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

export async function swapOnTron(swap: AgreedSwap, built: SwapBuild) {
  const { order, units, report } = swap
  const { to, data, value, routerAddress } = built
  if (!to || !data) throw new Error('build 返回异常')
  const terms = await termsFor(swap, { to, data, value, spender: routerAddress ?? to })
  report(confirmText(order))
  const { txid } = await payAgreed(order.fromChain, order.fee, (agreed) =>
    signMpc().call('tronSwap', {
      built: { to, data, value, routerAddress },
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

const ON_TRUST = '这条网络不能预先试算兑换,能收到多少只能相信兑换服务。'

export async function swapOnEvm(swap: AgreedSwap, built: SwapBuild) {
  const { order, units, report } = swap
  const { fromTok, fromChain: chain, fromAddress, sponsor } = order
  const { to, data = '', value } = built
  const spender = built.routerAddress || to
  if (!to || !spender) throw new Error('build 返回异常')
  const onTrust = await termsFor(swap, { to, data, value, spender })
  let terms = onTrust
  const worseThanAgreed = () => new Error('这笔兑换的结果会比约定的差,没有签名。请重新报价。')
  const token = isNative(fromTok) ? undefined : fromTok.address
  const saysAll = await isTrusted(chain, { to, data, spender }, swap.arrival, false)
  if (token || !saysAll) {
    // For a swap that will not go out, an approval would cost its fee and stay. Where nobody can tell
    // yet, the key page still can.
    const before = token
      ? [0n, units].map((allowed) => ({ to: token, data: erc20ApproveData(spender, allowed) }))
      : []
    const foreseen = await signMpc()
      .call('evmForesee', { chain, from: fromAddress, to, data, value, before })
      .catch(() => unknownResult)
    if (!isWithinTerms(onTrust, foreseen)) throw worseThanAgreed()
    if (!saysAll) {
      // Whoever built the call could have all of it go elsewhere, and a pool on the way could fail the next trial.
      if (foreseen.risks.includes(UNKNOWN_RESULT)) await ensureConfirmed(UNKNOWN_RESULT, ON_TRUST)
      else terms = { ...onTrust, risks: onTrust.risks?.filter((risk) => risk !== UNKNOWN_RESULT) }
    }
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
      fee: fee ?? order.fee,
      order: `swap ${fromTok.address} ${units} ${into(order)}`,
      terms,
      userId: order.user.id,
      wallet: walletRef(order.wallet),
    }
    const allowance = token && { token, spender, needed: BigInt(units), fee }
    const isConfirmed = allowance && (await ensureAllowance(allowance, call, report))
    if (!isConfirmed) report(confirmText(order))
    return callContract(call).catch(async (failure) => {
      const { code, facts } = keyPageFailure(failure)
      if (code !== 'NOT_AGREED') throw failure
      if (!facts.foreseen || !isWithinTerms(onTrust, facts.foreseen)) throw worseThanAgreed()
      // Only some of a chain's nodes try things out, and this time another one was asked.
      await ensureConfirmed(UNKNOWN_RESULT, ON_TRUST)
      return callContract({ ...call, terms: onTrust })
    })
  })
}

/** A fifth more than estimated, rounded up: prices may move before the block. */
const withReserve = (gas: number | string) => String(Math.ceil((Number(gas) * 12) / 10))
