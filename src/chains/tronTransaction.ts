import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, hexToBytes } from '@noble/hashes/utils.js'
import { createBase58check } from '@scure/base'

const base58check = createBase58check(sha256)

/** What a Tron transaction does, read from the very bytes that are signed. */
export type TronAction = {
  /** As the chain names it, such as "TransferContract". */
  kind: string
  owner: string
  /** Who gets the coins, the tokens or the resources. */
  to?: string
  /** Coins that leave or are locked, in millionths of a TRX. */
  sun?: bigint
  /** Number of a token without a contract, and how many of its units go. */
  asset?: { id: string; units: bigint }
  contract?: string
  /** Call data as hexadecimal text. */
  data?: string
  votes?: { address: string; count: bigint }[]
  /** For how long what is lent cannot be taken back. */
  lockedDays?: number
  /** As hexadecimal text. To whoever keeps coins for many, it says whose they are. */
  memo?: string
  /** The most that the chain takes for it, in millionths of a TRX. */
  highestFee: bigint
}

/** Bytes: the signature, the wrapping, and the room that the chain reserves for the result. */
export const AROUND_RAW_DATA = 134

/** In millionths of a TRX. */
const PRICES = { byte: 1000n, newAccount: 1_100_000n, memo: 1_000_000n }

const unreadable = () => new Error('交易数据无法识别')

type Shape = Record<number, readonly [name: string, kind: 'number' | 'bytes' | 'list']>
type Fields = Record<string, bigint | Uint8Array | Uint8Array[] | undefined>

/**
 * Reads one message. Every field must be known, have its type and, unless it is a list, stand once: of
 * a field that stands twice, or as a number and as bytes, we might show one and the chain take the
 * other.
 */
function read(bytes: Uint8Array, shape: Shape): Fields {
  const fields: Fields = {}
  let at = 0
  const varint = () => {
    let value = 0n
    for (let shift = 0n; shift < 63n; shift += 7n) {
      const byte = bytes[at++]
      if (byte === undefined) throw unreadable()
      value |= BigInt(byte & 0x7f) << shift
      if (byte < 0x80) return value
    }
    throw unreadable() // a negative number
  }
  while (at < bytes.length) {
    const tag = varint()
    const [name, kind] = shape[Number(tag >> 3n)] ?? []
    if (!name || (tag & 7n) !== (kind === 'number' ? 0n : 2n)) throw unreadable()
    const earlier = fields[name]
    if (earlier !== undefined && !Array.isArray(earlier)) throw unreadable()
    const value = varint()
    if (kind === 'number') {
      fields[name] = value
      continue
    }
    const end = at + Number(value)
    if (end > bytes.length) throw unreadable()
    const part = bytes.slice(at, end)
    fields[name] = kind === 'list' ? [...(earlier ?? []), part] : part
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
/** Of a lock that names no period. */
const USUAL_LOCK = 3n * BigInt(BLOCKS_A_DAY)

/**
 * The kinds that can be shown, by their number. Above all those are missing that change who may sign
 * for an account.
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
  if (bytes.length !== 21 || bytes[0] !== 0x41) throw unreadable()
  return base58check.encode(bytes)
}

/** Fails for whatever cannot be shown in full. `rawDataHex` is the part that is signed. */
export function readTronTransaction(rawDataHex: unknown): TronAction {
  let bytes: Uint8Array
  try {
    bytes = hexToBytes(String(rawDataHex ?? ''))
  } catch {
    throw unreadable()
  }
  const transaction = read(bytes, TRANSACTION)
  const { type, parameter } = read(asBytes(transaction.contract), CONTRACT)
  const kind = KINDS[Number(asNumber(type))]
  if (!kind) throw new Error('不支持签名这种内容')
  const { name, value } = read(asBytes(parameter), PARAMETER)
  if (asText(name) !== `type.googleapis.com/protocol.${kind.name}`) throw unreadable()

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
      // A payment may open its recipient's account.
      (kind.name.startsWith('Transfer') ? PRICES.newAccount : 0n) +
      (transaction.memo ? PRICES.memo : 0n),
  }
}

/** The last 20 bytes of a word of call data, as an address. */
export const tronAddressIn = (word: string): string =>
  base58check.encode(hexToBytes(`41${word.slice(-40)}`))
