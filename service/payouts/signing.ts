/*
 * Turns a payment into a signed transaction for EVM chains, Solana or Tron, and passes such
 * transactions to the node. The function of picks the family by chain. Signing first funds the
 * purse, then builds the transaction and returns it with its hash without sending it. The caller
 * can thus store both before the first send and repeat the send later. Each family has its own
 * string format, which only its own send understands: raw hex, base64 or JSON.
 */
import {
  type Address,
  getBase58Decoder,
  getBase64EncodedWireTransaction,
  type SignatureBytes,
} from '@solana/kit'
import { encodeFunctionData, erc20Abi, formatUnits, getAddress, type Hex, keccak256 } from 'viem'
import { signTronTransaction, type TronTransaction } from '../../workers/chains/tron'
import { askNode, callNode } from '../chains/askNode'
import { chainMoney, evmChains } from '../chains/catalogue'
import { transferOf, unsignedTransaction } from '../chains/solana/transfer'
import { contractForm } from '../chains/tron/address'
import type { Payment, Service } from '../context'
import { evmPurse, otherPurse, TREASURY } from './purse'

/** A signed transaction and its hash. */
type Signed = { transaction: string; hash: string; nonce?: number }

/**
 * A failure in either method must reject, because the payout loop then waits and tries again. Only
 * the EVM family uses firstFreeNonce.
 */
type Family = {
  sign(payment: Payment, firstFreeNonce: number): Promise<Signed>
  send(chain: string, transaction: string): Promise<unknown>
}

/** The gas limit of a payment. A recipient may be a contract that runs at the service's expense. */
export const PAYMENT_GAS = 60_000n
/** The gas limit of a contract call. */
const CALL_GAS = 200_000n
/** In whole coins, including the creation of an account. */
const OTHER_FEES = { SOL: 0.01, TRX: 30 }
/**
 * Counted in millionths of a TRX, so this is 20 TRX. It has to stay below the 30 TRX that a purse
 * receives for fees.
 */
const TRON_FEE_LIMIT = 20_000_000

/**
 * Compares the address exactly, including upper and lower case. Callers take undefined to mean the
 * chain's own coin.
 */
const tokenOf = ({ chain, token }: Payment) =>
  chainMoney[chain]?.tokens.find(({ address }) => address === token)

const transferData = (to: Hex, units: bigint) =>
  encodeFunctionData({ abi: erc20Abi, functionName: 'transfer', args: [to, units] })

