import {
  decodeFunctionData,
  encodeAbiParameters,
  encodeFunctionData,
  erc20Abi,
  type Hex,
  keccak256,
  parseAbi,
  slice,
  toHex,
} from 'viem'
import { contractForm, tronAddress } from './address'

/** The contract that takes what buys coins on another chain. The one of the EVM chains does the same. */
export const bridgeAddress = tronAddress(slice(keccak256(toHex('Zelvian bridge')), 12))

export const bridgeAbi = parseAbi([
  'function bridge(bytes32 id, address sold, uint256 soldUnits, bytes32 recipient) payable',
])

/** Where the coins of one order wait, until they are paid out to its recipient and to nobody else. */
export const depositOf = (id: Hex, recipient: Hex): Hex =>
  keccak256(encodeAbiParameters([{ type: 'bytes32' }, { type: 'bytes32' }], [id, recipient]))

/** The call of a token that a call of the bridge makes in its own name. */
export function tokenCallOf(owner: string, data: Hex) {
  const { args } = decodeFunctionData({ abi: bridgeAbi, data })
  const [id, sold, soldUnits, recipient] = args
  return {
    token: tronAddress(sold),
    data: encodeFunctionData({
      abi: erc20Abi,
      functionName: 'transferFrom',
      args: [contractForm(owner), slice(depositOf(id, recipient), 12), soldUnits],
    }),
  }
}
