/*
 * Previews, swaps, signs and broadcasts Tron transactions on the node given in `nodes`. A swap
 * hands its sending step to `pay` as a callback, while a ready-made transaction takes two
 * commands: the signed result of the first is the input of the second. Both paths that sign go
 * through `enforceTerms` with a preview and continue with what it returns. The chain modules are
 * loaded only when a command needs them.
 */
import type { Job } from '../chains/job'
import type { TronCall, TronTransaction } from '../chains/tron'
import type { Commands, Run } from '../host'
import { type Agreed, orderOf, type WalletArgs, type WithBoughtToken, type WithTerms } from './args'
import { enforceTerms } from './enforceTerms'
import type { Signing } from './pay'

/** Commands for Tron. */
export const tronCommands = ({ nodes, openOn, pay }: Signing) =>
  ({
    async tronSimulate({ rawDataHex }: { rawDataHex: unknown }) {
      return (await import('../chains/previewTron')).previewTron(nodes.tron, rawDataHex)
    },

    async tronSwap(
      {
        terms,
        ...args
      }: WalletArgs &
        Agreed &
        WithTerms &
        WithBoughtToken & {
          built: TronCall & { routerAddress?: string }
          fromContract?: string
          amountInRaw: string
        },
      run: Run,
    ) {
      const { built, fromContract, amountInRaw } = args
      // The default serves only the preview, which gets 0n sun for a call without `value`;
      // `swapTron` receives `built` as it came.
      const { to: contract, data, value = '0' } = built
      const order = { name: orderOf(args, 'swap', fromContract, amountInRaw, args.into) }
      const send = async (job: Job) => {
        const { previewTronCall } = await import('../chains/previewTron')
        const owner = job.signer.addresses.TRX ?? ''
        const checkedJob = enforceTerms(job, terms, async () =>
          previewTronCall({ owner, contract, data, sun: BigInt(value) }),
        )
        const { swapTron } = await import('../chains/tron')
        // `BigInt` throws for text that isn't a whole number, such as '1.5', so `swapTron` isn't
        // called then.
        return swapTron(checkedJob, built, fromContract, BigInt(amountInRaw))
      }
      return pay(nodes.tron, args, run, asTxid, send, order)
    },

    async tronSignTx(
      { terms, unsignedTx, ...args }: WalletArgs & WithTerms & { unsignedTx: TronTransaction },
      run: Run,
    ) {
      const job = await openOn(nodes.tron, args, run)
      const { previewTron } = await import('../chains/previewTron')
      const { signer } = enforceTerms(job, terms, async () =>
        previewTron(nodes.tron, unsignedTx.raw_data_hex),
      )
      const { signTronTransaction } = await import('../chains/tron')
      return { signedTx: await signTronTransaction(signer, unsignedTx) }
    },

    /** Needs no confirmation, because the user has confirmed the signature. */
    async tronBroadcast({ signedTx }: { signedTx: TronTransaction }, run: Run) {
      const { broadcastTron } = await import('../chains/tron')
      const onSending = (hash: string) => run.onSending(asTxid(hash))
      // Has no signer, because the transaction arrives signed.
      const job = { node: nodes.tron, ensureInTime: run.ensureInTime, onSending }
      return asTxid(await broadcastTron(job, signedTx))
    },
  }) satisfies Commands

/**
 * Gives the hash the same shape in results and in `onSending`. Can be defined below its uses,
 * because they run only after the module has loaded.
 */
const asTxid = (txid: string) => ({ txid })
