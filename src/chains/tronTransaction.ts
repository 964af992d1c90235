import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, hexToBytes } from '@noble/hashes/utils.js'
import { createBase58check } from '@scure/base'

const base58check = createBase58check(sha256)

/** The effects of a Tron transaction, decoded from the bytes that are signed. */
export type TronAction = {
  /** The chain's name for it, such as "TransferContract". */
  kind: string
  owner: string
  /** The recipient of coins, tokens or resources. */
  to?: string
  /** Amount of TRX that is sent or locked, in sun (millionths). */
  sun?: bigint
  /** A TRC-10 token, which has an ID instead of a contract, and its amount. */
  asset?: { id: string; units: bigint }
  contract?: string
  /** Call data as a hexadecimal string. */
  data?: string
  votes?: { address: string; count: bigint }[]
  /** How long delegated resources can't be reclaimed. */
  lockedDays?: number
  /** As a hexadecimal string. Exchanges use it to identify the customer. */
  memo?: string
  /** The maximum fee in sun. */
  highestFee: bigint
}

/** Bytes that the chain charges in addition to the raw data: signature, framing and result. */
export const AROUND_RAW_DATA = 134

/** In sun. */
const PRICES = { byte: 1000n, newAccount: 1_100_000n, memo: 1_000_000n }

const invalidTransaction = () => new Error('交易数据无法识别')

type Shape = Record<number, readonly [name: string, kind: 'number' | 'bytes' | 'list']>
type Fields = Record<string, bigint | Uint8Array | Uint8Array[] | undefined>

/**
 * Decodes a protobuf message strictly: unknown, repeated or wrongly typed fields are errors. Otherwise, the
 * chain could read another value than the one we show.
 */
function read(bytes: Uint8Array, shape: Shape): Fields {
  const fields: Fields = {}
  let at = 0
  const varint = () => {
    let value = 0n
    for (let shift = 0n; shift < 63n; shift += 7n) {
      const byte = bytes[at++]
      if (byte === undefined) throw invalidTransaction()
      value |= BigInt(byte & 0x7f) << shift
      if (byte < 0x80) return value
    }
    throw invalidTransaction() // a negative number
  }
  while (at < bytes.length) {
    const tag = varint()
    const [name, kind] = shape[Number(tag >> 3n)] ?? []
    if (!name || (tag & 7n) !== (kind === 'number' ? 0n : 2n)) throw invalidTransaction()
    const previous = fields[name]
    if (previous !== undefined && !Array.isArray(previous)) throw invalidTransaction()
    const value = varint()
    if (kind === 'number') {
      fields[name] = value
      continue
    }
    const end = at + Number(value)
    if (end > bytes.length) throw invalidTransaction()
    const part = bytes.slice(at, end)
    fields[name] = kind === 'list' ? [...(previous ?? []), part] : part
    at = end
  }
  return fields
}

const TRANSACTION: Shape = {
  1: ['blockBytes', 'bytes'],
  3: ['blockNumber', 'number'],
  4: ['blockHash', 'bytes'],
  8: ['expiration', 'number'],
  10: ['memo', 'bytes'],
  11: ['contract', 'bytes'],
  14: ['timestamp', 'number'],
  18: ['feeLimit', 'number'],
}
const CONTRACT: Shape = {
  1: ['type', 'number'],
  2: ['parameter', 'bytes'],
  5: ['permission', 'number'],
}
const VOTE: Shape = { 1: ['address', 'bytes'], 2: ['count', 'number'] }
const PARAMETER: Shape = { 1: ['name', 'bytes'], 2: ['value', 'bytes'] }

const OWNER = ['owner', 'bytes'] as const

const BLOCKS_A_DAY = 28_800
/** The default lock period. */
const USUAL_LOCK = 3n * BigInt(BLOCKS_A_DAY)

/**
 * The supported transaction types by their ID. Types that change an account's permissions are missing on
 * purpose.
 */
