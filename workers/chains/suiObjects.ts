import type { SuiClientTypes } from '@mysten/sui/client'
import { toBase58 } from '@mysten/sui/utils'
import { blake2b } from '@noble/hashes/blake2.js'
import { concatBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { NodeRefusedError, postJson } from './node'

/** To a shop of the wallet's own: what lies in there can be offered for nothing. */
const SHOP_KEY = /::(KioskOwnerCap|PersonalKioskCap)$/
/** Coins, stakes and keys to shops are worth what they hold: the chain's own packages make no collectibles. */
export const isOfChain = (type: string) => /^0x0*[123]::/.test(type) || SHOP_KEY.test(type)

/** Whose something is: the chain knows two ways to own it, and a thief could take it in either. */
export const holderOf = (owner: SuiClientTypes.ObjectOwner | null) =>
  owner?.AddressOwner ?? owner?.ConsensusAddressOwner?.owner

/** By which transactions name one version of an object. */
export const objectDigest = (object: Uint8Array) =>
  toBase58(blake2b(concatBytes(utf8ToBytes('Object::'), object), { dkLen: 32 }))

/** The chain's own library, which asks nodes by GraphQL. */
export async function clientOf(node: string) {
  const { SuiGraphQLClient } = await import('@mysten/sui/graphql')
  const ask = async (_: unknown, { body }: RequestInit = {}) => {
    const answer = await postJson<{ errors?: { message: string }[] }>(node, JSON.parse(`${body}`))
    const [refusal] = answer.errors ?? []
    if (refusal) throw new NodeRefusedError(refusal.message)
    return Response.json(answer)
  }
  return new SuiGraphQLClient({ network: 'mainnet', url: node, fetch: ask })
}
