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
  'struct Arrival { bytes32 id; uint256 chain; bytes32 recipient; bytes32 bought; uint256 boughtUnits; }',
  'function bridge(address sold, uint256 soldUnits, Arrival arrival) payable',
])

/** What is brought to another chain, in the words of contracts. */
export type Arrival = {
  id: Hex
  chain: bigint
  recipient: Hex
  bought: Hex
  boughtUnits: bigint
}

/** Where the coins of one order wait, until what they buy is paid out on the other chain. */
export const depositOf = (arrival: Arrival): Hex =>
  keccak256(encodeAbiParameters([bridgeAbi[0].inputs[2]], [arrival]))

/** The call of a token that a call of the bridge makes in its own name. */
export function tokenCallOf(owner: string, data: Hex) {
  const { args } = decodeFunctionData({ abi: bridgeAbi, data })
  const [sold, soldUnits, arrival] = args
  return {
    token: tronAddress(sold),
    data: encodeFunctionData({
      abi: erc20Abi,
      functionName: 'transferFrom',
      args: [contractForm(owner), slice(depositOf(arrival), 12), soldUnits],
    }),
  }
}
