import type { SuiClientTypes } from '@mysten/sui/client'
import { toBase58 } from '@mysten/sui/utils'
import { blake2b } from '@noble/hashes/blake2.js'
import { concatBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { NodeRefusedError, postJson } from './node'

/** A kiosk's owner capability lets others offer its content for nothing. */
const SHOP_KEY = /::(KioskOwnerCap|PersonalKioskCap)$/
/** Whether an object is a coin, stake or kiosk key. The chain's own packages contain no NFTs. */
export const isOfChain = (type: string) => /^0x0*[123]::/.test(type) || SHOP_KEY.test(type)

/** Returns the owner. The chain has two kinds of address ownership, and a theft could use either. */
export const holderOf = (owner: SuiClientTypes.ObjectOwner | null) =>
  owner?.AddressOwner ?? owner?.ConsensusAddressOwner?.owner

/** Calculates the digest that identifies one version of an object. */
export const objectDigest = (object: Uint8Array) =>
  toBase58(blake2b(concatBytes(utf8ToBytes('Object::'), object), { dkLen: 32 }))

/** Returns the official client, which uses GraphQL. */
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
