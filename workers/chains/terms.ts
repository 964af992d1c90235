import { KeyPageError } from '../failures'
import { type Approval, type AssetAmount, type AssetId, approvalKey, assetKey } from './assets'
import { type SimulationResult, UNKNOWN_RESULT } from './simulationResult'

/** What the user has approved. The key page signs no transaction that exceeds it. */
export type Terms = {
  /** All losses except the network fee. */
  pays: AssetAmount[]
  /** Minimum gains in the same transaction. */
  gets?: AssetAmount[]
  allows?: Approval[]
  /** Warnings that the user has seen, as Chinese source texts. */
  risks?: string[]
}

/** The accepted difference is the amount divided by this, because prices change while the user reads. */
const TOLERANCE = 50n

/** Returns the terms that a user confirms with this result on the sheet. */
export function termsOf({ changes, approvals = [], risks }: SimulationResult): Terms {
  const agreed = changes.map(({ units, token, tokenId }) => {
    const tolerance = tokenId ? 0n : abs(BigInt(units)) / TOLERANCE
    return { units: String(BigInt(units) - tolerance), token, tokenId }
  })
  return {
    pays: agreed
      .filter(({ units }) => BigInt(units) < 0n)
      .map((sum) => ({ ...sum, units: sum.units.slice(1) })),
    gets: agreed.filter(({ units }) => BigInt(units) > 0n),
    allows: approvals.filter(isGiven).map(({ units, token, tokenId, spender }) => {
      return { units, token, tokenId, spender }
    }),
    risks,
  }
}

/** Returns false for a revoked approval. */
const isGiven = ({ units }: Approval) => units !== '0'

const abs = (units: bigint) => (units < 0n ? -units : units)

const unitsOf = (amounts: AssetAmount[], test: (sum: AssetAmount) => boolean) =>
  amounts.filter(test).reduce((total, { units }) => total + BigInt(units), 0n)

/** Whether a new simulation stays within the terms. */
export function isWithinTerms(terms: Terms, simulation: SimulationResult): boolean {
  const { changes, approvals = [], risks } = simulation
  const { pays, gets = [], allows = [], risks: known = [] } = terms

  const paysMore = changes.some((change) => {
    const isSame = (amount: AssetAmount) => assetKey(amount) === assetKey(change)
    return unitsOf(changes, isSame) + unitsOf(pays, isSame) < 0n
  })
  const bringsLess = gets.some((gain) => {
    // The ID of a new NFT is unknown before the transaction.
    const kind = ({ token, tokenId }: AssetId) => assetKey({ token, tokenId: tokenId && 'any' })
    const isSame = (amount: AssetAmount) =>
      kind(amount) === kind(gain) && !(amount.tokenId && amount.units.startsWith('-'))
    return unitsOf(changes, isSame) < unitsOf(gets, isSame)
  })
  const allowsMore = approvals
    .filter(isGiven)
    .some(
      (approval) =>
        !allows.some(
          (allowed) =>
            approvalKey(allowed) === approvalKey(approval) &&
            BigInt(allowed.units) >= BigInt(approval.units),
        ),
    )
  const isRiskier = risks.some((risk) => !known.includes(risk))
  // If the user has accepted an unknown result, its gains can't be checked.
  const isUnknown = risks.includes(UNKNOWN_RESULT)
  return !paysMore && !allowsMore && !isRiskier && (!bringsLess || isUnknown)
}

export const termsChangedError = (simulation: SimulationResult) =>
  new KeyPageError('NOT_AGREED', '这笔交易的结果会和你确认的不一样,没有签名。请重新核对。', {
    simulation,
  })
