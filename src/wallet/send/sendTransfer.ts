import { signMpc } from '../../account/keys/bridge'
import type { WalletRecord } from '../../account/sessionState'
import { Gas, type GasRequest } from '../../api/wallet'
import { authorizeGas } from '../authorizeGas'
import type { TxRecord } from '../records/txRecords'
import { followUp } from './followUp'
import type { ChosenAsset } from './rules/source'
import { walletRef } from './walletRef'

export type Transfer = {
  userId: number
  wallet: WalletRecord
  asset: ChosenAsset
  to: string
  /** Exact decimal text in whole units. */
  amount: string
  from: string
  /** Only where the family has more than one address. */
  source?: { fromAddress: string; subtype?: string }
  /** Ask the service to pay the network fee. */
  sponsorship?: GasRequest & { biz?: 'recharge' }
}

/** Signs and broadcasts, then sees to what has to follow. */
export async function sendTransfer(
  transfer: Transfer,
  onUnsponsored: () => void,
): Promise<TxRecord> {
  const { userId, wallet, asset, to, amount, from, sponsorship } = transfer
  const authorizeId =
    sponsorship &&
    (await authorizeGas({
      biz: 'transfer',
      ...sponsorship,
      fromAddress: from,
      walletId: wallet.id,
    }))
  if (sponsorship && !authorizeId) onUnsponsored()

  const { txHash } = await signMpc().call('send', {
    chain: asset.chain,
    token: asset.symbol,
    to,
    amount,
    userId,
    tokenAddress: asset.tokenAddress || undefined,
    decimals: asset.decimals,
    ...transfer.source,
    wallet: walletRef(wallet),
  })

  // The money is on its way, and this cannot change that.
  if (authorizeId) Gas.settle(authorizeId, txHash).catch(() => {})
  return followUp({ chain: asset.chain, hash: txHash, symbol: asset.symbol, amount, from, to })
}
