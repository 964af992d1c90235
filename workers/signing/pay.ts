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

/** Time for the app to note what it was answered. */
const TOLD_AFTER_MS = 300

/** The last payment of each account on each chain: the next one has to know what that one took. */
const queues = new Map<string, ReturnType<typeof serialQueue>>()

function queueOf(name: string) {
  const known = queues.get(name) ?? serialQueue()
  queues.set(name, known)
  return known
}

/** What a page asks for may be long, and its record takes as much time to keep as it has letters. */
const shortName = (args: object) => bytesToHex(sha256(utf8ToBytes(JSON.stringify(args))))

/** What most commands answer that pay. */
export const asTxHash = (txHash: string) => ({ txHash })

/** What the commands of each chain sign and pay with. */
export type Signing = {
  nodes: Nodes
  open(args: WalletArgs, run: Run): Promise<Signer>
  openOn(node: string, args: WalletArgs, run: Run): Promise<Job>
  pay: ReturnType<typeof payWith>
}

/** Pays with whatever wallet `openOn` opens. */
export const payWith = (openOn: (node: string, args: WalletArgs, run: Run) => Promise<Job>) =>
  /** `answer` makes the command's answer of the hash. */
  async function pay<Answer>(
    node: string,
    { fee: shownFee, again, ...args }: WalletArgs & Partial<Agreed>,
    run: Run,
    answer: (hash: string) => Answer,
    send: (job: Job) => Promise<string>,
    order: PaymentOrder = { name: shortName(args), mayRepeat: true },
  ): Promise<Answer> {
    const { userId } = args
    const same = async () =>
      again && !order.isOnce ? undefined : findDuplicate(node, userId, order)
    await same() // whoever has to be asked is asked before the finger
    const job: Job = {
      ...(await openOn(node, args, run)),
      shownFee,
      again,
      order,
      sending: (hash) => run.sending(answer(hash)),
      became: recordOutcome(userId),
    }
    const hash = await queueOf(`${userId} ${node}`)(async () => {
      const before = await same()
      return (before && (await sendAgain(job, before))) || send(job)
    })
    setTimeout(() => void acknowledge(node, userId, hash), TOLD_AFTER_MS)
    return answer(hash)
  }

const recordOutcome =
  (userId: number): Job['became'] =>
  (hash, state) =>
    void updateRecord(userId, hash, { state })

/** Takes over from a page that ended before a node had its payment. */
export async function sendOn(node: string, userId: number, signed: Signed): Promise<void> {
  await sendAgain({ node, ensureInTime() {}, became: recordOutcome(userId) }, signed)
}

/** Answers its hash, or null when its chain will not have it: then it never went out. */
async function sendAgain(job: Parameters<SendSigned>[0], signed: Signed): Promise<string | null> {
  if (!signed.transaction) {
    job.became?.(signed.hash, 'sent') // a node has it
    return signed.hash
  }
  try {
    return await (await families[signed.family].code()).sendSigned(job, signed)
  } catch (error) {
    if (error instanceof NodeRefusedError) return null
    throw error
  }
}
