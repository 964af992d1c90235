/** In billionths of a SUI: more than a network fee ever is. */
export const MOST_FEE = 100_000_000n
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
