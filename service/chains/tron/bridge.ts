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

/**
 * The contract that receives the payment for coins on another chain, like the bridge on EVM chains.
 */
export const bridgeAddress = tronAddress(slice(keccak256(toHex('Zelvian bridge')), 12))

export const bridgeAbi = parseAbi([
  'struct Arrival { bytes32 id; uint256 chain; bytes32 recipient; bytes32 bought; uint256 boughtUnits; }',
  'function bridge(address sold, uint256 soldUnits, Arrival arrival) payable',
])

/** The payout on the other chain, as the contract describes it. */
export type Arrival = {
  id: Hex
  chain: bigint
  recipient: Hex
  bought: Hex
  boughtUnits: bigint
}

/** Returns the address that holds an order's payment until the payout on the other chain. */
export const depositOf = (arrival: Arrival): Hex =>
  keccak256(encodeAbiParameters([bridgeAbi[0].inputs[2]], [arrival]))

/** Returns the token transfer that a call of the bridge makes. */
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
