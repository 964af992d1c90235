import { reconnectingSocket } from '../../api/reconnectingSocket'
import { BASE } from '../../api/transport'

/** A balance change that the service pushes. */
export type BalanceSocketMessage = {
  type: 'balance'
  chain: string
  symbol: string
  /** Missing or empty for the native coin. */
  tokenAddress?: string
  /** The new amount in whole units. */
  balanceRaw?: string | number
  balanceUsd?: string | number
  byAddress?: Record<string, string>
}

/** Subscribes to the balance changes of a wallet. */
export function openBalanceWs(
  walletId: number,
  token: string | null | undefined,
  onMessage: (message: BalanceSocketMessage) => void,
  onOpen?: () => void,
) {
  const base = BASE.replace(/^http/, 'ws').replace(/\/+$/, '')
  const auth = token ? `&token=${encodeURIComponent(token)}` : ''
  return reconnectingSocket(`${base}/v1/consumer/balance/subscribe?walletId=${walletId}${auth}`, {
    onOpen,
    onFrame: (frame) => {
      if (frame.type === 'balance') onMessage(frame as BalanceSocketMessage)
    },
  })
}
