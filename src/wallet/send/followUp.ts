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
 * Records a sent payment in the service and refreshes the balances. Returns the record for the
 * history.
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
  }).catch(() => {}) // the service also finds it on the chain
  setTimeout(() => void useSession.getState().refreshBalances(), REFRESH_AFTER_MS)

  const [direction, status] = ['out', 'pending'] as const
  return { chain, hash, direction, symbol, amount, from, to, status, ts: Date.now() }
}
