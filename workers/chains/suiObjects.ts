import { toBase58 } from '@mysten/sui/utils'
import { blake2b } from '@noble/hashes/blake2.js'
import { concatBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { rpc } from './node'

/** To a shop of the wallet's own: what lies in there can be offered for nothing. */
const SHOP_KEY = /::(KioskOwnerCap|PersonalKioskCap)$/
/** Coins, stakes and keys to shops are worth what they hold: the chain's own packages make no collectibles. */
export const isOfChain = (type: string) => /^0x0*[123]::/.test(type) || SHOP_KEY.test(type)

type Owner = { AddressOwner?: string; ConsensusAddressOwner?: { owner: string } } | undefined

/** Whose something is: the chain knows two ways to own it, and a thief could take it in either. */
export function holderOf({ owner, recipient }: { owner?: unknown; recipient?: unknown }) {
  const holder = (owner ?? recipient) as Owner
  return holder?.AddressOwner ?? holder?.ConsensusAddressOwner?.owner
}

/** By which transactions name one version of an object. */
export const objectDigest = (object: Uint8Array) =>
  toBase58(blake2b(concatBytes(utf8ToBytes('Object::'), object), { dkLen: 32 }))

/** The chain's own library, which payments from the app do without. */
export async function clientOf(node: string) {
  const { SuiJsonRpcClient } = await import('@mysten/sui/jsonRpc')
  const request = <Answer>({ method, params }: { method: string; params: unknown[] }) =>
    rpc<Answer>(node, method, params)
  return new SuiJsonRpcClient({ network: 'mainnet', transport: { request } })
}
