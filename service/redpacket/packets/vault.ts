import {
  encodeAbiParameters,
  encodeFunctionData,
  type Hex,
  keccak256,
  parseAbiParameters,
  parseSignature,
  toHex,
  zeroAddress,
} from 'viem'
import { privateKeyToAccount } from 'viem/accounts'
import { evmChains } from '../../chains/catalogue'
import type { Service } from '../../context'
import { contractDeployer, evmWriter, firstContractAddress } from '../../wallet/evmContract'
import { redPacketsAbi, redPacketsCode } from './redPacketsContract'
import type { PacketToken } from './tokens'

/** Not a secret, because the money on the local chains has no value. */
const signer = privateKeyToAccount(keccak256(toHex('Zelvian red packets')))

/** The address is the same on every chain, and can receive money before the contract is deployed. */
export const vaultAddress = firstContractAddress(signer)

/** Maximum gas of a claim. The first transfer of a token to an address costs more. */
const CLAIM_GAS = 100_000n

type Voucher = {
  id: number
  token: PacketToken
  to: Hex
  amount: bigint
  /** Unix time in seconds. */
  deadline: number
}

const terms = parseAbiParameters('uint256, address, uint256, address, address, uint256, uint256')

/** Creates the contract call that pays out a voucher. The signature is deterministic. */
async function claimCall({ id, token, to, amount, deadline }: Voucher) {
  const coin = (token.address || zeroAddress) as Hex
  const [voucher, until] = [BigInt(id), BigInt(deadline)]
  const chainId = BigInt(evmChains[token.chain]?.id ?? 0)
  const raw = keccak256(
    encodeAbiParameters(terms, [chainId, vaultAddress, voucher, coin, to, amount, until]),
  )
  const { r, s, yParity } = parseSignature(await signer.signMessage({ message: { raw } }))
  const data = encodeFunctionData({
    abi: redPacketsAbi,
    functionName: 'claim',
    args: [voucher, coin, to, amount, until, 27 + yParity, r, s],
  })
  return { to: vaultAddress, data, value: '0' }
}

/** The contract that holds the money of all packets, one for each chain. */
export function vault(service: Service) {
  const clientOf = (chain: string) => evmWriter(service, chain, signer)

  return {
    claimCall,

    /** Deploys the contract when it is first needed. */
    open: contractDeployer(service, signer, redPacketsCode),

    isPaid: (chain: string, id: number) =>
      clientOf(chain).readContract({
        address: vaultAddress,
        abi: redPacketsAbi,
        functionName: 'paid',
        args: [BigInt(id)],
      }),

    /** Returns the result of a transaction. "unknown": not even pending. */
    async outcome(chain: string, hash: Hex): Promise<'ended' | 'pending' | 'unknown'> {
      const transaction = await clientOf(chain)
        .getTransaction({ hash })
        .catch(() => null)
      if (!transaction) return 'unknown'
      return transaction.blockNumber === null ? 'pending' : 'ended'
    },

    /**
     * Returns an address's balance of the native coin, the cost of a claim, and the balance that nodes
     * require for it.
     */
    async fee(chain: string, address: Hex) {
      const client = clientOf(chain)
      const [held, { baseFeePerGas }, tip] = await Promise.all([
        client.getBalance({ address }),
        client.getBlock(),
        client.estimateMaxPriorityFeePerGas({ chain: null }),
      ])
      const base = baseFeePerGas ?? 0n
      // Wallets offer twice the base fee, and nodes require that balance.
      return { held, usual: CLAIM_GAS * (base + tip), needed: CLAIM_GAS * (base * 2n + tip) }
    },
  }
}

export type Vault = ReturnType<typeof vault>
