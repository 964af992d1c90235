import type { Agreed } from '../../../workers/signing/args'
import { signMpc } from '../../account/keys/bridge'
import type { WalletRecord } from '../../account/sessionState'
import type { GasRequest } from '../../api/wallet'
import { reusableAuthorization, withGasPaid } from '../authorizeGas'
import { defaultMaxFee, payAgreed, payUnlessDuplicate } from '../fees/agreedFee'
import { estimateFee } from '../fees/estimateFee'
import type { TxRecord } from '../records/txRecords'
import { followUp, type Sent } from './followUp'
import { isNativeCoin } from './rules/amount'
import type { ChosenAsset } from './rules/source'
import { walletRef } from './walletRef'

export type Transfer = {
  userId: number
  wallet: WalletRecord
  asset: ChosenAsset
  to: string
  /** How the user calls the recipient. */
  toName?: string
  /** Exact decimal text in whole units. */
  amount: string
  from: string
  /** The shown network fee in the chain's coin. Absent if no screen shows one. */
  fee?: number
  /**
   * Set if an equal payment is pending: true pays again, "instead" replaces it with a higher fee.
   */
  again?: Agreed['again']
  /**
   * An ID of the purpose, such as "packet 12". Equal payments for other purposes are no duplicates.
   */
  order?: string
  /** Only if the family has more than one address. */
  source?: { fromAddress: string; subtype?: string }
  /** Ask the service to pay the network fee. */
  sponsorship?: GasRequest & { biz?: 'recharge' }
}

type Sponsored = GasRequest & { biz?: 'recharge'; from: string; walletId: number }

/** The request to sponsor the fee of a transfer. */
export const sponsorRequest = ({ from, biz, ...request }: Sponsored) => ({
  ...request,
  biz: biz ?? ('transfer' as const),
  fromAddress: from,
})

async function usualFee({ asset, from, to }: Transfer): Promise<number | undefined> {
  const subject = { from, to, contract: asset.tokenAddress || undefined }
  const estimate = await estimateFee(asset.chain, isNativeCoin(asset), subject)
  return defaultMaxFee(asset.chain, estimate?.amount)
}

/**
 * Signs and broadcasts, then records the payment. `onUnsponsored` is called if the service doesn't
 * pay the promised fee, and may throw to stop. `onSending` is called before the broadcast: from
 * then on, the payment may be confirmed.
 */
export async function sendTransfer(
  transfer: Transfer,
  onUnsponsored: () => void,
  onSending?: (sent: Sent) => void,
): Promise<TxRecord> {
  const { userId, wallet, asset, to, amount, from, sponsorship } = transfer
  const request = sponsorship && sponsorRequest({ ...sponsorship, from, walletId: wallet.id })

  const payment = { chain: asset.chain, symbol: asset.symbol, amount, from, to }
  const pay = (agreed: Agreed) =>
    signMpc().call(
      'send',
      {
        chain: asset.chain,
        token: asset.symbol,
        to,
        amount,
        userId,
        tokenAddress: asset.tokenAddress || undefined,
        decimals: asset.decimals,
        order: transfer.order,
        ...agreed,
        ...transfer.source,
        wallet: walletRef(wallet),
      },
      ({ txHash }) => onSending?.({ ...payment, hash: txHash }),
    )
  const { txHash, feeCharge } = await withGasPaid(request, async (sponsored) => {
    if (sponsored === 0) onUnsponsored()
    const authorization = request && reusableAuthorization(request)
    const sent =
      transfer.fee === undefined
        ? await payAgreed(asset.chain, sponsored ?? (await usualFee(transfer)), pay)
        : await payUnlessDuplicate({ fee: transfer.fee, again: transfer.again }, pay)
    return { ...sent, feeCharge: authorization && (authorization.quote.chargeUsd ?? 0) }
  })
  return { ...followUp({ ...payment, hash: txHash }), peerName: transfer.toName, feeCharge }
}
