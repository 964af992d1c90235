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

/** No secret: the money of the local chains is worth nothing. */
const keeper = privateKeyToAccount(keccak256(toHex('Zelvian red packets')))

/** The same on every chain. Money can wait there before the contract does. */
export const vaultAddress = firstContractAddress(keeper)

/** What a claim costs at most: it may be the first of its token for this address. */
const CLAIM_GAS = 100_000n

type Voucher = {
  id: number
  token: PacketToken
  to: Hex
  amount: bigint
  /** Unix seconds. */
  deadline: number
}

const terms = parseAbiParameters('uint256, address, uint256, address, address, uint256, uint256')

/** The call that pays a voucher out. Signed anew it is the same. */
async function claimCall({ id, token, to, amount, deadline }: Voucher) {
  const coin = (token.address || zeroAddress) as Hex
  const [voucher, until] = [BigInt(id), BigInt(deadline)]
  const chainId = BigInt(evmChains[token.chain]?.id ?? 0)
  const raw = keccak256(
    encodeAbiParameters(terms, [chainId, vaultAddress, voucher, coin, to, amount, until]),
  )
  const { r, s, yParity } = parseSignature(await keeper.signMessage({ message: { raw } }))
  const data = encodeFunctionData({
    abi: redPacketsAbi,
    functionName: 'claim',
    args: [voucher, coin, to, amount, until, 27 + yParity, r, s],
  })
  return { to: vaultAddress, data, value: '0' }
}

/** The contract that holds the money of all packets, on each chain one. */
export function vault(service: Service) {
  const clientOf = (chain: string) => evmWriter(service, chain, keeper)

  return {
    claimCall,

    /** Puts the contract onto a chain when it is first needed. */
    open: contractDeployer(service, keeper, redPacketsCode),

    isPaid: (chain: string, id: number) =>
      clientOf(chain).readContract({
        address: vaultAddress,
        abi: redPacketsAbi,
        functionName: 'paid',
        args: [BigInt(id)],
      }),

    /** How a transaction ended; "unknown" to the chain is one that it does not even wait to run. */
    async outcome(chain: string, hash: Hex): Promise<'ended' | 'pending' | 'unknown'> {
      const transaction = await clientOf(chain)
        .getTransaction({ hash })
        .catch(() => null)
      if (!transaction) return 'unknown'
      return transaction.blockNumber === null ? 'pending' : 'ended'
    },

    /** What an address holds of the native coin, and what a claim costs and wants to see there. */
    async fee(chain: string, address: Hex) {
      const client = clientOf(chain)
      const [held, { baseFeePerGas }, tip] = await Promise.all([
        client.getBalance({ address }),
        client.getBlock(),
        client.estimateMaxPriorityFeePerGas({ chain: null }),
      ])
      const base = baseFeePerGas ?? 0n
      // Wallets offer twice the base fee, and nodes want to see that much.
      return { held, usual: CLAIM_GAS * (base + tip), needed: CLAIM_GAS * (base * 2n + tip) }
    },
  }
}

export type Vault = ReturnType<typeof vault>
