import type { Signed } from './job'
import { getJson, patiently, postJson, rpc } from './node'

/** How the node of each family tells that a transaction stands in a block. */
const isInBlock: Record<Signed['family'], (node: string, hash: string) => Promise<boolean>> = {
  async EVM(node, hash) {
    type Receipt = { blockNumber?: string | null } | null
    return Boolean((await rpc<Receipt>(node, 'eth_getTransactionReceipt', [hash]))?.blockNumber)
  },
  async TRX(node, hash) {
    const info = await postJson<{ id?: string }>(`${node}/wallet/gettransactioninfobyid`, {
      value: hash,
    })
    return info.id === hash
  },
  async SOL(node, hash) {
    type Statuses = { value: ({ confirmationStatus?: string } | null)[] }
    const { value } = await rpc<Statuses>(node, 'getSignatureStatuses', [
      [hash],
      { searchTransactionHistory: true },
    ])
    return ['confirmed', 'finalized'].includes(value[0]?.confirmationStatus ?? '')
  },
  async SUI(node, hash) {
    const client = await (await import('./suiObjects')).clientOf(node)
    const { Transaction: done, FailedTransaction: failed } = await client.getTransaction({
      digest: hash,
    })
    return (done ?? failed)?.digest === hash
  },
  async BTC(node, hash) {
    return (await getJson<{ confirmed?: boolean }>(`${node}/tx/${hash}/status`)).confirmed === true
  },
}

/** Whether a node says that a payment has arrived. Without an answer nobody knows, so it may still come. */
export const hasArrivedAt = (node: string, { family, hash }: Signed): Promise<boolean> =>
  patiently(() => isInBlock[family](node, hash)).catch(() => false)
