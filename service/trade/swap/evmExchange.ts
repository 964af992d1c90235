import {
  encodeAbiParameters,
  encodeFunctionData,
  formatUnits,
  type Hex,
  keccak256,
  parseSignature,
  toHex,
  zeroAddress,
} from 'viem'
import { privateKeyToAccount } from 'viem/accounts'
import { evmChains } from '../../chains/catalogue'
import type { Service } from '../../context'
import { contractDeployer, firstContractAddress } from '../../wallet/evmContract'
import { exchangeAbi, exchangeCode } from './exchangeContract'
import { arrivalWords, contractOf, ORDER_GAS, type Order, PRICE_MS } from './order'

const owner = privateKeyToAccount(keccak256(toHex('Zelvian swaps')))
export const exchangeAddress = firstContractAddress(owner)

/** The exchange's contract on the EVM chains. It is deployed when a chain first needs it. */
export function evmExchange(service: Service) {
  const open = contractDeployer(service, owner, exchangeCode)

  const callOf = ({ sold, soldUnits }: Order, data: Hex) => ({
    kind: 'evm_tx',
    to: exchangeAddress,
    routerAddress: exchangeAddress,
    data,
    value: contractOf(sold) ? '0' : String(soldUnits),
    amountIn: String(soldUnits),
    gas: ORDER_GAS,
  })

  return {
    open,
    /** Returns the transaction that pays for coins on another chain. */
    async bridge(order: Order) {
      const { sold, soldUnits } = order
      await open(sold.chain)
      const coin = (contractOf(sold) || zeroAddress) as Hex
      const args = [coin, soldUnits, arrivalWords(order)] as const
      const data = encodeFunctionData({ abi: exchangeAbi, functionName: 'bridge', args })
      return callOf(order, data)
    },

    /** Returns the transaction that fills an order. Only its seller can send it. */
    async fill(quotedOrder: Order) {
      const { id, seller, sold, soldUnits, bought, boughtUnits, recipient } = quotedOrder
      const { chain } = sold
      await open(chain)
      await service.chains.fund({
        chain,
        address: exchangeAddress,
        token: contractOf(bought) || undefined,
        amount: formatUnits(boughtUnits, bought.decimals),
      })
      const order = {
        id: keccak256(toHex(id)),
        seller: seller as Hex,
        sold: (contractOf(sold) || zeroAddress) as Hex,
        soldUnits,
        bought: (contractOf(bought) || zeroAddress) as Hex,
        boughtUnits,
        recipient: recipient as Hex,
        deadline: BigInt(Math.floor((Date.now() + PRICE_MS) / 1000)),
      }
      const digest = keccak256(
        encodeAbiParameters(
          [{ type: 'uint256' }, { type: 'address' }, exchangeAbi[0].inputs[0]],
          [BigInt(evmChains[chain]?.id ?? 0), exchangeAddress, order],
        ),
      )
      const { r, s, yParity } = parseSignature(await owner.sign({ hash: digest }))
      const args = [order, 27 + yParity, r, s] as const
      return callOf(
        quotedOrder,
        encodeFunctionData({ abi: exchangeAbi, functionName: 'fill', args }),
      )
    },
  }
}
