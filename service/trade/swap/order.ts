import type { ListedToken } from '../../wallet/tokens'

/** One swap that was quoted and then asked for. */
export type Order = {
  id: string
  sold: ListedToken
  soldUnits: bigint
  bought: ListedToken
  boughtUnits: bigint
  /** Who sells, on the chain of the sold coin. */
  seller: string
  /** Who gets the bought coin, on its chain. */
  recipient: string
}

/** Empty for a chain's own coin. */
export const contractOf = ({ address }: ListedToken) => (address === 'NATIVE' ? '' : address)

/** What the dearest kind of order costs on an EVM chain. */
export const ORDER_GAS = 130_000
