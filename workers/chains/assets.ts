import { COIN_ADDRESS, normalAddress } from '../../src/chains/tokenKeys'

export type AssetId = {
  /** Absent for the chain's native coin. */
  token?: string
  /**
   * Token ID of an NFT, "all" for a whole collection, or "control" for the authority over an
   * account.
   */
  tokenId?: string
}

/** Addresses that contracts use for the native coin. */
export const COINS = [0n, BigInt(COIN_ADDRESS)]

/** An amount in base units. */
export type AssetAmount = AssetId & { units: string }

/** What a spender may take later. */
export type Approval = AssetAmount & { spender: string }

/** Returns the same key for the same asset, whatever the letter case of its address. */
export const assetKey = ({ token, tokenId = '' }: AssetId) => `${normalAddress(token)} ${tokenId}`

export const approvalKey = (approval: AssetId & { spender: string }) =>
  `${assetKey(approval)} ${normalAddress(approval.spender)}`
