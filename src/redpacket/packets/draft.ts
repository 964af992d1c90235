import type { WalletRecord } from '../../account/session'
import type { RedpacketConfig, RedpacketScene, RedpacketToken } from '../../api/redpacket'
import { addressOn } from '../../chains/addressOn'
import { normalAddress } from '../../chains/tokenKeys'
import { compareAmounts, decimalText } from '../../format/amounts'
import { formatDollars } from '../../format/figures'
import { type BalanceRow, NOT_LOADED } from '../../wallet/balances/fetchBalances'
import { isSendable } from '../../wallet/send/rules/amount'
import { fmtRpUnits, formatUnitsStr, parseUnitsStr } from './amounts'
import { hasVault } from './vaults'

/** Describes where the red packet is sent. */
export type RedpacketComposeContext = {
  scene: RedpacketScene
  /** ID of the conversation or live room. Absent for the feed. */
  sceneId?: number | null
  /** The other user of a direct chat. */
  dmTargetId?: number | null
  /** Maximum number of shares, instead of the configured one. */
  maxCount?: number
  /** If set, the packet can require to follow the sender. */
  selfUserId?: number | null
  /**
   * The conversation ID if the user is an owner or admin of the group. Then the packet can require to join
   * it.
   */
  groupAdminConvId?: number | null
}

export type PacketChain = NonNullable<RedpacketConfig['chains']>[number]

/** Returns the chains on which the wallet can pay. */
export const selectableChains = (
  config: RedpacketConfig,
  wallet: WalletRecord | null,
): PacketChain[] =>
  (config.chains ?? []).filter(({ chain }) => addressOn(wallet, chain) && hasVault(chain))

/** Returns the wallet's balance of a token. */
export const holdingOf = (
  balances: readonly BalanceRow[],
  token: Pick<RedpacketToken, 'chain' | 'address'>,
): BalanceRow | undefined =>
  balances.find(
    (row) =>
      isSendable(row) &&
      row.chain.toUpperCase() === token.chain &&
      normalAddress(row.tokenAddress) === normalAddress(token.address),
  )

/** Returns the tokens of a chain, starting with those that the wallet holds. */
export function selectableTokens(
  config: RedpacketConfig,
  chain: string,
  balances: readonly BalanceRow[],
): RedpacketToken[] {
  const tokens = (config.tokens ?? []).filter((token) => token.chain === chain)
  const isHeld = (token: RedpacketToken) => (holdingOf(balances, token)?.amount ?? 0) > 0
  return [...tokens.filter(isHeld), ...tokens.filter((token) => !isHeld(token))]
}

type Figures = {
  mode: 'random' | 'equal'
  /** As typed. The amount of one share for equal shares, otherwise the total. */
  amount: string
  count: number
  maxCount: number
}

/** A Chinese source text with its placeholder values. */
export type Problem = { text: string; values?: Record<string, string | number> }

type Total = { units: string; total: bigint } | { problem: Problem | null }

/** Calculates the total in base units, or returns the problem. It is null while the amount is empty. */
export function calculateTotal(
  { mode, amount, count, maxCount }: Figures,
  {
    decimals,
    symbol,
    minShare,
    maxPacket,
  }: Pick<RedpacketToken, 'decimals' | 'symbol' | 'minShare' | 'maxPacket'>,
): Total {
  if (!amount) return { problem: null }
  const units = parseUnitsStr(amount, decimals)
  if (units === null) return { problem: { text: '金额格式不正确' } }
  if (count < 1) return { problem: { text: '红包个数不正确' } }

  const shares = BigInt(count)
  const total = mode === 'equal' ? BigInt(units) * shares : BigInt(units)
  const limit = (text: string, of: string): Total => ({
    problem: { text, values: { a: `${fmtRpUnits(of, decimals, symbol)} ${symbol}` } },
  })
  if (total === 0n || total < BigInt(minShare) * shares) return limit('每个红包至少 {a}', minShare)
  if (total > BigInt(maxPacket)) return limit('单个红包最多 {a}', maxPacket)
  if (count > maxCount) return { problem: { text: '最多 {n} 个', values: { n: maxCount } } }
  return { units, total }
}

/** Returns whether the wallet's known balance is too low for an order. */
export function isBalanceTooLow(
  balances: readonly BalanceRow[],
  token: RedpacketToken,
  total: string,
) {
  const balance = holdingOf(balances, token)?.amountText ?? '0'
  return (
    balances !== NOT_LOADED && compareAmounts(balance, formatUnitsStr(total, token.decimals)) < 0
  )
}

/** Formats the value in dollars, such as "≈ $65.00". Returns an empty string if the price is unknown. */
export function valueText(balances: readonly BalanceRow[], token: RedpacketToken, total: string) {
  const { amount = 0, usd = 0 } = holdingOf(balances, token) ?? {}
  const price = usd / amount
  if (!(price > 0 && price < Infinity)) return ''
  return `≈ ${formatDollars(Number(formatUnitsStr(total, token.decimals)) * price)}`
}

/** Formats a balance for the token list, such as "1234", "3.45" or "0.0012". */
export function formatHolding(amount: number): string {
  if (amount >= 1000) return String(Math.round(amount))
  const rounded = amount >= 1 ? amount.toFixed(2) : amount.toPrecision(2)
  return decimalText(rounded) ?? ''
}
