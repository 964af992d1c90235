import { MAY_DO_MORE, UNKNOWN_RESULT } from '../../../workers/chains/simulationResult'
import type { SessionUser, WalletRecord } from '../../account/session'
import type { RedpacketClaim, RedpacketPayInstruction } from '../../api/redpacket'
import { addressOn } from '../../chains/addressOn'
import { callContract } from '../../wallet/fees/callContract'
import { estimateFee } from '../../wallet/fees/estimateFee'
import { type FeeHelp, feeHelp, promisedRequest } from '../../wallet/fees/feeHelp'
import { sendTransfer } from '../../wallet/send/sendTransfer'
import { walletRef } from '../../wallet/send/walletRef'
import { formatUnitsStr } from './amounts'
import { isVault } from './vaults'

export type Signer = {
  user: SessionUser
  wallet: WalletRecord
  /** Who pays the network fee, as shown to the user. */
  help?: FeeHelp
}

/** The wallet can't sign the request. */
export class RpSignError extends Error {
  override name = 'RpSignError'
  constructor(
    readonly key: string,
    message = key,
  ) {
    super(message)
  }
}

/** Returns who pays the network fee of a payment, because some wallets hold tokens but no coin for the fee. */
export async function findFeePayer(chain: string, token?: string): Promise<FeeHelp> {
  const fee = token ? await estimateFee(chain, false, { contract: token }) : null
  return fee ? feeHelp(chain, fee.amount) : { payer: 'wallet' }
}

/** Pays for a new red packet. Repeated calls for the same order pay only once. */
export async function sendToVault(
  { user, wallet, help }: Signer,
  pay: RedpacketPayInstruction,
  order: string,
  onSending?: (txHash: string) => void,
): Promise<{ txHash: string; from: string }> {
  const { chain, symbol, to, decimals, token = '' } = pay
  const from = addressOn(wallet, chain)
  if (!from) throw new RpSignError('noWallet')

  const amount = formatUnitsStr(pay.amount, decimals)
  const { hash } = await sendTransfer(
    {
      userId: user.id,
      wallet,
      asset: { chain, symbol, tokenAddress: token, decimals },
      to,
      amount,
      from,
      order,
      sponsorship: promisedRequest(help),
    },
    () => {},
    (sent) => onSending?.(sent.hash),
  )
  return { txHash: hash, from }
}

type Call = NonNullable<RedpacketClaim['voucher']>['call']

/**
 * Sends the voucher of a withdrawal. The app doesn't check the service's call, because the vault contract can
 * only pay out.
 */
export async function sendClaim(
  { user, wallet }: Signer,
  chain: string,
  { to, data, value }: Call,
): Promise<{ txHash: string }> {
  if (!isVault(chain, to) || Number(value)) {
    throw new Error('这笔交易的结果会和你确认的不一样,没有签名。请重新核对。')
  }
  return callContract({
    chain,
    from: addressOn(wallet, chain),
    to,
    data,
    value: '0',
    userId: user.id,
    wallet: walletRef(wallet),
    terms: { pays: [], risks: [UNKNOWN_RESULT, MAY_DO_MORE] }, // some nodes can't simulate it
  })
}
