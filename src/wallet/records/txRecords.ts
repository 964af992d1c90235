import type { TxRow } from '../../api/wallet'
import { isGenuine } from '../../chains/isGenuine'

/** One balance change inside a transaction. */
export type TxLeg = {
  direction: 'in' | 'out'
  symbol: string
  amount: number
  contract: string | null
}

/**
 * A transaction as the active wallet sees it. Pushes and inbox messages build records too, without
 * everything they do not know; their amounts may be decimal text.
 */
export type TxRecord = {
  chain: string
  hash: string
  direction: 'in' | 'out'
  /** "in", "out", "swap", "bridge", "approval", "contract" or what else the service names. */
  category?: string
  from?: string
  to?: string
  /** Who is on the other side, where the user has a name for them. */
  peerName?: string
  symbol?: string
  /** The token's contract; empty for the chain's own coin. */
  tokenAddress?: string
  /** False when the token is not the one that its symbol makes people think of. */
  verified?: boolean
  /** Whole units. */
  amount?: number | string
  toSymbol?: string
  toAmount?: number
  /** Milliseconds; 0 when unknown. */
  ts: number
  status: string
  legs?: TxLeg[]
  approveToken?: string
  approveSpender?: string
  /** "unlimited", "all", "0" for a revocation, or a decimal number. */
  approveAmount?: string
  /** What the gas balance paid of its fee, in dollars: 0 when that was free. Absent, the wallet paid. */
  feeCharge?: number
  /** Whose it is, where the record came from outside of that wallet's history. */
  walletId?: number
  walletName?: string
}

/** What the history lists: everything a row can say is there. */
export type ListedTx = TxRecord &
  Required<Pick<TxRecord, 'category' | 'from' | 'to' | 'symbol'>> & { amount: number }

/** The service names contract calls and approvals where other rows have a token. */
export function isPlaceholderSymbol(symbol?: string | null): boolean {
  return ['', 'CALL', 'APPROVE'].includes(symbol?.toUpperCase() ?? '')
}

/** What decides how a record is labelled, drawn and filtered. */
export function txCategory(record: Pick<TxRecord, 'symbol' | 'category' | 'direction'>): string {
  const symbol = record.symbol?.toUpperCase()
  const category = record.category ?? ''
  if (symbol === 'APPROVE' && ['', 'out', 'contract'].includes(category)) return 'approval'
  if (symbol === 'CALL' && ['', 'out'].includes(category)) return 'contract'
  return category && category !== 'token' ? category : record.direction
}

const directionOf = (text?: string) => (text === 'in' ? 'in' : 'out')
const numberOf = (value?: string | number | null) => Number(value ?? 0) || 0
const timeOf = (...texts: (string | undefined)[]) => Date.parse(texts.find(Boolean) ?? '') || 0

function toLegs(legs: TxRow['legs']): TxLeg[] | undefined {
  if (!Array.isArray(legs)) return undefined
  const kept = legs
    .map((leg) => ({
      direction: directionOf(leg.direction),
      symbol: String(leg.symbol ?? '').toUpperCase(),
      amount: numberOf(leg.amount),
      contract: leg.contract || null,
    }))
    .filter(({ symbol, amount }) => symbol && amount > 0)
  return kept.length > 0 ? (kept as TxLeg[]) : undefined
}

/** Whether a token is the one that its symbol makes people think of. */
function isKnown({ chain, token_symbol, approve_token, token_address: token, ...row }: TxRow) {
  if (!token) return true
  // Of a right that was given, the symbol says only that it is one.
  const symbol = isPlaceholderSymbol(token_symbol) ? approve_token : token_symbol
  return row.token_verified !== false && (!symbol || isGenuine({ chain, symbol, token }))
}

export function toTxRecord(row: TxRow): ListedTx {
  const direction = directionOf(row.direction)
  const symbol = (row.token_symbol || row.chain || '').toUpperCase()
  return {
    chain: row.chain,
    hash: row.tx_hash,
    direction,
    category: txCategory({ symbol, direction, category: row.category || row.direction }),
    from: row.from_address ?? '',
    to: row.to_address ?? '',
    peerName: row.peer_name,
    symbol,
    tokenAddress: row.token_address ?? '',
    verified: isKnown(row),
    amount: numberOf(row.amount_raw),
    toSymbol: row.to_token_symbol?.toUpperCase() || undefined,
    toAmount: row.to_amount_raw == null ? undefined : numberOf(row.to_amount_raw),
    ts: timeOf(row.block_time, row.created_at),
    status: row.status ?? '',
    legs: toLegs(row.legs),
    approveToken: row.approve_token || undefined,
    approveSpender: row.approve_spender || undefined,
    approveAmount: row.approve_amount == null ? undefined : String(row.approve_amount),
    feeCharge: row.fee_charge_usd,
  }
}
