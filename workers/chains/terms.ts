import { KeyPageError } from '../failures'
import { type Approval, type AssetAmount, type AssetId, approvalKey, assetKey } from './assets'
import { type SimulationResult, UNKNOWN_RESULT } from './simulationResult'

/** What the owner of a wallet has agreed to. No transaction that others built is signed past it. */
export type Terms = {
  /** All that may leave the wallet, the network fee aside. */
  pays: AssetAmount[]
  /** What has to come in with the same transaction. */
  gets?: AssetAmount[]
  allows?: Approval[]
  /** Warnings that the owner has read, as Chinese source texts. */
  risks?: string[]
}

/** Prices move while the owner reads: so small a part of an amount more or less still counts as shown. */
const TOLERANCE = 50n

/** What an owner agrees to who was shown all of this. */
export function termsOf({ changes, rights = [], risks }: SimulationResult): Terms {
  const agreed = changes.map(({ units, token, piece }) => {
    const room = piece ? 0n : abs(BigInt(units)) / TOLERANCE
    return { units: String(BigInt(units) - room), token, piece }
  })
  return {
    pays: agreed
      .filter(({ units }) => BigInt(units) < 0n)
      .map((sum) => ({ ...sum, units: sum.units.slice(1) })),
    gets: agreed.filter(({ units }) => BigInt(units) > 0n),
    allows: rights.filter(isGiven).map(({ units, token, piece, spender }) => {
      return { units, token, piece, spender }
    }),
    risks,
  }
}

/** Returns false for an approval that is taken back. */
const isGiven = ({ units }: Approval) => units !== '0'

const abs = (units: bigint) => (units < 0n ? -units : units)

const unitsOf = (sums: AssetAmount[], isMeant: (sum: AssetAmount) => boolean) =>
  sums.filter(isMeant).reduce((total, { units }) => total + BigInt(units), 0n)

/** Whether a transaction would do nothing but what its owner has agreed to. */
export function isWithinTerms(terms: Terms, foreseen: SimulationResult): boolean {
  const { changes, rights = [], risks } = foreseen
  const { pays, gets = [], allows = [], risks: known = [] } = terms

  const paysMore = changes.some((change) => {
    const isSame = (sum: AssetAmount) => assetKey(sum) === assetKey(change)
    return unitsOf(changes, isSame) + unitsOf(pays, isSame) < 0n
  })
  const bringsLess = gets.some((sum) => {
    // Which piece of a collection comes is known only once it is there.
    const kind = ({ token, piece }: AssetId) => assetKey({ token, piece: piece && 'any' })
    const isSame = (one: AssetAmount) =>
      kind(one) === kind(sum) && !(one.piece && one.units.startsWith('-'))
    return unitsOf(changes, isSame) < unitsOf(gets, isSame)
  })
  const allowsMore = rights
    .filter(isGiven)
    .some(
      (right) =>
        !allows.some(
          (one) =>
            approvalKey(one) === approvalKey(right) && BigInt(one.units) >= BigInt(right.units),
        ),
    )
  const isRiskier = risks.some((risk) => !known.includes(risk))
  // Whoever accepts that nobody can tell what a call does cannot be told what it brings, either.
  const isUnforeseen = risks.includes(UNKNOWN_RESULT)
  return !paysMore && !allowsMore && !isRiskier && (!bringsLess || isUnforeseen)
}

export const termsChangedError = (foreseen: SimulationResult) =>
  new KeyPageError('NOT_AGREED', '这笔交易的结果会和你确认的不一样,没有签名。请重新核对。', {
    foreseen,
  })
