import { type Approval, type AssetAmount, approvalKey, assetKey } from './assets'

type Counted = { decimals?: number }

/** What a transaction that somebody else built would do to the wallet. */
export type SimulationResult = {
  /** Gains, and with a minus losses. */
  changes: (AssetAmount & Counted)[]
  /** What others may take from now on, and could not before. */
  rights?: (Approval & Counted)[]
  /** Who else gets something. */
  recipients: string[]
  /** Whether the call itself guarantees what it costs and brings. */
  isSwap?: boolean
  /** What is worse than a payment, as Chinese source texts. */
  risks: string[]
}

/** Of a trial run that fails. It tells nothing: a site could have it fail only until it is signed. */
export const failedSimulation: SimulationResult = {
  changes: [],
  recipients: [],
  risks: ['试运行没有通过,无法预先看到这笔交易会动用什么'],
}

export const GIVES_WALLET = '整个钱包会交给别人控制'
export const GIVES_OBJECTS = '会转走你的 NFT 或其他物品'
export const GIVES_TOKENS = '对方之后可以转走你的代币'
export const TAKES_KEPT = '别人会得到资产,可能是你存放在合约里的'
/** Of a program that can do more on the chain than in the trial, where nothing holds it to that. */
export const TAKES_MORE = '对方的程序执行时,可能转走比这里更多的资产'
/** Of a call that neither its words nor a trial explain: only the contract's own rules limit it. */
export const MAY_DO_MORE = '这个网站的合约可能动用你存放在其中的资产,带来的也可能比这里显示的少'
export const UNKNOWN_RESULT = '无法预先看到这笔交易会动用什么'
/** Where nobody can tell. */
export const unknownResult: SimulationResult = {
  changes: [],
  recipients: [],
  risks: [UNKNOWN_RESULT],
}

/** The same with the decimals of all that it names, for the owner's eyes. */
export async function withDecimals(
  foreseen: SimulationResult,
  decimalsOf: (sum: AssetAmount) => number | undefined | Promise<number | undefined>,
): Promise<SimulationResult> {
  const count = <Kind extends AssetAmount>(sums: Kind[] = []) =>
    Promise.all(sums.map(async (sum) => ({ ...sum, decimals: await decimalsOf(sum) })))
  const [changes, rights] = await Promise.all([count(foreseen.changes), count(foreseen.rights)])
  return { ...foreseen, changes, rights }
}

/** Each thing once, with all that comes and goes of it. */
export function sumByAsset<Change extends AssetAmount>(changes: Change[]): Change[] {
  const totals = new Map<string, Change>()
  for (const change of changes) {
    const units = BigInt(totals.get(assetKey(change))?.units ?? 0) + BigInt(change.units)
    totals.set(assetKey(change), { ...change, units: String(units) })
  }
  return [...totals.values()].filter(({ units }) => units !== '0')
}

/**
 * The worse of what a transaction says and what a trial of it showed: a contract can notice that it is
 * only tried out, and pay everything back.
 */
export function worstOf(said: SimulationResult, tried: SimulationResult): SimulationResult {
  const changes = new Map<string, SimulationResult['changes'][number]>()
  for (const change of [...tried.changes, ...said.changes]) {
    const known = changes.get(assetKey(change))
    if (!known || BigInt(change.units) < BigInt(known.units)) changes.set(assetKey(change), change)
  }
  const rights = new Map<string, Approval>()
  for (const right of [...(tried.rights ?? []), ...(said.rights ?? [])]) {
    const known = rights.get(approvalKey(right))
    if (!known || BigInt(right.units) > BigInt(known.units)) rights.set(approvalKey(right), right)
  }
  return {
    changes: [...changes.values()],
    rights: [...rights.values()],
    recipients: [...new Set([...said.recipients, ...tried.recipients])],
    risks: [...new Set([...said.risks, ...tried.risks])],
  }
}
