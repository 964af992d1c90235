import type { Approval, AssetAmount } from '../../../workers/chains/assets'
import {
  failedSimulation,
  GIVES_OBJECTS,
  GIVES_TOKENS,
  MAY_DO_MORE,
  type SimulationResult,
  UNKNOWN_RESULT,
} from '../../../workers/chains/simulationResult'
import { dispSym } from '../../chains/catalogue'
import { stablecoinAt } from '../../chains/stablecoinAt'
import { normalAddress } from '../../chains/tokenKeys'
import { isUnlimited } from '../../wallet/config/clientConfig'
import { spenderName } from '../../wallet/config/knownSpenders'
import { isEvmNetwork } from '../../wallet/pickers/customNetworks'
import { amountFigure } from './figures'
import { isFair, isUnfair } from './marketOrder'
import { IS_ORDER, RISK } from './riskWarnings'
import type { ShownTransaction } from './signRequest'
import { coversMost, ercTotalSupply, type TokenFacts, tokenFacts } from './tokenFacts'
import { priceOf } from './txFee'

type WithDecimals = { decimals?: number }

/** An asset that the user loses or gains, or that others may take. */
export type OutcomeLine = {
  kind: 'out' | 'in' | 'approval'
  /** Includes the symbol. */
  amount: string
  symbol: string
  /** Absent for the native coin. */
  token?: string
  /** The ID of an NFT. */
  tokenId?: string
  /** False for unlisted tokens, because anybody can create one with a known name. */
  isVerified: boolean
  hasFakeName?: boolean
  /** The spender of an approval. */
  spender?: string
  /** Whether an approval is revoked. */
  isRevoked?: boolean
  /** Value in dollars, if the price is known. */
  usd?: number
}

/** The effects of a transaction as the sheet shows them. */
export type Outcome = {
  lines: OutcomeLine[]
  /** Addresses that get something, except for the pools of a swap. */
  recipients: string[]
  /** Chinese source texts. */
  risks: string[]
  isExchange: boolean
  /** Whether the simulation succeeded. */
  isKnown: boolean
}

const FALSE_NAME = '有代币冒用了知名代币的名称,可能毫无价值。请核对它的合约地址'
const BAD_PRICE = '按市价,收到的比付出的少 5% 以上'
const UNKNOWN = [UNKNOWN_RESULT, ...failedSimulation.risks]

type Context = Partial<Pick<ShownTransaction, 'contract' | 'isShortOrder' | 'owner'>>

export async function outcomeOf(
  chain: string,
  simulation: SimulationResult,
  t: (text: string) => string,
  { contract, isShortOrder = false, owner }: Context = {},
): Promise<Outcome> {
  const { changes, approvals = [], recipients, risks, isSwap } = simulation

  type Change = SimulationResult['changes'][number] & Partial<Approval>
  async function lineOf(change: Change): Promise<OutcomeLine> {
    const { token, tokenId, units, spender } = change
    const facts = await tokenFacts(chain, token)
    const symbol = dispSym(facts.symbol) || t('未知代币')
    const kind = spender ? 'approval' : units.startsWith('-') ? 'out' : 'in'
    const decimals = decimalsOf(change, facts)
    const amount = `${formatChange(chain, change, decimals, t)} ${symbol}`
    const isPriced = facts.isVerified && !tokenId && !spender
    const price = isPriced ? await priceOf(chain, facts.symbol) : undefined
    const coins = Math.abs(Number(units)) / 10 ** decimals
    const usd = price === undefined ? undefined : coins * price
    const { isVerified, hasFakeName } = facts
    const isRevoked = !!spender && units === '0'
    return {
      kind,
      amount,
      symbol,
      token,
      tokenId,
      isVerified,
      hasFakeName,
      spender,
      isRevoked,
      usd,
    }
  }

  const [lines, approvalRisksByLine] = await Promise.all([
    Promise.all([...changes, ...approvals].map(lineOf)),
    Promise.all(approvals.map((approval) => approvalRisks(chain, approval, owner))),
  ])
  lines.sort(lossesFirst)
  const has = (test: (line: OutcomeLine) => boolean) => lines.some(test)
  const isExchange = has(({ kind }) => kind === 'out') && has(({ kind }) => kind === 'in')
  const all = [
    ...(isExchange && lines.some(isFakeGain) ? [FALSE_NAME] : []),
    ...(promisesAssets(lines, contract) ? [MAY_DO_MORE] : []),
    ...(lines.some(isLostPosition) ? [GIVES_OBJECTS] : []),
    ...(isSwap && isUnfair(lines) ? [BAD_PRICE] : []),
    ...approvalRisksByLine.flat(),
    ...risks,
  ]
  const hiddenRisks = [...(isShortOrder && isFair(lines) ? [IS_ORDER] : [])]
  const isLong = lines.filter(({ kind }) => kind !== 'in').length > MAX_LOSSES
  return {
    lines,
    recipients: isSwap ? [] : recipients,
    isExchange,
    risks: [...new Set([...(isLong ? [MANY_LOSSES] : []), ...all])].filter(
      (risk) => !hiddenRisks.includes(risk),
    ),
    isKnown: !risks.some((risk) => UNKNOWN.includes(risk)),
  }
}

