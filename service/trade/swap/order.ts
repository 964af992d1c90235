import { base58 } from '@scure/base'
import { getAddress, hexToBytes, keccak256, slice, toHex } from 'viem'
import { addressWord } from '../../../src/chains/addressWord'
import { evmChains } from '../../chains/catalogue'
import { tronAddress } from '../../chains/tron/address'
import { type Arrival, depositOf } from '../../chains/tron/bridge'
import type { ListedToken } from '../../wallet/tokens'

/** One swap that was quoted and then asked for. */
export type Order = {
  id: string
  sold: ListedToken
  soldUnits: bigint
  bought: ListedToken
  boughtUnits: bigint
  /** The recipient has an account for the bought token on Solana: else the price holds what one costs. */
  hasAccount?: boolean
  /** Who sells, on the chain of the sold coin. */
  seller: string
  /** Who gets the bought coin, on its chain. */
  recipient: string
}

/** Empty for a chain's own coin. */
export const contractOf = ({ address }: ListedToken) => (address === 'NATIVE' ? '' : address)

export const familyOf = (chain: string) => (Object.hasOwn(evmChains, chain) ? 'EVM' : chain)

/** The bought coins come with the transaction that sells. */
export const isAtOnce = (fromChain: string, toChain: string) =>
  fromChain === toChain && ['EVM', 'SOL'].includes(familyOf(fromChain))

const wordOf = (address: string) => toHex(address ? addressWord(address) : 0n, { size: 32 })

/** What an order brings, as contracts write it. */
export const arrivalWords = ({ id, recipient, bought, boughtUnits }: Order): Arrival => ({
  id: keccak256(toHex(id)),
  chain: BigInt(evmChains[bought.chain]?.id ?? 0),
  recipient: wordOf(recipient),
  bought: wordOf(contractOf(bought)),
  boughtUnits,
})

/** Where the coins of one order, and nothing else, arrive. Nobody has its key. */
export function depositAddress(order: Order): string {
  const digest = depositOf(arrivalWords(order))
  const { chain } = order.sold
  if (chain === 'SOL') return base58.encode(hexToBytes(digest))
  const short = slice(digest, 12)
  return chain === 'TRX' ? tronAddress(short) : getAddress(short)
}

/** So long an order has its price. Whoever could wait for longer would do so for the market to make it a gift. */
export const PRICE_MS = 2 * 60_000

/** What the dearest kind of order costs on an EVM chain. */
export const ORDER_GAS = 130_000
