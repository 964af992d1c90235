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
 * A transaction from the wallet's point of view. Records from pushes and the inbox lack some
 * fields, and their amounts can be decimal text.
 */
export type TxRecord = {
  chain: string
  hash: string
  direction: 'in' | 'out'
  /** "in", "out", "swap", "bridge", "approval", "contract", or another value of the service. */
  category?: string
  from?: string
  to?: string
  /** The other side's name, if the user knows it. */
  peerName?: string
  symbol?: string
  /** The token's contract; empty for the chain's own coin. */
  tokenAddress?: string
  /** False if the token only has the symbol of a known one. */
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
  /** Fee in dollars that the gas balance paid; 0 if it was free. Absent if the wallet paid. */
  feeCharge?: number
  /** The wallet, if the record doesn't come from its history. */
  walletId?: number
  walletName?: string
}

/** A record of the history, which has all fields that a row shows. */
export type ListedTx = TxRecord &
  Required<Pick<TxRecord, 'category' | 'from' | 'to' | 'symbol'>> & { amount: number }

/** In records of calls and approvals, the service uses a placeholder as the symbol. */
export function isPlaceholderSymbol(symbol?: string | null): boolean {
  return ['', 'CALL', 'APPROVE'].includes(symbol?.toUpperCase() ?? '')
}

/** Returns the category that decides about label, icon and filter. */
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
  const valid = legs
    .map((leg) => ({
      direction: directionOf(leg.direction),
      symbol: String(leg.symbol ?? '').toUpperCase(),
      amount: numberOf(leg.amount),
      contract: leg.contract || null,
    }))
    .filter(({ symbol, amount }) => symbol && amount > 0)
  return valid.length > 0 ? (valid as TxLeg[]) : undefined
}

/** Whether the token is the well-known one with its symbol. */
function isKnown({ chain, token_symbol, approve_token, token_address: token, ...row }: TxRow) {
  if (!token) return true
  // The symbol of an approval is a placeholder.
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
