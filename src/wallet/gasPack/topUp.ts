import { Gas } from '../../api/wallet'
import { isGenuine } from '../../chains/isGenuine'
import { wait } from '../../platform/durations'
import { reportOutcome } from '../records/localPayments'
import type { Sent } from '../send/followUp'
import { sendTransfer, type Transfer } from '../send/sendTransfer'
import { addPending, dropPending } from './pendingCredits'

const TRIES = 6
const PAUSE_MS = 5000

export type Credit = { creditedUsd?: number; balanceUsd?: number }

/**
 * Tops up the gas balance. Returns null if the service hasn't credited it yet: that happens later.
 */
export async function topUp(transfer: Transfer, onBroadcast: () => void): Promise<Credit | null> {
  const { asset } = transfer
  // The service chooses the tokens and receives them, so it could name a worthless one "USDT".
  if (!isGenuine({ ...asset, token: asset.tokenAddress })) {
    throw new Error('代币信息前后不一致,没有签名')
  }
  // Stored before the broadcast, because the app can be closed at any time.
  const remember = ({ chain, hash, amount, symbol }: Sent) => {
    const { userId } = transfer
    void addPending({ userId, chain, txHash: hash, sum: `${amount} ${symbol}`, ts: Date.now() })
  }
  const { chain, hash } = await sendTransfer(transfer, () => {}, remember)
  onBroadcast()

  for (let tries = 0; tries < TRIES; tries += 1) {
    const answer = await Gas.recordDeposit(chain, hash).catch(() => null)
    if (answer?.ok) {
      await dropPending([{ chain, txHash: hash }])
      await reportOutcome(transfer.userId, [hash], 'confirmed') // the caller shows it
      return answer
    }
    await wait(PAUSE_MS)
  }
  return null
}