const KINDS: Record<number, { name: string; shape: Shape }> = {
  1: {
    name: 'TransferContract',
    shape: { 1: OWNER, 2: ['to', 'bytes'], 3: ['sun', 'number'] },
  },
  2: {
    name: 'TransferAssetContract',
    shape: { 1: ['asset', 'bytes'], 2: OWNER, 3: ['to', 'bytes'], 4: ['units', 'number'] },
  },
  4: {
    name: 'VoteWitnessContract',
    shape: { 1: OWNER, 2: ['votes', 'list'], 3: ['support', 'number'] },
  },
  13: { name: 'WithdrawBalanceContract', shape: { 1: OWNER } },
  31: {
    name: 'TriggerSmartContract',
    shape: { 1: OWNER, 2: ['contract', 'bytes'], 3: ['sun', 'number'], 4: ['data', 'bytes'] },
  },
  54: {
    name: 'FreezeBalanceV2Contract',
    shape: { 1: OWNER, 2: ['sun', 'number'], 3: ['resource', 'number'] },
  },
  55: {
    name: 'UnfreezeBalanceV2Contract',
    shape: { 1: OWNER, 2: ['sun', 'number'], 3: ['resource', 'number'] },
  },
  56: { name: 'WithdrawExpireUnfreezeContract', shape: { 1: OWNER } },
  57: {
    name: 'DelegateResourceContract',
    shape: {
      1: OWNER,
      2: ['resource', 'number'],
      3: ['sun', 'number'],
      4: ['to', 'bytes'],
      5: ['lock', 'number'],
      6: ['lockPeriod', 'number'],
    },
  },
  58: {
    name: 'UnDelegateResourceContract',
    shape: { 1: OWNER, 2: ['resource', 'number'], 3: ['sun', 'number'], 4: ['to', 'bytes'] },
  },
  59: { name: 'CancelAllUnfreezeV2Contract', shape: { 1: OWNER } },
}

const asNumber = (value: Fields[string]) => (typeof value === 'bigint' ? value : 0n)
const asBytes = (value: Fields[string]) => (value instanceof Uint8Array ? value : new Uint8Array())
const asText = (value: Fields[string]) => new TextDecoder().decode(asBytes(value))

function asAddress(value: Fields[string]): string | undefined {
  if (value === undefined) return undefined
  const bytes = asBytes(value)
  if (bytes.length !== 21 || bytes[0] !== 0x41) throw invalidTransaction()
  return base58check.encode(bytes)
}

/** Throws if a part of the transaction is unknown. `rawDataHex` is the data that is signed. */
export function readTronTransaction(rawDataHex: unknown): TronAction {
  let bytes: Uint8Array
  try {
    bytes = hexToBytes(String(rawDataHex ?? ''))
  } catch {
    throw invalidTransaction()
  }
  const transaction = read(bytes, TRANSACTION)
  const { type, parameter } = read(asBytes(transaction.contract), CONTRACT)
  const kind = KINDS[Number(asNumber(type))]
  if (!kind) throw new Error('不支持签名这种内容')
  const { name, value } = read(asBytes(parameter), PARAMETER)
  if (asText(name) !== `type.googleapis.com/protocol.${kind.name}`) throw invalidTransaction()

  const fields = read(asBytes(value), kind.shape)
  const { owner, to, sun, asset, units, contract, data, votes, lock, lockPeriod } = fields
  const lockedBlocks = asNumber(lock) && (asNumber(lockPeriod) || USUAL_LOCK)
  return {
    kind: kind.name,
    owner: asAddress(owner) ?? '',
    to: asAddress(to),
    sun: sun === undefined ? undefined : asNumber(sun),
    asset: asset === undefined ? undefined : { id: asText(asset), units: asNumber(units) },
    contract: asAddress(contract),
    data: data === undefined ? undefined : bytesToHex(asBytes(data)),
    votes: Array.isArray(votes)
      ? votes.map((bytes) => {
          const { address, count } = read(bytes, VOTE)
          return { address: asAddress(address) ?? '', count: asNumber(count) }
        })
      : undefined,
    lockedDays: lockedBlocks ? Math.ceil(Number(lockedBlocks) / BLOCKS_A_DAY) : undefined,
    memo: transaction.memo === undefined ? undefined : bytesToHex(asBytes(transaction.memo)),
    highestFee:
      asNumber(transaction.feeLimit) +
      BigInt(bytes.length + AROUND_RAW_DATA) * PRICES.byte +
      // A payment may create the recipient's account.
      (kind.name.startsWith('Transfer') ? PRICES.newAccount : 0n) +
      (transaction.memo ? PRICES.memo : 0n),
  }
}

/** Converts the last 20 bytes of a 32-byte word to an address. */
export const tronAddressIn = (word: string): string =>
  base58check.encode(hexToBytes(`41${word.slice(-40)}`))
