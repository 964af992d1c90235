import type { Signed } from './job'
import { askSolana, getJson, postJson, rpc } from './node'

/** True once it has arrived, false when it failed in a block, undefined as long as no block has it. */
export type HasArrived = boolean | undefined

type SolanaStatus = { confirmationStatus?: string; err?: unknown } | null | undefined

/** Without the history a node forgets after two minutes, as soon as it refuses the transaction. */
export async function solanaStatus(node: string, hash: string): Promise<SolanaStatus> {
  const past = { searchTransactionHistory: true }
  return (await askSolana<SolanaStatus[]>(node, 'getSignatureStatuses', [hash], past))[0]
}

export const isConfirmed = (status: SolanaStatus) =>
  ['confirmed', 'finalized'].includes(status?.confirmationStatus ?? '')

/** What the node of each family says. */
const words: Record<Signed['family'], (node: string, hash: string) => Promise<HasArrived>> = {
  async EVM(node, hash) {
    type Receipt = { blockNumber?: string | null; status?: string } | null
    const receipt = await rpc<Receipt>(node, 'eth_getTransactionReceipt', [hash])
    return receipt?.blockNumber ? Number(receipt.status ?? 1) === 1 : undefined
  },
  async TRX(node, hash) {
    type Info = { id?: string; result?: string } // a result stands only where it failed
    const path = `${node}/wallet/gettransactioninfobyid`
    const { id, result } = await postJson<Info>(path, { value: hash })
    return id === hash ? result !== 'FAILED' : undefined
  },
  async SOL(node, hash) {
    const status = await solanaStatus(node, hash)
    return isConfirmed(status) ? !status?.err : undefined
  },
  async SUI(node, hash) {
    const client = await (await import('./suiObjects')).clientOf(node)
    return Boolean((await client.getTransaction({ digest: hash })).Transaction)
  },
  async BTC(node, hash) {
    const { confirmed } = await getJson<{ confirmed?: boolean }>(`${node}/tx/${hash}/status`)
    return confirmed || undefined
  },
}

/** What a node says of a payment. Without an answer nobody knows, so it may still come. */
export const hasArrivedAt = (
  node: string,
  { family, hash }: Omit<Signed, 'transaction'>,
): Promise<HasArrived> => words[family](node, hash).catch(() => undefined)
