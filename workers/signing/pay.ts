import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { serialQueue } from '../../src/platform/serialQueue'
import { families } from '../chains/families'
import type { Job, PaymentOrder, SendSigned, Signed } from '../chains/job'
import { NodeRefusedError } from '../chains/node'
import type { Run } from '../host'
import type { Nodes } from '../nodes'
import { acknowledge, findDuplicate, updateRecord } from '../payments'
import type { Signer } from '../signer'
import type { Agreed, WalletArgs } from './args'

/** Gives the app time to store the response. */
const ACKNOWLEDGE_DELAY_MS = 300

/**
 * One queue for each account and chain, because a payment needs to know the nonce or coins of the
 * previous one.
 */
const queues = new Map<string, ReturnType<typeof serialQueue>>()

function queueOf(name: string) {
  const known = queues.get(name) ?? serialQueue()
  queues.set(name, known)
  return known
}

/** Requests of sites may be long, so records contain only their hash. */
const shortName = (args: object) => bytesToHex(sha256(utf8ToBytes(JSON.stringify(args))))

/** The usual response of payment commands. */
export const asTxHash = (txHash: string) => ({ txHash })

/** What the commands of all chains need for signing and paying. */
export type Signing = {
  nodes: Nodes
  open(args: WalletArgs, run: Run): Promise<Signer>
  openOn(node: string, args: WalletArgs, run: Run): Promise<Job>
  pay: ReturnType<typeof createPay>
}

/** Creates the function that all payments use. */
export const createPay = (openOn: (node: string, args: WalletArgs, run: Run) => Promise<Job>) =>
  /** `answer` converts the hash to the command's response. */
  async function pay<Answer>(
    node: string,
    { fee: shownFee, again, ...args }: WalletArgs & Partial<Agreed>,
    run: Run,
    answer: (hash: string) => Answer,
    send: (job: Job) => Promise<string>,
    order: PaymentOrder = { name: shortName(args), mayRepeat: true },
  ): Promise<Answer> {
    const { userId } = args
    const findSame = async () =>
      again && !order.isOnce ? undefined : findDuplicate(node, userId, order)
    await findSame() // ask about duplicates before the biometric prompt
    const job: Job = {
      ...(await openOn(node, args, run)),
      shownFee,
      again,
      order,
      onSending: (hash) => run.onSending(answer(hash)),
      onStateChange: recordOutcome(userId),
    }
    const hash = await queueOf(`${userId} ${node}`)(async () => {
      const duplicate = await findSame()
      return (duplicate && (await sendAgain(job, duplicate))) || send(job)
    })
    setTimeout(() => void acknowledge(node, userId, hash), ACKNOWLEDGE_DELAY_MS)
    return answer(hash)
  }

const recordOutcome =
  (userId: number): Job['onStateChange'] =>
  (hash, state) =>
    void updateRecord(userId, hash, { state })

/** Sends a payment that an earlier session of the page signed but couldn't send. */
export async function sendOn(node: string, userId: number, signed: Signed): Promise<void> {
  await sendAgain({ node, ensureInTime() {}, onStateChange: recordOutcome(userId) }, signed)
}

/**
 * Returns the hash, or null if the chain rejects the transaction, which can't be confirmed any
 * more.
 */
async function sendAgain(job: Parameters<SendSigned>[0], signed: Signed): Promise<string | null> {
  if (!signed.transaction) {
    job.onStateChange?.(signed.hash, 'sent') // a node has it already
    return signed.hash
  }
  try {
    return await (await families[signed.family].code()).sendSigned(job, signed)
  } catch (error) {
    if (error instanceof NodeRefusedError) return null
    throw error
  }
}
