import type { GroupToken } from '../../api/im'
import type { PickedToken } from '../compose/useTokenPick'

/** Returns the fields of a token that a group stores. Most tokens have 18 decimals. */
export const groupTokenOf = (picked: PickedToken): GroupToken => {
  const { chain, contract, symbol, decimals = 18, min } = picked
  return { chain, contract, symbol, decimals, ...(min && { min }) }
}
