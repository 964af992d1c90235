import {
  createPublicClient,
  encodeFunctionData,
  erc20Abi,
  type Hex,
  keccak256,
  parseGwei,
  parseUnits,
  toHex,
} from 'viem'
import { privateKeyToAccount } from 'viem/accounts'
import { evmChains } from '../../chains/catalogue'
import type { Service } from '../../context'
import { evmTransport } from '../../wallet/evmReader'

export const CHAIN = 'BSC'
export const DECIMALS = 18
export const usdt = evmChains[CHAIN]?.tokens.find(({ symbol }) => symbol === 'USDT')?.address as Hex

/** Each campaign has a pot of its own. No secret: the money of the local chains is worth nothing. */
const potOf = (code: string) => privateKeyToAccount(keccak256(toHex(`Zelvian campaign ${code}`)))

export const potAddress = (code: string) => potOf(code).address

/** What the chain knows of the pots, and the payments out of them. */
export function escrow(service: Service) {
  const { chains } = service
  const client = createPublicClient({ transport: evmTransport(service, CHAIN) })

  return {
    /** Who paid at least this much into a pot, once the chain has confirmed it. */
    async payer(code: string, units: bigint): Promise<string | undefined> {
      const pot = potAddress(code)
      const movements = await chains.history({ addresses: { EVM: pot }, addressList: [] })
      const payment = movements.find(
        ({ chain, to, tokenAddress, amount, status, approval }) =>
          chain === CHAIN &&
          to === pot &&
          tokenAddress === usdt &&
          !approval &&
          status === 'confirmed' &&
          parseUnits(amount, DECIMALS) >= units,
      )
      return payment?.from
    },

    balance: (code: string) =>
      client.readContract({
        address: usdt,
        abi: erc20Abi,
        functionName: 'balanceOf',
        args: [potAddress(code)],
      }),

    /** A signed payment. Sent twice it still pays once, because the nonce is part of it. */
    async sign(code: string, nonce: number, to: string, units: bigint): Promise<Hex> {
      await chains.fund({ chain: CHAIN, address: potAddress(code), amount: '0.001' })
      return potOf(code).signTransaction({
        type: 'eip1559',
        chainId: evmChains[CHAIN]?.id ?? 0,
        nonce,
        to: usdt,
        data: encodeFunctionData({
          abi: erc20Abi,
          functionName: 'transfer',
          args: [to as Hex, units],
        }),
        gas: 100_000n,
        maxFeePerGas: parseGwei('3'),
        maxPriorityFeePerGas: parseGwei('1'),
      })
    },

    /** Sends a signed payment unless the chain has it; answers how it ended, if it has. */
    async send(signed: Hex): Promise<'confirmed' | 'failed' | undefined> {
      const receipt = await client
        .getTransactionReceipt({ hash: keccak256(signed) })
        .catch(() => null)
      if (receipt) return receipt.status === 'success' ? 'confirmed' : 'failed'
      // The node refuses what it already waits to put into a block.
      await client.sendRawTransaction({ serializedTransaction: signed }).catch(() => {})
      return undefined
    },
  }
}
