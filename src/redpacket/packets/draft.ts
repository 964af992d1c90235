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

/** Where a red packet is sent. */
export type RedpacketComposeContext = {
  scene: RedpacketScene
  /** The conversation or the live room; none for the feed. */
  sceneId?: number | null
  /** The other one of a direct chat. */
  dmTargetId?: number | null
  /** Most shares, in place of the configured cap. */
  maxCount?: number
  /** While set, the packet may ask for following the sender. */
  selfUserId?: number | null
  /** The group's conversation, when the user owns or administers it: the packet may ask to join. */
  groupAdminConvId?: number | null
}

export type PacketChain = NonNullable<RedpacketConfig['chains']>[number]

/** The chains on which the wallet could pay. */
export const offeredChains = (
  config: RedpacketConfig,
  wallet: WalletRecord | null,
): PacketChain[] =>
  (config.chains ?? []).filter(({ chain }) => addressOn(wallet, chain) && hasVault(chain))

/** What the wallet holds of a token, if anything. */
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

/** The tokens of a chain, those that the wallet holds first. */
export function offeredTokens(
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
  /** As typed: of one share in mode "equal", else of the whole packet. */
  amount: string
  count: number
  maxCount: number
}

/** A Chinese source text with what fills its placeholders. */
export type Problem = { text: string; values?: Record<string, string | number> }

type Reckoning = { units: string; total: bigint } | { problem: Problem | null }

/** What a packet comes to in base units, or what is wrong with it; null while figures are missing. */
export function calculateTotal(
  { mode, amount, count, maxCount }: Figures,
  {
    decimals,
    symbol,
    minShare,
    maxPacket,
  }: Pick<RedpacketToken, 'decimals' | 'symbol' | 'minShare' | 'maxPacket'>,
): Reckoning {
  if (!amount) return { problem: null }
  const units = parseUnitsStr(amount, decimals)
  if (units === null) return { problem: { text: '金额格式不正确' } }
  if (count < 1) return { problem: { text: '红包个数不正确' } }

  const shares = BigInt(count)
  const total = mode === 'equal' ? BigInt(units) * shares : BigInt(units)
  const limit = (text: string, of: string): Reckoning => ({
    problem: { text, values: { a: `${fmtRpUnits(of, decimals, symbol)} ${symbol}` } },
  })
  if (total === 0n || total < BigInt(minShare) * shares) return limit('每个红包至少 {a}', minShare)
  if (total > BigInt(maxPacket)) return limit('单个红包最多 {a}', maxPacket)
  if (count > maxCount) return { problem: { text: '最多 {n} 个', values: { n: maxCount } } }
  return { units, total }
}

/** Whether the wallet surely holds less of a token than an order takes. */
export function isBalanceTooLow(
  balances: readonly BalanceRow[],
  token: RedpacketToken,
  total: string,
) {
  const held = holdingOf(balances, token)?.amountText ?? '0'
  return balances !== NOT_LOADED && compareAmounts(held, formatUnitsStr(total, token.decimals)) < 0
}

/** "≈ $65.00" by the price that the wallet knows; empty without one. */
export function worth(balances: readonly BalanceRow[], token: RedpacketToken, total: string) {
  const { amount = 0, usd = 0 } = holdingOf(balances, token) ?? {}
  const price = usd / amount
  if (!(price > 0 && price < Infinity)) return ''
  return `≈ ${formatDollars(Number(formatUnitsStr(total, token.decimals)) * price)}`
}

/** "1234", "3.45" or "0.0012": a holding beside its symbol. */
export function holdingFigure(amount: number): string {
  if (amount >= 1000) return String(Math.round(amount))
  const rounded = amount >= 1 ? amount.toFixed(2) : amount.toPrecision(2)
  return decimalText(rounded) ?? ''
}
