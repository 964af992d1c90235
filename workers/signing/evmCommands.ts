import type { EvmCall } from '../chains/evm'
import type { Job } from '../chains/job'
import type { Terms } from '../chains/terms'
import type { Commands, Run } from '../host'
import { type Agreed, type EvmCallArgs, orderOf, type WalletArgs } from './args'
import { enforceTerms } from './enforceTerms'
import { asTxHash, type Signing } from './pay'

const CONFIRMED_MS = 120_000

/** Calls that were confirmed together with their approval, and until when that is valid. */
const confirmed = new Map<string, number>()

/** Identifies a call. The fee is confirmed separately. */
function identify(call: NonNullable<EvmCallArgs['next']>): string {
  const { userId, chain, to, data, value, gas, order, terms, next } = call
  return orderOf(call, JSON.stringify([userId, chain, to, data, value, gas, order, terms, next]))
}

/** Commands for EVM chains. */
export const evmCommands = ({ nodes, open, openOn, pay }: Signing) =>
  ({
    async evmCall({ terms, next, ...args }: EvmCallArgs, run: Run) {
      const callId = identify({ terms, next, ...args })
      const isConfirmed = Date.now() < (confirmed.get(callId) ?? 0)
      confirmed.delete(callId) // valid once
      const chain = args.chain.toUpperCase()
      const call = evmCallOf(args)
      const order = args.order ? { name: orderOf(args, chain, args.order) } : undefined
      const send = async (job: Job) => {
        const { callEvm } = await import('../chains/evm')
        const hash = await callEvm(heldEvm(job, call, terms), chain, call)
        // One confirmation covers one payment. The call before it may only have been an approval.
        if (next && !terms.pays.length && !terms.risks?.length) {
          confirmed.set(identify(next), Date.now() + CONFIRMED_MS)
        }
        return hash
      }
      return pay(nodes.evm(chain), args, { ...run, isConfirmed }, asTxHash, send, order)
    },

    /** For sites that send the transaction themselves. */
    async evmSign({ terms, ...args }: EvmCallArgs, run: Run) {
      const chain = args.chain.toUpperCase()
      const call = evmCallOf(args)
      const job = { ...(await openOn(nodes.evm(chain), args, run)), shownFee: args.fee }
      const { signEvm } = await import('../chains/evm')
      const { transaction } = await signEvm(heldEvm(job, call, terms), chain, call)
      return { signedTransaction: transaction }
    },

    /** Simulates a transaction without confirmation or signature. */
    async evmSimulate({
      chain,
      from,
      before,
      ...call
    }: Pick<EvmCallArgs, 'chain' | 'to' | 'data' | 'value'> & {
      from: string
      /** Calls that are made before this one. */
      before?: { to: string; data: string }[]
    }) {
      const { withEvmDecimals, simulateEvm } = await import('../chains/evmSimulation')
      const node = nodes.evm(chain.toUpperCase())
      return withEvmDecimals(node, await simulateEvm(node, { ...evmCallOf(call), from }, before))
    },

    async revoke(
      args: WalletArgs & Agreed & { chain: string; tokenAddress: string; spender: string },
      run: Run,
    ) {
      const chain = args.chain.toUpperCase()
      return pay(nodes.evm(chain), args, run, asTxHash, async (job) => {
        const { callEvm, revokeCall } = await import('../chains/evm')
        const call = revokeCall(args.tokenAddress, args.spender)
        // For an NFT collection, the same call would approve the NFT with ID 0.
        return callEvm(heldEvm(job, call, { pays: [] }), chain, call)
      })
    },

    async signTypedData(args: WalletArgs & { typedData: string }, run: Run) {
      const signer = await open(args, run)
      const { signEvmTypedData } = await import('../chains/evmMessages')
      return { signature: await signEvmTypedData(signer, args.typedData) }
    },

    async messageSigner({ message, signature }: { message: string; signature: string }) {
      const { messageSigner } = await import('../chains/evmMessages')
      return { address: await messageSigner(message, signature) }
    },
  }) satisfies Commands

/** Normalizes the data: a signer may accept what a simulation rejects, such as a leading space. */
const normalizeData = (text?: string) => text?.trim().replace(/^0X/, '0x')

function evmCallOf({ value, gas, ...call }: Pick<EvmCallArgs, 'to' | 'data' | 'value' | 'gas'>) {
  const [to, data] = [call.to, call.data].map(normalizeData)
  const isReadable = /^0x([0-9a-f]{2})*$/i.test(data || '0x')
  const createsNothing = to === undefined && (data ?? '').length <= 2
  if (!isReadable || createsNothing) throw new Error('交易数据无法识别')
  return {
    to,
    data: (data || undefined) as `0x${string}` | undefined,
    value: BigInt(value || '0'),
    gas: gas ? BigInt(gas) : undefined,
  }
}

/** Simulates the call while the transaction is being prepared. */
function heldEvm(job: Job, call: EvmCall, terms: Terms): Job {
  const simulationModule = import('../chains/evmSimulation')
  const from = job.signer.addresses.EVM ?? ''
  return enforceTerms(
    job,
    terms,
    async () => (await simulationModule).simulateEvm(job.node, { ...call, from }),
    async (simulation) => (await simulationModule).withEvmDecimals(job.node, simulation),
  )
}
