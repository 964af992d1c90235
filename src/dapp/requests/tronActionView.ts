/*
 * Turns a decoded TRON transaction into rows for display, a list of risks and a flag for
 * approvals. The call data is read by hand: the selector picks the branch, and the first two
 * arguments give the other party and the amount. General rows about coins, votes and fees follow
 * for every kind of action, and empty values are left out.
 */
import { UNFORESEEN } from '../../../workers/chains/foreseen'
import { Tokens } from '../../api/wallet'
import { loadChainCodecs } from '../../chains/chainCodecs'
import type { TronAction } from '../../chains/tronTransaction'
import { readFacts } from '../../wallet/addToken/tokenDetails'
import { cc, unlimitedMin } from '../../wallet/config/clientConfig'
import { approvalRisks } from './evmTransaction'
import { formatUnits, tinyAware } from './figures'
import type { Row } from './signRequest'

type Translate = (text: string) => string

const TRANSFER = 'a9059cbb'
/** approve, increaseApproval, increaseAllowance */
const APPROVALS = ['095ea7b3', 'd73dd623', '39509351']
const APPROVE_ALL = 'a22cb465'

const trx = (sun: bigint) => `${tinyAware(sun, formatUnits(sun, 6))} TRX`

/** Without an answer the token's own units are shown. */
async function tokenAmount(contract: string, units: bigint): Promise<string> {
  // A failed lookup becomes null, so the row falls back to the plain integer instead of breaking
  // the whole view.
  const facts = await Tokens.resolve('TRX', contract).then(readFacts, () => null)
  if (!facts?.symbol) return String(units)
  return `${tinyAware(units, formatUnits(units, Number(facts.decimals)))} ${facts.symbol}`
}

/** The rows of a transaction, and what is risky about it as Chinese source texts. */
export async function tronActionView(
  action: TronAction,
  t: Translate,
): Promise<{ rows: Row[]; risks: string[]; isApproval: boolean }> {
  const { to, sun, asset, contract, data = '', votes = [], feeLimit } = action
  const { tronAddressIn } = await loadChainCodecs()
  const rows: Row[] = []
  const add = (label: string, value?: string, warn?: boolean) => {
    if (value) rows.push({ k: t(label), v: value, warn })
  }
  let risks: string[] = []
  let isApproval = false

  const selector = data.slice(0, 8)
  const method = selector && (cc().selectorNames[`0x${selector}`] ?? selector)
  add('操作', [t('交易签名'), method || action.kind].join(' · '))
  // Cuts out one argument: after 8 digits of selector, word 1 covers digits 72 to 136. Padding
  // with zeros keeps BigInt from throwing on missing or shortened data, which then reads as 0.
  const word = (index: number) => data.slice(8 + 64 * index, 72 + 64 * index).padEnd(64, '0')
  const units = BigInt(`0x${word(1)}`)
  const other = tronAddressIn(word(0))

  if (contract && selector === TRANSFER) {
    add('收款地址', other)
    add('金额', await tokenAmount(contract, units))
  } else if (contract && APPROVALS.includes(selector)) {
    risks = approvalRisks(units, null, other)
    // An approval without risks, as approvalRisks judges it, isn't flagged as one.
    isApproval = risks.length > 0
    add('授权给', other, true)
    add(
      '授权额度',
      units >= unlimitedMin() ? t('无上限') : await tokenAmount(contract, units),
      isApproval,
    )
  } else if (contract && selector === APPROVE_ALL) {
    // Here the second word is a boolean: 1 grants access to the collection, and 0 withdraws it and
    // carries no risk.
    isApproval = units > 0n
    if (isApproval) risks = ['对方可以转走你在这个合集里的全部 NFT']
    add('授权给', other, isApproval)
  } else if (selector) {
    risks = [UNFORESEEN] // it may well give away a collectible
  }

  add('收款地址', to)
  if (sun) add('金额', trx(sun)) // coins may go along with a call
  if (asset) add('金额', `${asset.units} (${asset.id})`)
  for (const { address, count } of votes) add('投票', `${address} × ${count}`)
  add('合约地址', contract)
  if (feeLimit) add('网络费', `≤ ${trx(feeLimit)}`)
  return { rows, risks, isApproval }
}
