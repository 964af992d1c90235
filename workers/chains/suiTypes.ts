/** Coins that are staked, in either form. */
export const STAKE = /^0x0*3::staking_pool::/
/** To a shop of the wallet's own: what lies in there can be offered for nothing. */
export const SHOP_KEY = /::(KioskOwnerCap|PersonalKioskCap)$/
/** Coins, stakes and keys to shops are worth what they hold: the chain's own packages make no collectibles. */
export const isOfChain = (type: string) => /^0x0*[123]::/.test(type) || SHOP_KEY.test(type)
