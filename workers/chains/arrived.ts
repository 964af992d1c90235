import type { Signed } from './job'
import { askSolana, getJson, postJson, rpc } from './node'

/**
 * True if the transaction succeeded, false if it failed in a block, undefined if it is in no block
 * yet.
 */
export type HasArrived = boolean | undefined

type SolanaStatus = { confirmationStatus?: string; err?: unknown } | null | undefined

/** Without the history search, a node forgets a transaction two minutes after its blockhash expires. */
export async function solanaStatus(node: string, hash: string): Promise<SolanaStatus> {
  const options = { searchTransactionHistory: true }
  return (await askSolana<SolanaStatus[]>(node, 'getSignatureStatuses', [hash], options))[0]
}

export const isConfirmed = (status: SolanaStatus) =>
  ['confirmed', 'finalized'].includes(status?.confirmationStatus ?? '')

/** How to ask the nodes of each chain family. */
const lookups: Record<Signed['family'], (node: string, hash: string) => Promise<HasArrived>> = {
  async EVM(node, hash) {
    type Receipt = { blockNumber?: string | null; status?: string } | null
    const receipt = await rpc<Receipt>(node, 'eth_getTransactionReceipt', [hash])
    return receipt?.blockNumber ? Number(receipt.status ?? 1) === 1 : undefined
  },
  async TRX(node, hash) {
    type Info = { id?: string; result?: string } // present only after a failure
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

/**
 * Looks up the receipt or hash of a payment to get its confirmation. Returns undefined if the node doesn't
 * answer, because the payment may still be confirmed.
 */
export const hasArrivedAt = (
  node: string,
  { family, hash }: Omit<Signed, 'transaction'>,
): Promise<HasArrived> => lookups[family](node, hash).catch(() => undefined)
