import {
  concat,
  encodePacked,
  type Hex,
  hashDomain,
  hashStruct,
  hexToBytes,
  isHex,
  keccak256,
  recoverMessageAddress,
  serializeSignature,
  type TypedDataDomain,
  toPrefixedMessage,
  validateTypedData,
} from 'viem'
import type { Signer } from '../signer'
import { viemSignature } from './evm'

/** A hexadecimal string with 0x is signed as bytes. */
const signable = (message: string) =>
  isHex(message) && message.length % 2 === 0 ? { raw: message } : message

async function sign(signer: Signer, bytes: Hex): Promise<Hex> {
  const signature = await signer.ecdsa('EVM', hexToBytes(bytes), 'keccak256')
  return serializeSignature(viemSignature(signature))
}

export const signEvmMessage = (signer: Signer, message: string): Promise<Hex> =>
  sign(signer, toPrefixedMessage(signable(message)))

/** Returns the address that signed a message. */
export const messageSigner = (message: string, signature: string): Promise<string> =>
  recoverMessageAddress({ message: signable(message), signature: signature as Hex })

type Fields = Record<string, { name: string; type: string }[]>

/**
 * Converts addresses to lower case. The library rejects a wrong checksum, which isn't part of the
 * hash.
 */
function smallAddresses(value: unknown, type: string, types: Fields): unknown {
  if (type.endsWith(']') && Array.isArray(value)) {
    const entryType = type.slice(0, type.lastIndexOf('['))
    return value.map((entry) => smallAddresses(entry, entryType, types))
  }
  if (type === 'address') return typeof value === 'string' ? value.toLowerCase() : value
  const fields = Object.hasOwn(types, type) ? types[type] : undefined
  if (!fields || typeof value !== 'object' || value === null) return value
  const record = value as Record<string, unknown>
  const changed = fields.map(({ name, type }) => [name, smallAddresses(record[name], type, types)])
  return { ...record, ...Object.fromEntries(changed) }
}

export async function signEvmTypedData(signer: Signer, typedData: string): Promise<Hex> {
  const request = JSON.parse(typedData)
  if (Array.isArray(request)) return signList(signer, request)
  const { primaryType } = request
  const types = {
    EIP712Domain: [], // a domain without types isn't part of the signature
    ...request.types,
  }
  const domain = smallAddresses(request.domain ?? {}, 'EIP712Domain', types) as TypedDataDomain
  const message = smallAddresses(request.message, primaryType, types) as Record<string, unknown>
  validateTypedData({ domain, primaryType, message, types })
  const bytes = concat([
    '0x1901',
    hashDomain({ domain, types }),
    primaryType === 'EIP712Domain' ? '0x' : hashStruct({ data: message, primaryType, types }),
  ])
  return sign(signer, bytes)
}

/** First bytes of a 64-byte transaction, in the legacy and the typed formats. */
const PAYMENT = /^0x(f83e|[0-7].f83d)/

/** Signs the oldest form of typed data: a list of named values, valid for any site and network. */
async function signList(signer: Signer, fields: { type: string; name: string; value: unknown }[]) {
  const names = fields.map(({ type, name }) => `${type} ${name}`)
  const digests = [
    encodePacked(
      names.map(() => 'string'),
      names,
    ),
    encodePacked(
      fields.map(({ type }) => type),
      fields.map(({ value }) => value),
    ),
  ].map((packed) => keccak256(packed))
  const bytes = concat(digests)
  // The two hashes have no prefix, so a site could search for values that result in a valid
  // transaction.
  if (PAYMENT.test(bytes)) throw new Error('交易数据无法识别')
  return sign(signer, bytes)
}
