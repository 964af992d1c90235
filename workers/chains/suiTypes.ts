/** In billionths of a SUI: more than a network fee ever is. */
export const MOST_FEE = 100_000_000n
/** To a shop of the wallet's own: what lies in there can be offered for nothing. */
const SHOP_KEY = /::(KioskOwnerCap|PersonalKioskCap)$/
/** Where the chain keeps who else signs for an address. */
export const SIGNERS = /^0x0*2::address_alias::/
/**
 * What everybody uses and where nobody keeps anything without an object of his own: the chain's clock, stakes
 * and shops, and Cetus' pools.
 */
export const FOR_ALL =
  /^0x0*(2::(clock::Clock|random::Random|kiosk::Kiosk|transfer_policy::TransferPolicy)|3::sui_system::SuiSystemState|1eabed72c53feb3805120a081dc15963c204dc8d091542592abaf7a35689b2fb::\w+::\w+)\b/
/** Coins, stakes and keys to shops are worth what they hold: the chain's own packages make no collectibles. */
export const isOfChain = (type: string) => /^0x0*[123]::/.test(type) || SHOP_KEY.test(type)

type Owner = { AddressOwner?: string; ConsensusAddressOwner?: { owner: string } } | undefined

/** Whose something is: the chain knows two ways to own it, and a thief could take it in either. */
export function holderOf({ owner, recipient }: { owner?: unknown; recipient?: unknown }) {
  const holder = (owner ?? recipient) as Owner
  return holder?.AddressOwner ?? holder?.ConsensusAddressOwner?.owner
}
