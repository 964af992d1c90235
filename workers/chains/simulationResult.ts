import { type Approval, type AssetAmount, approvalKey, assetKey } from './assets'

type Counted = { decimals?: number }

/** The result of a simulation: what a transaction of a site or service would do to the wallet. */
export type SimulationResult = {
  /** Gains are positive, losses negative. */
  changes: (AssetAmount & Counted)[]
  /** New approvals. */
  approvals?: (Approval & Counted)[]
  /** Other addresses that get something. */
  recipients: string[]
  /** Whether the call itself guarantees these changes. */
  isSwap?: boolean
  /** Warnings beyond a payment, as Chinese source texts. */
  risks: string[]
}

/**
 * The result of a failed simulation. It proves nothing, because a site can make it fail until the
 * user has signed.
 */
export const failedSimulation: SimulationResult = {
  changes: [],
  recipients: [],
  risks: ['试运行没有通过,无法预先看到这笔交易会动用什么'],
}

export const GIVES_WALLET = '整个钱包会交给别人控制'
export const GIVES_OBJECTS = '会转走你的 NFT 或其他物品'
export const GIVES_TOKENS = '对方之后可以转走你的代币'
export const TAKES_KEPT = '别人会得到资产,可能是你存放在合约里的'
/** For Solana and Sui programs that can do more on chain than in the simulation. */
export const TAKES_MORE = '对方的程序执行时,可能转走比这里更多的资产'
/** For calls that are neither decoded nor limited. */
export const MAY_DO_MORE = '这个网站的合约可能动用你存放在其中的资产,带来的也可能比这里显示的少'
export const UNKNOWN_RESULT = '无法预先看到这笔交易会动用什么'
/** The result if nothing can be decoded or simulated. */
export const unknownResult: SimulationResult = {
  changes: [],
  recipients: [],
  risks: [UNKNOWN_RESULT],
}

/** Adds the decimals of all tokens, to display the amounts. */
export async function withDecimals(
  simulation: SimulationResult,
  decimalsOf: (amount: AssetAmount) => number | undefined | Promise<number | undefined>,
): Promise<SimulationResult> {
  const count = <Kind extends AssetAmount>(amounts: Kind[] = []) =>
    Promise.all(amounts.map(async (amount) => ({ ...amount, decimals: await decimalsOf(amount) })))
  const [changes, approvals] = await Promise.all([
    count(simulation.changes),
    count(simulation.approvals),
  ])
  return { ...simulation, changes, approvals }
}

/** Merges the changes of each asset. */
export function sumByAsset<Change extends AssetAmount>(changes: Change[]): Change[] {
  const totals = new Map<string, Change>()
  for (const change of changes) {
    const units = BigInt(totals.get(assetKey(change))?.units ?? 0) + BigInt(change.units)
    totals.set(assetKey(change), { ...change, units: String(units) })
  }
  return [...totals.values()].filter(({ units }) => units !== '0')
}

/**
 * Combines the worse amounts of a decoded call and its simulation. A contract can detect a
 * simulation and return everything there.
 */
export function worstOf(decoded: SimulationResult, simulated: SimulationResult): SimulationResult {
  const changes = new Map<string, SimulationResult['changes'][number]>()
  for (const change of [...simulated.changes, ...decoded.changes]) {
    const known = changes.get(assetKey(change))
    if (!known || BigInt(change.units) < BigInt(known.units)) changes.set(assetKey(change), change)
  }
  const approvals = new Map<string, Approval>()
  for (const approval of [...(simulated.approvals ?? []), ...(decoded.approvals ?? [])]) {
    const known = approvals.get(approvalKey(approval))
    if (!known || BigInt(approval.units) > BigInt(known.units))
      approvals.set(approvalKey(approval), approval)
  }
  return {
    changes: [...changes.values()],
    approvals: [...approvals.values()],
    recipients: [...new Set([...decoded.recipients, ...simulated.recipients])],
    risks: [...new Set([...decoded.risks, ...simulated.risks])],
  }
}
