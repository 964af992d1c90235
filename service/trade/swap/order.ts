import { base58 } from '@scure/base'
import { getAddress, hexToBytes, keccak256, slice, toHex } from 'viem'
import { addressWord } from '../../../src/chains/addressWord'
import { evmChains } from '../../chains/catalogue'
import { tronAddress } from '../../chains/tron/address'
import { type Arrival, depositOf } from '../../chains/tron/bridge'
import type { ListedToken } from '../../wallet/tokens'

/** A quoted swap that the user has ordered. */
export type Order = {
  id: string
  sold: ListedToken
  soldUnits: bigint
  bought: ListedToken
  boughtUnits: bigint
  /** The recipient has a Solana account for the bought token. Otherwise the price includes a new one. */
  hasAccount?: boolean
  /** The seller's address, on the chain of the sold coin. */
  seller: string
  /** The recipient's address, on the chain of the bought coin. */
  recipient: string
}

/** Returns the token's contract, or "" for a chain's own coin. */
export const contractOf = ({ address }: ListedToken) => (address === 'NATIVE' ? '' : address)

export const familyOf = (chain: string) => (Object.hasOwn(evmChains, chain) ? 'EVM' : chain)

/** Whether one transaction both sells and buys. */
export const isAtOnce = (fromChain: string, toChain: string) =>
  fromChain === toChain && ['EVM', 'SOL'].includes(familyOf(fromChain))

const wordOf = (address: string) => toHex(address ? addressWord(address) : 0n, { size: 32 })

/** Encodes what an order delivers, for the contracts. */
export const arrivalWords = ({ id, recipient, bought, boughtUnits }: Order): Arrival => ({
  id: keccak256(toHex(id)),
  chain: BigInt(evmChains[bought.chain]?.id ?? 0),
  recipient: wordOf(recipient),
  bought: wordOf(contractOf(bought)),
  boughtUnits,
})

/** Returns the deposit address of an order. No other order has the same, and nobody has its key. */
export function depositAddress(order: Order): string {
  const digest = depositOf(arrivalWords(order))
  const { chain } = order.sold
  if (chain === 'SOL') return base58.encode(hexToBytes(digest))
  const short = slice(digest, 12)
  return chain === 'TRX' ? tronAddress(short) : getAddress(short)
}

/** How long an order keeps its price. With more time, users could wait for the market to move in their favour. */
export const PRICE_MS = 2 * 60_000

/** The gas of the most expensive order on an EVM chain. */
export const ORDER_GAS = 130_000
