import { parseUnits } from 'viem'
import { evmChains } from '../../chains/catalogue'
import { comparable } from '../../wallet/base'

export type PacketToken = {
  id: number
  chain: string
  /** Empty for the native coin. */
  address: string
  symbol: string
  decimals: number
  minShare: bigint
  maxPacket: bigint
  /** Random shares are multiples of this amount, which keeps them short. */
  step: bigint
}

/** Vouchers need a smart contract, so only EVM chains are supported. */
const CHAINS = ['BSC', 'ETH', 'BASE', 'ARBITRUM', 'POLYGON']

export const packetChains = CHAINS.flatMap((chain) => {
  const known = evmChains[chain]
  return known ? [{ chain, family: 'EVM', name: known.name, nativeSymbol: known.coin }] : []
})

/** Packets and balances refer to these IDs. Add new tokens only at the end of a chain's list. */
export const packetTokens: PacketToken[] = CHAINS.flatMap((chain) => {
  const { id = 0, coin = '', tokens = [] } = evmChains[chain] ?? {}
  const all = [{ symbol: coin, address: '', decimals: 18 }, ...tokens]
  return all.map((token, position) => {
    const units = (amount: string) => parseUnits(amount, token.decimals)
    return {
      ...token,
      id: id * 10 + position,
      chain,
      minShare: units(token.address ? '0.01' : '0.0001'),
      maxPacket: units(token.address ? '10000' : '1000'),
      step: units(token.address ? '0.01' : '0.000001'),
    }
  })
})

export const tokenById = (id: number) => packetTokens.find((token) => token.id === id)

export const tokenAt = (chain: string, address: string) =>
  packetTokens.find(
    (token) => token.chain === chain && comparable(token.address) === comparable(address),
  )
