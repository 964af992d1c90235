/*
 * Turns the raw content of a signing request into fields that a person can read: who gets or may
 * take how much of which token. Messages, typed data and transactions each have their own
 * function, and each returns a part of the summary for the caller to complete. Typed data is first
 * cut down to the fields its types declare. All amounts are handled as `bigint` and returned as
 * decimal text, so that large ones lose no digits.
 */
import { hexToString, isHex } from 'viem'

/** What the app shows about a request before it is signed. */
export type WalletConnectSummary = {
  dapp: string
  chain: string
  method: string
  headline?: string
  message?: { text?: string; hex?: string }
  primaryType?: string
  permit2?: boolean
  token?: string
  spender?: string
  amount?: string
  tx?: TransactionSummary
  note?: 'sign-only'
}

type TransactionSummary = {
  to: string
  valueWei: string
  kind: 'native_transfer' | 'erc20_transfer' | 'erc20_approve' | 'contract_call'
  recipient?: string
  amount?: string
  spender?: string
  unlimited?: boolean
  selector?: string
  /**
   * In bytes, including the four of the selector.
   */
  dataLen?: number
}

export type DappTransaction = {
  from?: string
  to?: string
  value?: string
  data?: string
  input?: string
  gas?: string
}

const UNLIMITED = '无限额度授权'
/**
 * In lower case, as the contract's address is converted before the comparison.
 */
const PERMIT2 = '0x000000000022d473030f116ddee9f6b43ac78ba3'

/** Tokens that count in fewer bits have a lower "everything". */
const isUnlimited = (amount: bigint) => amount >= 2n ** 128n || amount === 2n ** 96n - 1n

/**
 * A message that isn't hex is shown unchanged. Hex is shown as text only if it decodes to valid
 * UTF-8 without control characters other than white space.
 */
export function describeMessage(message: string): Partial<WalletConnectSummary> {
  if (!isHex(message)) return { message: { text: message } }
  const text = hexToString(message)
  // Bytes that are no text would show as rubbish.
  const isText = !/\uFFFD|[^\P{Cc}\s]/u.test(text)
  return { message: isText ? { text } : { hex: message } }
}

type Fields = Record<string, unknown>
const fieldsOf = (value: unknown) => (value && typeof value === 'object' ? (value as Fields) : {})

/**
 * The fields that a type declares. Others are not signed: a DApp may add them to make its request
 * look harmless.
 */
function signedPart(value: unknown, type: string, types: Fields): unknown {
  if (Array.isArray(value)) {
    // Takes one pair of brackets off the type for each level of the list: `Item[2][]` becomes
    // `Item[2]`, then `Item`.
    return value.map((entry) => signedPart(entry, type.replace(/\[\d*\]$/, ''), types))
  }
  // An own property is required, or a type called `constructor` would find what each object
  // inherits.
  const declared = Object.hasOwn(types, type) ? types[type] : undefined
  // Basic types such as `address` have no declaration, so their values are kept whole. So is
  // everything when the DApp sends no types.
  if (!Array.isArray(declared)) return value
  const fields = fieldsOf(value)
  return Object.fromEntries(
    declared.map(({ name, type: inner }) => [name, signedPart(fields[name], inner, types)]),
  )
}

/** Names who may take how much, for the usual forms of signed allowances. */
export function describeTypedData(text: string): Partial<WalletConnectSummary> {
  const { primaryType, domain, message, types } = fieldsOf(JSON.parse(text))
  const signed = (value: unknown, type: unknown) =>
    fieldsOf(signedPart(value, String(type), fieldsOf(types)))
  const { verifyingContract } = signed(domain, 'EIP712Domain')
  const fields = signed(message, primaryType)
  const summary = { primaryType: String(primaryType ?? '') }
  const spender = fields.spender
  // Without a spender it is no allowance of a known form, and only the type's name is shown.
  if (!spender) return summary

  const permit2 = String(verifyingContract).toLowerCase() === PERMIT2
  // One allowance, or a list of them.
  const allowances = [fields.details ?? fields.permitted ?? fields].flat().map(fieldsOf)
  // `allowed: true` carries no number and counts as the highest one. Otherwise the entry's own
  // amount goes first, then the message's `value`, then 0. Text that is no integer makes `BigInt`
  // throw.
  const amounts = allowances.map(({ amount, value }) =>
    fields.allowed === true
      ? 2n ** 256n - 1n
      : BigInt(String(amount ?? value ?? fields.value ?? 0)),
  )
  return {
    ...summary,
    permit2,
    headline: amounts.some(isUnlimited) ? UNLIMITED : '代币授权',
    token: allowances.map(({ token }) => String(token ?? verifyingContract)).join(', '),
    spender: String(spender),
    amount: amounts.map((amount) => (isUnlimited(amount) ? '∞' : String(amount))).join(', '),
  }
}

export function describeTransaction(transaction: DappTransaction): Partial<WalletConnectSummary> {
  // `data` wins over `input` if both are present. Call data of "0x" counts as none, which makes it
  // a plain transfer.
  const data = transaction.data ?? transaction.input ?? '0x'
  const base = { to: transaction.to ?? '', valueWei: String(BigInt(transaction.value ?? 0)) }
  if (data === '0x') return { tx: { ...base, kind: 'native_transfer' } }

  const selector = data.slice(0, 10).toLowerCase()
  // Arguments follow the ten characters of "0x" and the selector, in words of 64 digits: word 0 is
  // at 10 to 74, word 1 at 74 to 138.
  const word = (index: number) => data.slice(10 + 64 * index, 74 + 64 * index)
  // An address fills the last 40 digits of its word, so the 24 before it are skipped.
  const address = `0x${word(0).slice(24)}`
  // A missing or incomplete second word counts as 0.
  const amount = word(1).length === 64 ? BigInt(`0x${word(1)}`) : 0n
  const approval = (unlimited: boolean): Partial<WalletConnectSummary> => ({
    headline: unlimited ? UNLIMITED : undefined,
    tx: { ...base, kind: 'erc20_approve', spender: address, amount: String(amount), unlimited },
  })
  switch (selector) {
    case '0xa9059cbb': // transfer
      return { tx: { ...base, kind: 'erc20_transfer', recipient: address, amount: String(amount) } }
    case '0x095ea7b3': // approve
    case '0x39509351': // increaseAllowance
      return approval(isUnlimited(amount))
    case '0xa22cb465': // setApprovalForAll: every collectible of the collection
      // The second word is a yes or no here: 1 grants everything, and 0 takes the approval back.
      return approval(amount > 0n)
    default:
      return {
        tx: {
          ...base,
          kind: 'contract_call',
          selector,
          dataLen: Math.floor((data.length - 2) / 2),
        },
      }
  }
}
