/*
 * Turns a transaction record into the texts of its row: a title, a place and the amounts. The
 * category decides the form of each, and whatever isn't a special category is treated as a payment
 * with a direction. Symbols that merely mark a call or an approval are left out of titles, and
 * real ones go through `dispSym`. Nothing is stored here, and the translator is passed in by the
 * caller.
 */
import { dispSym, getChain } from '../../chains/catalogue'
import { shortAddress } from '../../format/shortAddress'
import { fmtT, type Translate } from '../../i18n/i18n'
import { amountText } from '../assets/amountText'
import { knownSpenderName } from '../config/clientConfig'
import { isPlaceholderSymbol, type ListedTx } from '../records/txRecords'

type AmountLine = { text: string; tone: 'gain' | 'plain' | 'quiet' }

const MAX_LEGS = 3

/** Contract calls and approvals show a word instead of a token. */
const displaySymbol = (symbol: string) => (isPlaceholderSymbol(symbol) ? '' : dispSym(symbol))

const contractName = (address: string) => knownSpenderName(address) ?? shortAddress(address)

/**
 * `||` also skips an empty `approveToken`. The result can still be empty if the symbol is a
 * placeholder.
 */
const approvedToken = ({ approveToken, symbol }: ListedTx) => approveToken || displaySymbol(symbol)

/** "兑换 ETH → USDT". */
export function rowTitle(tx: ListedTx, t: Translate): string {
  const { category, direction, symbol, toSymbol, to } = tx
  // With an empty subject, `trimEnd` removes the space left after the verb, so "兑换 " becomes "兑换".
  const withSubject = (verb: string, subject: string) => `${verb} ${subject}`.trimEnd()
  const arrow = (target?: string) => (target ? ` → ${target}` : '')
  switch (category) {
    case 'swap':
      return withSubject(t('兑换'), displaySymbol(symbol)) + arrow(toSymbol && dispSym(toSymbol))
    case 'bridge':
      return withSubject(t('跨链'), displaySymbol(symbol))
    case 'approval': {
      // Compared as text, because the field can also hold words such as "unlimited". An approval
      // of zero takes the permission back.
      const verb = t(tx.approveAmount === '0' ? '撤销授权' : '授权')
      return withSubject(verb, approvedToken(tx)) + arrow(contractName(tx.approveSpender || to))
    }
    case 'contract':
      return t('合约交易') + arrow(contractName(to))
    default:
      // The symbol is filled in after translation, so a language can put it elsewhere in the
      // phrase. `trim` removes the gap that an empty symbol leaves at either end.
      return fmtT(t(direction === 'in' ? '收款 {symbol}' : '发送 {symbol}'), {
        symbol: displaySymbol(symbol),
      }).trim()
  }
}

/** The sender or the recipient. */
export function rowPlace(tx: ListedTx, t: Translate): string {
  const { category, chain, direction, from, to, peerName } = tx
  const incoming = direction === 'in'
  // Only payments have another party.
  return ['contract', 'approval', 'swap', 'bridge'].includes(category)
    ? (getChain(chain)?.name ?? chain)
    : `${t(incoming ? '来自' : '至')} ${peerName ? t(peerName) : shortAddress(incoming ? from : to)}`
}

/** Amounts that a transaction moved. Contract calls can move none or several. */
export function amountLines(tx: ListedTx, t: Translate): AmountLine[] {
  const { category, direction, symbol, amount, legs, toSymbol, toAmount } = tx
  if (category === 'approval') {
    const allowance = allowanceText(tx, t)
    return allowance ? [{ text: allowance, tone: 'quiet' }] : []
  }
  // Must come before the placeholder test below: a contract call with the symbol "CALL" still
  // shows its legs.
  if (legs?.length && ['contract', 'swap', 'bridge'].includes(category)) {
    const lines = legs
      .slice(0, MAX_LEGS)
      .map((leg) => signed(leg.direction, leg.amount, leg.symbol))
    // Five legs give three lines and a quiet "+2".
    const hidden = legs.length - lines.length
    return hidden > 0 ? [...lines, { text: `+${hidden}`, tone: 'quiet' }] : lines
  }
  // `!(amount > 0)` also covers an undefined amount or NaN, which `amount <= 0` would let through.
  if (category === 'contract' && (isPlaceholderSymbol(symbol) || !(amount > 0))) return []
  const main = signed(direction, amount, symbol)
  // The second line is always marked as received, whatever the direction of the record. A
  // `toAmount` of 0 still gives a line, such as "+0 USDC".
  return toSymbol ? [main, signed('in', toAmount, toSymbol)] : [main]
}

/**
 * An undefined amount leaves just the sign and the symbol, while 0 is printed as a figure.
 */
function signed(direction: 'in' | 'out', amount: number | undefined, symbol: string): AmountLine {
  const figure = amount === undefined ? '' : amountText(amount, symbol)
  const incoming = direction === 'in'
  return {
    text: `${incoming ? '+' : '−'}${figure} ${dispSym(symbol)}`,
    tone: incoming ? 'gain' : 'plain',
  }
}

/**
 * The two words are handled first, because `Number` turns them into NaN. Zero, empty or unreadable
 * amounts give an empty text, for which `amountLines` shows no line. `Number` serves only for the
 * test: the original text is what gets formatted, so long amounts don't lose digits in this
 * conversion.
 */
function allowanceText(tx: ListedTx, t: Translate): string {
  const { approveAmount = '' } = tx
  if (approveAmount === 'unlimited') return t('无限额度')
  if (approveAmount === 'all') return t('全部 NFT')
  const token = approvedToken(tx)
  return Number(approveAmount) > 0 ? `${amountText(approveAmount, token)} ${token}`.trim() : ''
}
