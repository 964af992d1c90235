import { cc, isUnlimited } from '../../wallet/config/clientConfig'
import { spenderName } from '../../wallet/config/knownSpenders'
import { messageRisks, UNCLEAR } from './messageRisks'
import { IS_ORDER, PAYS_CONTRACT, RISK } from './riskWarnings'

type Fields = Record<string, unknown>

/** One token of a permit. */
export type Grant = {
  token: string
  amount: bigint | null
  unlimited: boolean
  /** ID of the only NFT that may be taken. */
  tokenId?: string
}

export type TypedDataAnalysis = {
  primaryType: string
  domainName: string
  /** Addresses are in lower case. Absent ones are empty strings. */
  verifyingContract: string
  chainId: number | null
  kind: 'permit2' | 'permit' | 'other'
  /** Token and amount of the first approval, in base units. */
  token: string
  amountRaw: string | null
  unlimited: boolean
  spender: string
  /** Expiry of the approval, in Unix seconds. */
  expiresAt: number | null
  /** Expiry of the signature, in Unix seconds. */
  sigDeadline: number | null
  /** All approved tokens. */
  grants: Grant[]
  /** The signed message. */
  message: unknown
  warnings: string[]
}

type Permit = Pick<TypedDataAnalysis, 'kind' | 'grants' | 'expiresAt' | 'sigDeadline'>

const DAY_SECONDS = 86_400
const MAX_UINT256 = 2n ** 256n - 1n

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const record = (value: unknown): Fields => (isRecord(value) ? value : {})

/** Converts an integer like the signer does, including large numbers without an exponent. */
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
  // Convert through a string, because some versions of the phones' engine fail for numbers above 63
  // bits.
  return integer === null ? null : Number(String(integer))
}

const lower = (value: unknown) => (typeof value === 'string' ? value.toLowerCase() : '')

/**
 * Returns only the declared fields, in a uniform notation. A site could add unsigned ones to make
 * its request look harmless.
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

function parseFields(input: unknown): Fields {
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

/** Recognizes signatures that approve or transfer tokens without a transaction. */
function readPermit(primaryType: string, domain: Fields, message: Fields): Permit | null {
  const { details, permitted, spender } = message
  const sigDeadline = readNumber(message.sigDeadline)
  const deadline = readNumber(message.deadline)
  // A signed transfer that its holder can execute at any time (ERC-3009).
  const isTransfer = ['to', 'value', 'validBefore'].every((field) => field in message)
  // Some lending protocols use the name "permit" for full control over an account.
  if (!spender && !isTransfer) return null

  // Check this first, because a site may add a field called "details" to a transfer.
  if (typeof permitted === 'object' && permitted !== null) {
    return {
      kind: 'permit2',
      grants: grantsOf([permitted].flat()),
      expiresAt: deadline,
      sigDeadline: deadline,
    }
  }
  if (isRecord(details) && details.token) {
    const grants = grantsOf([details])
    return { kind: 'permit2', grants, expiresAt: readNumber(details.expiration), sigDeadline }
  }
  if (Array.isArray(details) && details.length) {
    const expirations = details.map((entry) => readNumber(record(entry).expiration) ?? 0)
    return {
      kind: 'permit2',
      grants: grantsOf(details),
      expiresAt: Math.max(...expirations) || null,
      sigDeadline,
    }
  }

  const isPermit = primaryType.toLowerCase() === 'permit' || 'value' in message
  if (!isTransfer && !isPermit) return null
  const grantOf = (amount: bigint | null) => [
    {
      ...grant(domain.verifyingContract, amount),
      ...('tokenId' in message && { tokenId: String(message.tokenId) }),
    },
  ]
  if (spender && 'allowed' in message) {
    // The old format of DAI: everything or nothing, and an expiry of 0 means never.
    const expiresAt = readNumber(message.expiry) || Infinity
    const grants = grantOf(message.allowed ? MAX_UINT256 : 0n)
    return { kind: 'permit', grants, expiresAt, sigDeadline: null }
  }
  return {
    kind: 'permit',
    grants: grantOf(readInteger(message.value)),
    expiresAt: isTransfer ? readNumber(message.validBefore) : deadline,
    sigDeadline: null,
  }
}

/** Whether others can use the signature to make calls in the user's name. */
const isCall = (message: Fields) =>
  ['functionSignature', 'callData', 'calls'].some((field) => field in message) ||
  ('data' in message && 'to' in message)

const VOTE_FIELD =
  /^(from|voter|space|timestamp|proposal(Id)?|choice|support|reason|params|app|metadata|nonce|deadline|expiry)$/

/** Whether a message is a vote. With unknown fields, it could do more. */
export const isVote = (message: unknown) =>
  isRecord(message) &&
  (('proposal' in message && 'choice' in message) ||
    ('proposalId' in message && 'support' in message)) &&
  Object.keys(message).every((name) => VOTE_FIELD.test(name))

const isCancellation = (primaryType: string, message: unknown) =>
  primaryType === 'OrderCancellations' && Object.keys(record(message)).join() === 'orderUids'

/** Returns the risks of a message that isn't a permit, as Chinese source texts. */
function unknownMessageRisks(primaryType: string, message: unknown, ownAddress: string): string[] {
  if (isVote(message) || isCancellation(primaryType, message)) return []
  if (/order/i.test(primaryType)) return [IS_ORDER]
  return isCall(record(message)) ? [UNCLEAR] : messageRisks(message, ownAddress)
}

/** Analyses typed data and their risks. Also accepts invalid data. */
export function parseTypedData(
  typedData: unknown,
  expectedChainId: number | null,
  now = Math.floor(Date.now() / 1000),
  ownAddress = '',
): TypedDataAnalysis {
  const input = parseFields(typedData)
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
  // The most dangerous token of a permit decides. For one-time transfers it is the first one, and
  // the sheet marks the others.
  const isOneTime = 'permitted' in record(message)
  const unlimited = (isOneTime ? grants.slice(0, 1) : grants).some((grant) => grant.unlimited)

  const maxDuration = cc().approvalRules.longExpiryDays * DAY_SECONDS
  const warnings: [boolean, string][] = [
    [grants.length > 1, RISK.multiToken],
    [unlimited, RISK.unlimited],
    [expiresAt !== null && expiresAt - now > maxDuration, RISK.longExpiry],
    [!!spender && !spenderName(spender), RISK.unknownSpender],
    [!named && spenderName(spender) !== null, PAYS_CONTRACT],
    [
      chainId !== null && expectedChainId !== null && chainId !== expectedChainId,
      RISK.chainMismatch,
    ],
    [!verifyingContract && !isVote(message), RISK.noVerifyingContract],
    ...(permit ? [] : unknownMessageRisks(primaryType, message, ownAddress)).map(
      (text): [true, string] => [true, text],
    ),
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