/** NFTs of known contracts are positions, whose value the sheet doesn't show. */
const isLostPosition = ({ kind, tokenId, token = '' }: OutcomeLine) =>
  kind === 'out' && !!tokenId && spenderName(token) !== null

const isFakeGain = ({ kind, tokenId, hasFakeName }: OutcomeLine) =>
  kind === 'in' && !tokenId && !!hasFakeName

/**
 * Whether an unknown contract promises something of value in return. It can deliver in the
 * simulation and keep the money on chain. Its own token is only a receipt.
 */
function promisesAssets(lines: OutcomeLine[], contract = ''): boolean {
  const isOther = ({ token }: OutcomeLine) => normalAddress(token) !== normalAddress(contract)
  return (
    !!contract &&
    !spenderName(contract) &&
    lines.some((line) => line.kind === 'out' && isOther(line)) &&
    lines.some((line) => line.kind === 'in' && isOther(line) && (line.isVerified || !!line.tokenId))
  )
}

/** The order of the lines. Losses come first, so that a site can't hide them below gifts. */
const KINDS: OutcomeLine['kind'][] = ['out', 'approval', 'in']

/** Sorts assets without a price first, unless they are unlisted tokens. */
const sortValue = ({ usd, tokenId, isVerified }: OutcomeLine) =>
  usd ?? (tokenId || isVerified ? Number.MAX_VALUE : 0)

const lossesFirst = (line: OutcomeLine, other: OutcomeLine) =>
  KINDS.indexOf(line.kind) - KINDS.indexOf(other.kind) || sortValue(other) - sortValue(line)

/** More losses and approvals get a warning, because users don't read the last ones. */
const MAX_LOSSES = 3
const MANY_LOSSES = '一次会动用多种资产,请逐一核对'

/** The maximum of 64-bit amounts on Solana, which means unlimited. */
const SOLANA_UNLIMITED = 2n ** 64n - 1n

/**
 * Returns the decimals that make a loss look larger or a gain smaller, because the node or the
 * token list may be wrong.
 */
function decimalsOf(
  amount: AssetAmount & WithDecimals & Partial<Approval>,
  facts: TokenFacts,
): number {
  const { token, units, spender, decimals = facts.decimals } = amount
  const isGain = !spender && !units.startsWith('-')
  // For unlisted tokens, the service may name the usual decimals, which are too many.
  const isKnown = facts.isVerified || (!isGain && !!facts.symbol)
  const known = isKnown ? facts.decimals : decimals
  return stablecoinAt(token)?.decimals ?? Math[isGain ? 'max' : 'min'](decimals, known)
}

function formatChange(
  chain: string,
  { tokenId, units, spender }: AssetAmount & Partial<Approval>,
  decimals: number,
  t: (text: string) => string,
) {
  const size = BigInt(units.replace('-', ''))
  const sign = spender ? '' : units.startsWith('-') ? '-' : '+'
  if (spender && size === 0n) return '0'
  if (tokenId === 'all') return t('全部')
  if (tokenId === 'control') return t('控制权')
  if (tokenId) return `${sign}${size > 1n ? `${size} × ` : ''}#${tokenId}`
  const isAll = isUnlimited(size) || (chain === 'SOL' && size === SOLANA_UNLIMITED)
  if (spender && isAll) return t('无上限')
  const figure = amountFigure(size, decimals)
  return figure.startsWith('<') ? figure : sign + figure
}

async function approvalRisks(chain: string, approval: Approval, owner?: string) {
  const { token = '', tokenId, units, spender } = approval
  if (units === '0') return []
  const isKnown = spenderName(spender) !== null
  const spenderRisks = isKnown ? [] : [RISK.unknownSpender]
  if (tokenId === 'all') return [RISK.nftAll, ...spenderRisks]
  // Known exchanges take tokens only from their caller, but some move NFTs for anybody.
  if (tokenId) return [GIVES_TOKENS, ...spenderRisks]
  if (isUnlimited(BigInt(units))) return [RISK.unlimited, ...spenderRisks]
  const supply = isEvmNetwork(chain) ? await ercTotalSupply(chain, token) : null
  if (supply && BigInt(units) >= supply) {
    return [RISK.coversSupply, ...spenderRisks]
  }
  const isLarge = !isKnown && (await coversMost(chain, approval, owner))
  return [...(isLarge ? [GIVES_TOKENS] : []), ...spenderRisks]
}
