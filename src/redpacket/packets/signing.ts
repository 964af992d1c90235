import type { SessionUser, WalletRecord } from '../../account/session'
import type { RedpacketClaim, RedpacketPayInstruction } from '../../api/redpacket'
import { addressOn } from '../../chains/addressOn'
import { callContract } from '../../wallet/fees/callContract'
import { estimateFee } from '../../wallet/fees/estimateFee'
import { freeFee } from '../../wallet/fees/freeFee'
import { sendTransfer } from '../../wallet/send/sendTransfer'
import { walletRef } from '../../wallet/send/walletRef'
import { formatUnitsStr } from './amounts'

export type Signer = { user: SessionUser; wallet: WalletRecord }

/** The wallet cannot sign what is asked of it. */
export class RpSignError extends Error {
  override name = 'RpSignError'
  constructor(
    readonly key: string,
    message = key,
  ) {
    super(message)
  }
}

/** Free help with the network fee, for a wallet that holds tokens and no coin. */
export async function freeHelp(chain: string, token?: string) {
  const fee = token ? await estimateFee(chain, false, { contract: token }) : null
  return fee ? freeFee(chain, fee.amount) : undefined
}

/** Pays for a new red packet. */
export async function sendToVault(
  { user, wallet }: Signer,
  pay: RedpacketPayInstruction,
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
      sponsorship: await freeHelp(chain, token),
    },
    () => {},
  )
  return { txHash: hash, from }
}

type Call = NonNullable<RedpacketClaim['voucher']>['call']

/** Sends the call of a withdrawal's voucher, which pays the balance out. */
export const sendClaim = (
  { user, wallet }: Signer,
  chain: string,
  { to, data, value }: Call,
): Promise<{ txHash: string }> =>
  callContract({
    chain,
    from: addressOn(wallet, chain),
    to,
    data,
    value: value || '0',
    userId: user.id,
    wallet: walletRef(wallet),
  })
