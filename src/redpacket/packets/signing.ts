import { MAY_DO_MORE, UNFORESEEN } from '../../../workers/chains/foreseen'
import type { SessionUser, WalletRecord } from '../../account/session'
import type { RedpacketClaim, RedpacketPayInstruction } from '../../api/redpacket'
import { addressOn } from '../../chains/addressOn'
import { callContract } from '../../wallet/fees/callContract'
import { estimateFee } from '../../wallet/fees/estimateFee'
import { type FeeHelp, feeHelp, promised } from '../../wallet/fees/feeHelp'
import { sendTransfer } from '../../wallet/send/sendTransfer'
import { walletRef } from '../../wallet/send/walletRef'
import { refusal } from '../refusal'
import { formatUnitsStr } from './amounts'

export type Signer = {
  user: SessionUser
  wallet: WalletRecord
  /** Who pays the network fee, as the user saw it. */
  help?: FeeHelp
}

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

/** Who pays the network fee of a payment: some wallets hold tokens and no coin. */
export async function helpWith(chain: string, token?: string): Promise<FeeHelp> {
  const fee = token ? await estimateFee(chain, false, { contract: token }) : null
  return fee ? feeHelp(chain, fee.amount) : { payer: 'wallet' }
}

/** Pays for a new red packet. The same order is paid once, however often it is asked for. */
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
      sponsorship: promised(help),
    },
    () => {},
    (sent) => onSending?.(sent.hash),
  )
  return { txHash: hash, from }
}

type Call = NonNullable<RedpacketClaim['voucher']>['call']

// claim(uint256 voucher, address token, address to, uint256 amount, …)
const CLAIM = 'fda0966e'
const word = (value: string | bigint) =>
  BigInt(value || 0)
    .toString(16)
    .padStart(64, '0')

/** Whether a call says that it does nothing but bring this to the wallet. */
function isClaim({ data, value }: Call, token: string, to: string, amount: string): boolean {
  const [selector, terms] = [data.slice(2, 10), data.slice(74, 266)]
  const wanted = [token, to, amount].map(word).join('')
  return selector === CLAIM && terms.toLowerCase() === wanted && !Number(value)
}

/**
 * Sends the call of a withdrawal's voucher, which may only bring the balance. The key page tries that
 * out, but often at a node of the service that made the call: so it has to read like a claim, too.
 */
export async function sendClaim(
  { user, wallet }: Signer,
  { chain, token = '', amount }: { chain: string; token?: string; amount: string },
  call: Call,
): Promise<{ txHash: string }> {
  const from = addressOn(wallet, chain)
  const { to, data, value } = call
  if (!isClaim(call, token, from, amount)) {
    throw refusal('这笔交易的结果会和你确认的不一样,没有签名。请重新核对。')
  }
  return callContract({
    chain,
    from,
    to,
    data,
    value: value || '0',
    userId: user.id,
    wallet: walletRef(wallet),
    terms: {
      pays: [],
      gets: [{ units: amount, token: token || undefined }],
      risks: [UNFORESEEN, MAY_DO_MORE], // a known call, which some nodes cannot try out
    },
  })
}
