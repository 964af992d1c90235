/*
 * Simulates, signs and sends Solana transactions that the caller supplies, and signs messages.
 * What is sent runs through `pay`, which looks for duplicates and queues payments of one account,
 * while signing alone opens a job or signer directly. Terms travel with a transaction up to its
 * signature, where the result of a simulation is held against them.
 */
import type { Job } from '../chains/job'
import type { Bridge } from '../chains/solanaSwap'
import type { Commands, Run } from '../host'
import { type Agreed, orderOf, type WalletArgs, type WithBoughtToken, type WithTerms } from './args'
import { enforceTerms } from './enforceTerms'
import { asTxHash, type Signing } from './pay'

/** Commands for Solana. */
export const solanaCommands = ({ nodes, open, openOn, pay }: Signing) =>
  ({
    /** `mayAdd`: whether checks may be appended to the transaction. */
    async solSimulate({
      transaction: wire,
      address: wallet,
      mayAdd,
    }: {
      transaction: string
      address: string
      mayAdd?: boolean
    }) {
      const { prepareSolana } = await import('../chains/prepareSolana')
      const request = { wire, wallet, mayAdd, secondNode: nodes.secondSolana }
      return (await prepareSolana(nodes.solana, request)).simulation
    },

    async solSwap(
      {
        terms,
        bridge,
        ...args
      }: WalletArgs &
        Agreed &
        WithTerms &
        WithBoughtToken & { fromAddress: string; swapTransaction: string; bridge?: Bridge },
      run: Run,
    ) {
      const { swapTransaction: wire, fromAddress: wallet } = args
      // Undefined if the terms contain no payment; the order is then named without token and
      // units.
      const [paid] = terms.pays
      // Without an order of its own, the swap would be named by a hash of its arguments. These
      // include the transaction, so the same swap with a newly built transaction would look like
      // another one.
      const order = { name: orderOf(args, 'swap', paid?.token, paid?.units, args.into) }
      const send = async (job: Job) => {
        const { swapSolana } = await import('../chains/solanaSwap')
        // The terms are handed on here instead of wrapping the job, as this command has no
        // simulation at hand.
        return swapSolana(job, { wire, wallet, terms, bridge, secondNode: nodes.secondSolana })
      }
      return pay(nodes.solana, args, run, asTxHash, send, order)
    },

    async solSignTransaction(
      {
        terms,
        mayAdd,
        ...args
      }: WalletArgs &
        WithTerms & { fromAddress?: string; transaction: string; send?: boolean; mayAdd?: boolean },
      run: Run,
    ) {
      const { transaction: wire, fromAddress, send: isSent } = args
      const { signAndSendSolana, signSolana } = await import('../chains/solana')
      const { prepareSolana } = await import('../chains/prepareSolana')
      // Shared by both paths below. The signer of `heldJob` must make the signature, because that
      // of `job` doesn't check the terms.
      async function prepare(job: Job) {
        const wallet = fromAddress ?? job.signer.addresses.SOL ?? ''
        const request = { wire, wallet, mayAdd, terms, secondNode: nodes.secondSolana }
        const { transaction, simulation } = await prepareSolana(job.node, request)
        // The simulation is already done and came with the returned transaction, so nothing is
        // simulated twice.
        return { transaction, heldJob: enforceTerms(job, terms, async () => simulation) }
      }
      if (isSent) {
        // Preparing inside the callback means that it starts when the queue reaches this payment,
        // after earlier ones of the account.
        return pay(nodes.solana, args, run, asTxHash, async (job) => {
          const { transaction, heldJob } = await prepare(job)
          return signAndSendSolana(heldJob, transaction, fromAddress)
        })
      }
      const { transaction, heldJob } = await prepare(await openOn(nodes.solana, args, run))
      return { signedTransaction: await signSolana(heldJob.signer, transaction, fromAddress) }
    },

    async solSignMessage(args: WalletArgs & { message: string }, run: Run) {
      const signer = await open(args, run)
      const { signSolanaMessage } = await import('../chains/solana')
      return { signature: await signSolanaMessage(signer, args.message) }
    },
  }) satisfies Commands
