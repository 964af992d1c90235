import { cc, isUnlimited } from '../../wallet/config/clientConfig'
import { spenderName } from '../../wallet/config/knownSpenders'
import { messageRisks, UNCLEAR } from './messageRisks'
import { IS_ORDER, PAYS_CONTRACT, RISK } from './riskWarnings'

type Fields = Record<string, unknown>

/** One token that a permit hands out. */
export type Grant = {
  token: string
  amount: bigint | null
  unlimited: boolean
  /** Of the one piece that can be taken, where there are pieces. */
  tokenId?: string
}

export type TypedDataAnalysis = {
  primaryType: string
  domainName: string
  /** Addresses are in lower case, and empty when absent. */
  verifyingContract: string
  chainId: number | null
  kind: 'permit2' | 'permit' | 'other'
  /** Token and allowance of the first grant, the latter in base units. */
  token: string
  amountRaw: string | null
  unlimited: boolean
  spender: string
  /** When the allowance ends, in Unix seconds. */
  expiresAt: number | null
  /** Until when the signature can be used, in Unix seconds. */
  sigDeadline: number | null
  /** Every token of a permit. */
  grants: Grant[]
  /** What the signature covers. */
  message: unknown
  warnings: string[]
}

type Permit = Pick<TypedDataAnalysis, 'kind' | 'grants' | 'expiresAt' | 'sigDeadline'>

const DAY_SECONDS = 86_400
const MAX_UINT256 = 2n ** 256n - 1n

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const record = (value: unknown): Fields => (isRecord(value) ? value : {})

/** Reads as the signer does, numbers too large to be written without an exponent included. */
function readInteger(value: unknown): bigint | null {
  if (value === undefined || value === null || value === '') return null
  try {
    return BigInt(value as string)
  } catch {
    return null
  }
}

function readNumber(value: unknown): number | null {
  const integer = readInteger(value)
  // By its digits: releases of the phones' engine make another number, or none, of one with over 63 bits.
  return integer === null ? null : Number(String(integer))
}

const lower = (value: unknown) => (typeof value === 'string' ? value.toLowerCase() : '')

/**
 * The declared fields alone. Others are not signed, and a page may add them to make its request look
 * like a harmless one. Numbers can be written in many ways, and are read in one.
 */
function signedPart(value: unknown, type: string, types: Fields): unknown {
  const entryType = /^(.+)\[\d*\]$/.exec(type)?.[1]
  if (entryType && Array.isArray(value)) {
    return value.map((entry) => signedPart(entry, entryType, types))
  }
  if (/^u?int\d*$/.test(type) && typeof value === 'string') {
    return readInteger(value)?.toString() ?? value
  }
  const fields = Object.hasOwn(types, type) ? types[type] : undefined
  if (!Array.isArray(fields) || !isRecord(value)) return value
  return Object.fromEntries(
    fields
      .filter((field) => Object.hasOwn(value, String(field?.name)))
      .map(({ name, type: inner }) => [name, signedPart(value[name], String(inner), types)]),
  )
}

function parsed(input: unknown): Fields {
  if (typeof input !== 'string') return record(input)
  try {
    return record(JSON.parse(input))
  } catch {
    return {}
  }
}

function grant(token: unknown, amount: bigint | null): Grant {
  return { token: lower(token), amount, unlimited: amount !== null && isUnlimited(amount) }
}

const grantsOf = (entries: unknown[]) =>
  entries.map(record).map(({ token, amount }) => grant(token, readInteger(amount)))

/** Recognises the messages with which tokens are handed out without a transaction. */
function readPermit(primaryType: string, domain: Fields, message: Fields): Permit | null {
  const { details, permitted, spender } = message
  const sigDeadline = readNumber(message.sigDeadline)
  const end = readNumber(message.deadline)
  // Coins that leave as soon as whoever holds the signature says so (ERC-3009).
  const isTransfer = ['to', 'value', 'validBefore'].every((field) => field in message)
  // Some lenders call it a permit, too, when others may do everything in the signer's name.
  if (!spender && !isTransfer) return null

  // First: whoever asks for a transfer may add a field to it, and could call that "details".
  if (typeof permitted === 'object' && permitted !== null) {
    return {
      kind: 'permit2',
      grants: grantsOf([permitted].flat()),
      expiresAt: end,
      sigDeadline: end,
    }
  }
  if (isRecord(details) && details.token) {
    const grants = grantsOf([details])
    return { kind: 'permit2', grants, expiresAt: readNumber(details.expiration), sigDeadline }
  }
  if (Array.isArray(details) && details.length) {
    const ends = details.map((entry) => readNumber(record(entry).expiration) ?? 0)
    return {
      kind: 'permit2',
      grants: grantsOf(details),
      expiresAt: Math.max(...ends) || null,
      sigDeadline,
    }
  }

  const isPermit = primaryType.toLowerCase() === 'permit' || 'value' in message
  if (!isTransfer && !isPermit) return null
  const allow = (amount: bigint | null) => [
    {
      ...grant(domain.verifyingContract, amount),
      ...('tokenId' in message && { tokenId: String(message.tokenId) }),
    },
  ]
  if (spender && 'allowed' in message) {
    // An older form: everything or nothing, and an end of 0 means never.
    const expiresAt = readNumber(message.expiry) || Infinity
    const grants = allow(message.allowed ? MAX_UINT256 : 0n)
    return { kind: 'permit', grants, expiresAt, sigDeadline: null }
  }
  return {
    kind: 'permit',
    grants: allow(readInteger(message.value)),
    expiresAt: isTransfer ? readNumber(message.validBefore) : end,
    sigDeadline: null,
  }
}

