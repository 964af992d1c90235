/*
 * Simulates, signs and sends Sui transactions, transfers single objects and signs messages. A
 * transaction of a site is first completed by the simulation, and the caller passes that completed
 * form back for signing. Payments go through `pay`, whose answer is shaped here to carry a digest.
 */
import type { Job } from '../chains/job'
import type { Commands, Run } from '../host'
import type { Agreed, WalletArgs, WithTerms } from './args'
import { enforceTerms } from './enforceTerms'
import type { Signing } from './pay'

/** Commands for Sui. */
export const suiCommands = ({ nodes, open, openOn, pay }: Signing) =>
  ({
    async suiSimulate({ transaction, address }: { transaction: string; address: string }) {
      return (await import('../chains/suiSimulation')).prepareSui(nodes.sui, address, transaction)
    },

    /** `complete` is the displayed transaction, with everything that the site left out. */
    async suiSignTransaction(
      {
        complete,
        terms,
        ...args
      }: WalletArgs & WithTerms & { transaction: string; complete: string; send?: boolean },
      run: Run,
    ) {
      const { signAndSendSui, signSui, suiEffects } = await import('../chains/sui')
      const { simulateSui } = await import('../chains/suiSimulation')
      // The simulation starts as soon as the job is wrapped, and the signature waits for it.
      const withTerms = (job: Job) =>
        enforceTerms(job, terms, () =>
          simulateSui(job.node, job.signer.addresses.SUI ?? '', complete),
        )
      if (!args.send) return signSui(withTerms(await openOn(nodes.sui, args, run)), complete)
      // Sites treat a payment as failed if one of these fields is missing.
      let signed = { bytes: '', signature: '' }
      // The answer reads `signed` when it is called, so the callback of `signAndSendSui` has to
      // fill it before the digest is reported.
      const sent = await pay(
        nodes.sui,
        args,
        run,
        (digest) => ({ digest, ...signed }),
        (job) =>
          signAndSendSui(withTerms(job), complete, (result) => {
            signed = result
          }),
      )
      // Fetched after the payment, because the effects are looked up by its digest.
      return { ...sent, effects: await suiEffects(nodes.sui, sent.digest) }
    },

    async suiSignMessage(args: WalletArgs & { message: string }, run: Run) {
      const signer = await open(args, run)
      return (await import('../chains/sui')).signSuiMessage(signer, args.message)
    },

    async sendSuiNft(
      args: WalletArgs & Agreed & { toAddress: string; objectId: string },
      run: Run,
    ) {
      // Without an order, `pay` names the payment by a hash of the arguments except `fee` and
      // `again`, so a changed fee doesn't make it a different one.
      return pay(nodes.sui, args, run, asDigest, async (job) =>
        (await import('../chains/sui')).sendSuiObject(job, args.toAddress, args.objectId),
      )
    },
  }) satisfies Commands

/**
 * Defined after its use, which works because the commands run once the module has loaded.
 */
const asDigest = (digest: string) => ({ digest })
