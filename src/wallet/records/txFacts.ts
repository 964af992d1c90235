import { dispSym } from '../../chains/catalogue'
import { decimalText } from '../../format/amounts'
import { isPlaceholderSymbol, type TxLeg, type TxRecord, txCategory } from './txRecords'

type Change = Pick<TxLeg, 'direction' | 'symbol'> & {
  amount: number | string
  contract?: string | null
}

/** Returns the amount as text, without an exponent. */
export const plainAmount = (amount?: number | string) =>
  typeof amount === 'number' ? (decimalText(amount) ?? '0') : (amount ?? '')

/** Derives what the detail screen shows. The record may lack almost every field. */
export function txFacts(tx: Partial<TxRecord>) {
  const category = tx.chain
    ? txCategory({ symbol: tx.symbol, category: tx.category, direction: tx.direction ?? 'in' })
    : ''
  const isExchange = category === 'swap' || category === 'bridge'
  const contractLike = isExchange || category === 'contract' || category === 'approval'
  const incoming = tx.direction === 'in'
  const amount = plainAmount(tx.amount)
  const isPlaceholder = contractLike && (isPlaceholderSymbol(tx.symbol) || !(Number(tx.amount) > 0))
  const symbol = dispSym(tx.symbol)
  const { direction = 'out', toSymbol, toAmount = 0, legs = [] } = tx
  const main: Change = { direction, symbol, amount: tx.amount ?? 0 }
  const bought: Change = { direction: 'in', symbol: dispSym(toSymbol), amount: toAmount }
  return {
    category,
    contractLike,
    incoming,
    /** Balance changes of a contract call. */
    changes: toSymbol ? [main, bought] : contractLike ? legs : [],
    amountText: amount && !isPlaceholder ? `${amount} ${symbol}`.trim() : null,
  }
}

/** Returns the approved amount as a source text or a number, or null if it is unknown. */
export function allowanceText({ approveAmount, approveToken }: Partial<TxRecord>): string | null {
  if (!approveAmount) return null
  if (approveAmount === 'unlimited') return '无限额度'
  if (approveAmount === 'all') return '全部 NFT'
  if (approveAmount === '0') return '已撤销'
  return `${approveAmount} ${approveToken ?? ''}`.trim()
}