/** Whether somebody else can make calls in the signer's name with it. */
const isCall = (message: Fields) =>
  ['functionSignature', 'callData', 'calls'].some((field) => field in message) ||
  ('data' in message && 'to' in message)

const OF_VOTES =
  /^(from|voter|space|timestamp|proposal(Id)?|choice|support|reason|params|app|metadata|nonce|deadline|expiry)$/

/** With anything else in it, whoever counts the votes could do more by it. */
export const isVote = (message: unknown) =>
  isRecord(message) &&
  (('proposal' in message && 'choice' in message) ||
    ('proposalId' in message && 'support' in message)) &&
  Object.keys(message).every((name) => OF_VOTES.test(name))

/** What a message that is no permit may give away, as Chinese source texts. */
function powersIn(primaryType: string, message: unknown, own: string): string[] {
  if (isVote(message) || primaryType === 'OrderCancellations') return []
  if (/order/i.test(primaryType)) return [IS_ORDER]
  return isCall(record(message)) ? [UNCLEAR] : messageRisks(message, own)
}

/** Reads what a page wants signed and names its risks. Nonsense gives an analysis, too. */
export function parseTypedData(
  typedData: unknown,
  expectedChainId: number | null,
  now = Math.floor(Date.now() / 1000),
  own = '',
): TypedDataAnalysis {
  const input = parsed(typedData)
  const types = { EIP712Domain: [], ...record(input.types) }
  const primaryType = input.primaryType ? String(input.primaryType) : ''
  const domain = record(signedPart(input.domain, 'EIP712Domain', types))
  const message = signedPart(input.message, primaryType, types)
  const verifyingContract = lower(domain.verifyingContract)
  const chainId = readNumber(domain.chainId)

  const permit = readPermit(primaryType, domain, record(message))
  const grants = permit?.grants ?? []
  const { spender: named, to } = record(message)
  const spender = permit ? lower(named ?? to) : ''
  const expiresAt = permit?.expiresAt ?? null
  // A batch allowance is as risky as its worst part. A one-time transfer is judged by its first
  // token, and the sheet marks the others.
  const isOneTime = 'permitted' in record(message)
  const unlimited = (isOneTime ? grants.slice(0, 1) : grants).some((one) => one.unlimited)

  const longest = cc().approvalRules.longExpiryDays * DAY_SECONDS
  const warnings: [boolean, string][] = [
    [grants.length > 1, RISK.multiToken],
    [unlimited, RISK.unlimited],
    [expiresAt !== null && expiresAt - now > longest, RISK.longExpiry],
    [!!spender && !spenderName(spender), RISK.unknownSpender],
    [!named && spenderName(spender) !== null, PAYS_CONTRACT],
    [
      chainId !== null && expectedChainId !== null && chainId !== expectedChainId,
      RISK.chainMismatch,
    ],
    [!verifyingContract && !isVote(message), RISK.noVerifyingContract],
    ...(permit ? [] : powersIn(primaryType, message, own)).map((text): [true, string] => [
      true,
      text,
    ]),
  ]

  return {
    primaryType,
    domainName: domain.name ? String(domain.name) : '',
    verifyingContract,
    chainId,
    kind: permit?.kind ?? 'other',
    token: grants[0]?.token ?? '',
    amountRaw: grants[0]?.amount?.toString() ?? null,
    unlimited,
    spender,
    expiresAt,
    sigDeadline: permit?.sigDeadline ?? null,
    grants,
    message,
    warnings: warnings.filter(([applies]) => applies).map(([, text]) => text),
  }
}
