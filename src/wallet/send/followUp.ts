import { useSession } from '../../account/session'
import { Tx } from '../../api/wallet'
import type { TxRecord } from '../records/txRecords'

const REFRESH_AFTER_MS = 4000

export type Sent = {
  chain: string
  hash: string
  symbol: string
  /** Decimal text in whole units. */
  amount: string
  from: string
  to: string
}

/**
 * What has to follow a broadcast by itself, whether or not a screen still waits: the record at the
 * service and fresh balances. Answers the transaction as the history will show it.
 */
export function followUp({ chain, hash, symbol, amount, from, to }: Sent): TxRecord {
  Tx.record({
    chain,
    txHash: hash,
    direction: 'out',
    category: 'out',
    fromAddress: from,
    toAddress: to,
    tokenSymbol: symbol,
    amountRaw: amount,
  }).catch(() => {}) // the chain knows it anyway
  setTimeout(() => void useSession.getState().refreshBalances(), REFRESH_AFTER_MS)

  const [direction, status] = ['out', 'pending'] as const
  return { chain, hash, direction, symbol, amount, from, to, status, ts: Date.now() }
}
