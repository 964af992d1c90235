import type { AssetAmount } from './assets'

/** An item of a Seaport order. Its amount may change with time. */
export type SeaportItem = {
  itemType: string | number
  token: string
  identifierOrCriteria: string | bigint
  startAmount: string | bigint
  endAmount: string | bigint
}

const COIN = 0
const TOKEN = 1
const NFTS = [2, 3]

export const isNft = ({ itemType }: SeaportItem) => NFTS.includes(Number(itemType))

/** Returns the worst that an item can mean for somebody who gives or gets it. */
export function changeOf(item: SeaportItem, isGiven: boolean): AssetAmount {
  const kind = Number(item.itemType)
  if (kind !== COIN && kind !== TOKEN && !isNft(item)) throw new Error('Any NFT of a collection')
  const [start, end] = [BigInt(item.startAmount), BigInt(item.endAmount)]
  const units = start > end === isGiven ? start : end
  return {
    token: kind === COIN ? undefined : item.token,
    tokenId: isNft(item) ? String(item.identifierOrCriteria) : undefined,
    units: String(isGiven ? -units : units),
  }
}
