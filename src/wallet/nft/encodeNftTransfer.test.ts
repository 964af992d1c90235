/*
 * Compares the hand-built call data with what viem encodes for the same arguments.
 */
import { encodeFunctionData, parseAbi } from 'viem'
import { expect, test } from 'vitest'
import type { NftItem } from '../balances/fetchBalances'
import { encodeErc721Transfer, encodeNftTransfer } from './encodeNftTransfer'

/**
 * Lowercase, since viem rejects a mixed-case address whose checksum is wrong.
 */
const FROM = '0x9F8e3CDFA1b2C3D4e5f60718293A4b5C6D7E8F90'.toLowerCase() as `0x${string}`
const TO = '0x5B38Da6a701c568545dCfcB03FcB875f56beddC4'

const erc721 = (id: bigint) =>
  encodeFunctionData({
    abi: parseAbi(['function safeTransferFrom(address, address, uint256)']),
    args: [FROM, TO, id],
  })
const erc1155 = (id: bigint, amount: bigint) =>
  encodeFunctionData({
    abi: parseAbi(['function safeTransferFrom(address, address, uint256, uint256, bytes)']),
    args: [FROM, TO, id, amount, '0x'],
  })

/**
 * The largest uint256, passed as text below because a `number` would lose digits.
 */
const HUGE = 2n ** 256n - 1n

// A missing type counts as ERC721. The type matches in upper and lower case, a balance of 0 or
// none sends one copy, and `0x10` is read as 16.
test.each<[string | undefined, string | number | undefined, string | number, string]>([
  ['ERC721', 1, 255, erc721(255n)],
  [undefined, undefined, String(HUGE), erc721(HUGE)],
  ['erc1155', '3', '7', erc1155(7n, 3n)],
  ['ERC1155', 0, 7, erc1155(7n, 1n)],
  ['ERC1155', undefined, '0x10', erc1155(16n, 1n)],
])('%s with balance %s of token %s', (tokenType, balance, tokenId, data) => {
  const nft = { chain: 'ETH', family: 'EVM', contract: '0x1', tokenType, balance } as NftItem
  expect(encodeNftTransfer(nft, FROM, TO, tokenId)).toBe(data)
})

// An address of 39 digits, a negative number, an empty text and a word.
test.each([
  [FROM.slice(0, -1), 1],
  [FROM, -1],
  [FROM, ''],
  [FROM, 'one'],
])('fails for address %s and token %j', (from, tokenId) => {
  expect(() => encodeErc721Transfer(from, TO, tokenId)).toThrow()
})
