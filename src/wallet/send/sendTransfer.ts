import { signMpc } from '../../account/keys/bridge'
import { useSession } from '../../account/session'
import type { WalletRecord } from '../../account/sessionState'
import { Gas, type GasRequest, Tx } from '../../api/wallet'
import type { TxRecord } from '../records/txRecords'
import type { ChosenAsset } from './rules/source'

const REFRESH_AFTER_MS = 4000

export type Transfer = {
  userId: number
  wallet: WalletRecord
  asset: ChosenAsset
  to: string
  /** Exact decimal text in whole units. */
  amount: string
  amountUsd?: number
  from: string
  /** Only where the family has more than one address. */
  source?: { fromAddress: string; subtype?: string }
  /** Ask the service to pay the network fee. */
  sponsorship?: GasRequest
}

/** Answers the authorisation under which the service pays, or nothing. */
async function authorizeGas({ sponsorship, from, wallet }: Transfer) {
  if (!sponsorship) return undefined
  try {
    const answer = await Gas.authorize({
      ...sponsorship,
      biz: 'transfer',
      fromAddress: from,
      walletId: wallet.id,
    })
    return answer?.ok ? answer.authorizeId : undefined
  } catch {
    return undefined
  }
}

/**
 * Signs and broadcasts. What has to follow a broadcast follows by itself, whether or not a screen
 * still waits: settling the sponsorship, the record at the service, fresh balances.
 */
export async function sendTransfer(
  transfer: Transfer,
  onUnsponsored: () => void,
): Promise<TxRecord> {
  const { userId, wallet, asset, to, amount, from } = transfer
  const authorizeId = await authorizeGas(transfer)
  if (transfer.sponsorship && !authorizeId) onUnsponsored()

  const { txHash } = await signMpc().call<{ txHash: string }>(
    'send',
    {
      chain: asset.chain,
      token: asset.symbol,
      to,
      amount,
      userId,
      amountUsd: transfer.amountUsd,
      tokenAddress: asset.tokenAddress || undefined,
      decimals: asset.decimals,
      ...transfer.source,
      wallet: {
        id: wallet.id,
        addresses: wallet.addresses,
        publicKey: wallet.publicKey,
        musig2ServerPubkey: wallet.musig2ServerPubkey,
        musig2AggPubkey: wallet.musig2AggPubkey,
      },
    },
    180_000,
  )

  // The money is on its way; neither of these can change that.
  if (authorizeId) Gas.settle(authorizeId, txHash).catch(() => {})
  Tx.record({
    chain: asset.chain,
    txHash,
    direction: 'out',
    category: 'out',
    fromAddress: from,
    toAddress: to,
    tokenSymbol: asset.symbol,
    amountRaw: amount,
  }).catch(() => {})
  setTimeout(() => void useSession.getState().refreshBalances(), REFRESH_AFTER_MS)

  return {
    chain: asset.chain,
    hash: txHash,
    direction: 'out',
    symbol: asset.symbol,
    amount,
    from,
    to,
    status: 'pending',
    ts: Date.now(),
  }
}
