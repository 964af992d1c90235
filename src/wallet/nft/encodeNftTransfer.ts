/*
 * Builds the call data of NFT transfers as hex text: a four-byte selector followed by 32-byte
 * words. The token type chooses between the two encoders. A malformed address or token number
 * throws before any call data exists.
 */
import type { NftItem } from '../balances/fetchBalances'
import { padUint } from '../padUint'

type Whole = bigint | number | string

function addressWord(text: string): string {
  // The prefix is optional, but exactly 40 hex digits must follow.
  const digits = /^(?:0x)?([0-9a-f]{40})$/i.exec(text)?.[1]
  if (!digits) throw new Error('地址格式不对')
  return digits.toLowerCase().padStart(64, '0')
}

/**
 * `BigInt` throws on fractions and words, and reads hex text such as `0x10` as 16.
 */
function numberWord(value: Whole): string {
  // An empty text would mean token 0.
  const number = BigInt(value === '' ? 'none' : value)
  if (number < 0n) throw new Error('数值不能为负')
  return padUint(number)
}

/** Call data of `safeTransferFrom(address,address,uint256)`. */
export const encodeErc721Transfer = (from: string, to: string, tokenId: Whole): string =>
  `0x42842e0e${addressWord(from)}${addressWord(to)}${numberWord(tokenId)}`

/** Call data of `safeTransferFrom(address,address,uint256,uint256,bytes)`. */
export function encodeErc1155Transfer(
  from: string,
  to: string,
  tokenId: Whole,
  amount: Whole = 1,
): string {
  // The `bytes` argument takes two words: its offset, 160 after five words of 32 bytes, and its
  // length 0.
  const noData = padUint(5 * 32) + padUint(0)
  const count = BigInt(amount) > 0n ? amount : 1
  const words = [addressWord(from), addressWord(to), numberWord(tokenId), numberWord(count), noData]
  return `0xf242432a${words.join('')}`
}

const isErc1155 = ({ tokenType }: NftItem) => tokenType?.toUpperCase() === 'ERC1155'

/** Returns the number of copies to transfer: all of them. */
export const copiesOf = (nft: NftItem): string => {
  const { balance } = nft
  // Other token types, and a missing or zero balance, give 1.
  return isErc1155(nft) && balance && BigInt(balance) > 0n ? String(balance) : '1'
}

export const encodeNftTransfer = (
  nft: NftItem,
  from: string,
  to: string,
  tokenId: Whole,
): string =>
  isErc1155(nft)
    ? encodeErc1155Transfer(from, to, tokenId, copiesOf(nft))
    : encodeErc721Transfer(from, to, tokenId)
