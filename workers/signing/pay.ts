import { once } from '../chains/broadcast'
import type { Job, SendSigned, Signed } from '../chains/job'
import { NodeRefusedError } from '../chains/node'
import type { Run } from '../host'
import type { Agreed, WalletArgs } from './commands'
import { lastPayment } from './lastPayment'

/** Pays with whatever wallet `openOn` opens. */
export const paying = (openOn: (node: string, args: WalletArgs, run: Run) => Promise<Job>) =>
  /** `answer` makes the command's answer of the hash. `meant` tells one payment from another. */
  async function pay<Answer>(
    node: string,
    { fee: shownFee, again, ...args }: WalletArgs & Partial<Agreed>,
    run: Run,
    answer: (hash: string) => Answer,
    send: (job: Job) => Promise<string>,
    meant: object = args,
  ): Promise<Answer> {
    const job = { ...(await openOn(node, args, run)), shownFee, again }
    const payment = lastPayment(args.userId, JSON.stringify(meant))
    const sending = (hash: string) => run.sending(answer(hash))
    const sender = { ...job, sending, keep: payment.keep }
    const hash = again
      ? await send(sender)
      : await once(
          meant,
          async () => (await sendUntold(sender, await payment.untold())) ?? send(sender),
        )
    payment.told()
    return answer(hash)
  }

const senders: Record<Signed['family'], () => Promise<{ sendSigned: SendSigned }>> = {
  EVM: () => import('../chains/evm'),
  TRX: () => import('../chains/tron'),
  SOL: () => import('../chains/solana'),
  SUI: () => import('../chains/sui'),
  BTC: () => import('../chains/bitcoin'),
}

/** Answers its hash, or null when its chain will not have it: then it never went out. */
async function sendUntold(job: Job, signed: Signed | null): Promise<string | null> {
  if (!signed) return null
  try {
    return await (await senders[signed.family]()).sendSigned(job, signed)
  } catch (error) {
    if (error instanceof NodeRefusedError) return null
    throw error
  }
}