/** Signs and sends payments for each family of chains. */
export function signing(service: Service): { of(chain: string): Family } {
  const { chains } = service

  /** Refills the treasury before a payment. Other purses can only pay what they have. */
  async function fill(address: string, payment: Payment, fee: string) {
    const { chain, units, purse } = payment
    const token = tokenOf(payment)
    // The fee is provided for every purse, even one that must own the amount it pays.
    await chains.fund({ chain, address, amount: fee })
    if (purse !== TREASURY) return
    // For a token with six decimals, 9,000,000 units become the amount 9.
    const decimals = (token ?? chainMoney[chain])?.decimals ?? 0
    const amount = formatUnits(units, decimals)
    await chains.fund({ chain, address, token: token?.address, amount })
  }

  const evm: Family = {
    async sign(payment, firstFreeNonce) {
      const { purse, chain, to, token, units, data } = payment
      // The defaults only satisfy the types, because of selects this family just for chains in
      // evmChains.
      const { id = 0, baseFee = 0n } = evmChains[chain] ?? {}
      const account = evmPurse(purse)
      // Leaves room for the base fee to triple before the transaction is stuck. The purse must
      // hold the full limit: at a base fee of 1 gwei, 60,000 gas times 3 gwei is 0.00018 coins.
      const maxFeePerGas = baseFee * 3n
      const gas = data ? CALL_GAS : PAYMENT_GAS
      await fill(account.address, payment, formatUnits(gas * maxFeePerGas, 18))
      const used = await callNode<Hex>(service, `evm/${chain}`, 'eth_getTransactionCount', [
        account.address,
        'latest',
      ])
      // The node counts only confirmed transactions, while firstFreeNonce also covers those that
      // are signed and stored. With 5 confirmed and nonce 6 already stored, the result is 7.
      // Without the maximum, two payments could get the same nonce and one would displace the
      // other.
      const nonce = Math.max(Number(used), firstFreeNonce)
      const recipient = getAddress(to)
      // A token payment goes to the token's contract with the recipient inside the data. Otherwise
      // the recipient gets the value directly, along with the payment's own data if it has some.
      const call = token
        ? { to: token as Hex, data: transferData(recipient, units) }
        : { to: recipient, value: units, data }
      const transaction = await account.signTransaction({
        ...call,
        type: 'eip1559',
        chainId: id,
        nonce,
        gas,
        maxFeePerGas,
        maxPriorityFeePerGas: baseFee / 10n,
      })
      return { transaction, hash: keccak256(transaction), nonce }
    },
    send: (chain, transaction) =>
      callNode(service, `evm/${chain}`, 'eth_sendRawTransaction', [transaction]),
  }

  const solana: Family = {
    async sign(payment) {
      const signer = otherPurse(payment.purse)
      const from = signer.addresses.SOL as Address
      await fill(from, payment, String(OTHER_FEES.SOL))
      const instructions = await transferOf({
        from,
        to: payment.to,
        units: payment.units,
        token: tokenOf(payment),
        helper: from,
      })
      const unsigned = await unsignedTransaction(service, from, instructions)
      const signature = await signer.eddsa('SOL', Uint8Array.from(unsigned.messageBytes))
      const signatures = { [from]: signature as SignatureBytes }
      // The signature of the paying account is also the ID of a Solana transaction, so the hash is
      // known before sending. Without a nonce in the result, the payout counts as expired after a
      // time and may be signed anew.
      return {
        transaction: getBase64EncodedWireTransaction({ ...unsigned, signatures }),
        hash: getBase58Decoder().decode(signature),
      }
    },
    send: (_chain, transaction) =>
      callNode(service, 'sol', 'sendTransaction', [transaction, { encoding: 'base64' }]),
  }

  const askTron = <Answer>(method: string, request: object) =>
    askNode<Answer>(service, `tron/wallet/${method}`, request)

  const tron: Family = {
    async sign(payment) {
      const signer = otherPurse(payment.purse)
      const owner_address = signer.addresses.TRX ?? ''
      await fill(owner_address, payment, String(OTHER_FEES.TRX))
      const { to, token, units } = payment
      const coins = { owner_address, to_address: to, amount: Number(units) }
      const call = {
        owner_address,
        contract_address: token,
        data: transferData(contractForm(to), units),
        fee_limit: TRON_FEE_LIMIT,
        visible: false,
      }
      type Called = { transaction: TronTransaction }
      // The node wraps the transaction of a contract call in an outer object, but returns a plain
      // transfer directly.
      const unsigned = token
        ? (await askTron<Called>('triggersmartcontract', call)).transaction
        : await askTron<TronTransaction>('createtransaction', coins)
      const signed = await signTronTransaction(signer, unsigned)
      return { transaction: JSON.stringify(signed), hash: String(signed.txID) }
    },
    async send(_chain, transaction) {
      const { result, code } = await askTron<{ result: boolean; code?: string }>(
        'broadcasttransaction',
        JSON.parse(transaction),
      )
      // The node can report a refusal in a normal answer. Without this error, the payout loop
      // would take it for a successful send and not pause before the next attempt.
      if (!result) throw new Error(code)
    },
  }

  return {
    of(chain) {
      // Checks own keys only, so a name that objects inherit, such as constructor, doesn't pass
      // for a chain.
      if (Object.hasOwn(evmChains, chain)) return evm
      if (chain === 'SOL') return solana
      if (chain === 'TRX') return tron
      throw new Error(`Payments on ${chain} are not supported`)
    },
  }
}
