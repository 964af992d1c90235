import { COIN_ADDRESS, normalAddress } from '../../src/chains/tokenKeys'

export type AssetId = {
  /** Absent for the chain's own coin. */
  token?: string
  /** The number of a collectible; "all" for a whole collection; "control" of what one has there. */
  piece?: string
}

/** What calls name for the chain's own coin. */
export const COINS = [0n, BigInt(COIN_ADDRESS)]

/** So much of something, in base units. */
export type AssetAmount = AssetId & { units: string }

/** What somebody else may take from now on. */
export type Approval = AssetAmount & { spender: string }

/** The same for the same thing, however its address is written. */
export const assetKey = ({ token, piece = '' }: AssetId) => `${normalAddress(token)} ${piece}`

export const approvalKey = (right: AssetId & { spender: string }) =>
  `${assetKey(right)} ${normalAddress(right.spender)}`
